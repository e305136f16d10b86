#pragma once

#include "platform/ui/pack/skin_data.h"

namespace common {

// The suite's own skin, as every program carries it.
std::string_view StoredSuiteSkin();

// The one store that holds it, for all windows of a program.
ui::TspSkinData& SuiteSkin();

}
