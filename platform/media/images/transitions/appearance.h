#pragma once

#include "transition.h"

namespace images {

// A picture that comes out of nothing, or goes into it, by a transition.
class Appearance {
public:
    enum class Way { Comes, Goes };
    // Without a transition the picture is there at once, and until the end.
    Appearance(Way way, int32_t id) : way_(way), id_(id), transition_(id) { }

    // The picture as far as it is there, from 0 to 1; `shape` is its width to its height as it is seen. The answer is
    // good until the next call.
    const Texture& Show(const Texture& picture, double shape, double there);

private:
    Way way_;
    int32_t id_;
    Transition transition_;
    std::vector<uint8_t> nothing_;
    std::vector<uint8_t> pixels_;
    Texture shown_;
};

}
