#pragma once
// Effects that FFmpeg's filters do.

#include "effect.h"

#include <string>

namespace media {

struct FilteredSound {
    // In the filters' own language.
    std::string filters;
    // How often a second the effect swings, 0 for one that does not.
    double swings = 0;
    bool changes_length = false;
    // How much later than it went in a sound comes out.
    int32_t (*delay)(int32_t sample_rate) = nullptr;
    // Ahead of the filters the sound plays so many times faster, its pitch included.
    double tape = 1;
};

EffectSettings Filter(FilteredSound sound);

}
