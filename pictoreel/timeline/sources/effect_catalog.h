#pragma once

#include <cstdint>
#include <string>

namespace TimeLineEditing {

// The transforms by number. Effects carry the numbers, render descriptions the names.
struct EffectCatalog {
    static constexpr int32_t kAmplify = 900;
    static constexpr int32_t kEnvelope = 919;

    // Empty for a number that stands for none.
    static std::string GetElementName(int32_t id);
};

}
