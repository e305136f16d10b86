#pragma once

#include <cstdint>
#include <string_view>

namespace vidoshift {

// The name of a language as shown to users. The code is two letters, the first in the high byte; an unknown one gives
// the empty text.
std::string_view LanguageName(uint16_t code);

}
