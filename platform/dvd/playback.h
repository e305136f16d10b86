#pragma once
// What a player shows of a title when nobody presses a key.

#include "pack.h"

namespace dvd {

struct Playback {
    struct Scene {
        Cell cell;
        // How long its last picture stands still behind it, in ticks.
        int64_t still = 0;
    };
    std::vector<Scene> scenes;
    int64_t length = 0; // in ticks
    // Counting from 1, all that play, and the one that takes most of the time.
    std::vector<size_t> chains;
    size_t main_chain = 0;
};

Playback PlayChain(const TitleSet& set, size_t number);
// The chains of all its chapters, whatever links them, and those to which they lead; each once.
Playback PlayTitle(const TitleSet& set, const std::vector<Chapter>& chapters);

}
