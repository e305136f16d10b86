#pragma once

#include "disctorch/kvz/skin/kvzskincontainer.h"
#include "sample.h"

namespace gallery {

// The look of the disc program's controls, when the stage wants one; else nothing.
disctorch::TKVZSkinContainer* KvzSkin(Stage& stage);

}
