#pragma once

#include "platform/base/files.h"

namespace gallery {

// A folder of a thousand photos of a few landscapes, some taken upright; it goes with the program.
const base::Path& PhotoFolder();

}
