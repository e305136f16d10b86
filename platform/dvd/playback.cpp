#include "playback.h"

#include "machine.h"

#include <algorithm>

namespace dvd {
namespace {

// Of scenes that were taken from several angles only the first is shown.
bool IsOtherAngle(const Cell& cell)
{
    constexpr uint8_t kPlaceInBlock = 0xC0, kFirst = 0x40;
    return cell.linking & Cell::kAngleBlock && (cell.linking & kPlaceInBlock) != kFirst;
}

// A picture that waits for a key is shown as long as a photo of an album.
int64_t StillTicks(uint8_t seconds, int64_t shown_before)
{
    constexpr int64_t kPhoto = 5 * kTicksPerSecond;
    return seconds == Cell::kStillForever ? std::max(kPhoto - shown_before, int64_t(0)) : seconds * kTicksPerSecond;
}

}

Playback PlayChain(const TitleSet& set, size_t number)
{
    const Pgc& chain = set.pgcs[number - 1];
    Playback playback;
    playback.chains = {number};
    playback.main_chain = number;
    auto& scenes = playback.scenes;
    int64_t shown = 0;
    for (const Cell& cell : chain.cells) {
        if (IsOtherAngle(cell))
            continue;
        shown = cell.time.Frames() * kTicksPerSecond / cell.time.FramesPerSecond();
        int64_t const still = StillTicks(cell.still_seconds, shown);
        scenes.push_back({cell, still});
        shown += still;
        playback.length += shown;
    }
    if (!scenes.empty()) {
        int64_t const still = StillTicks(chain.still_seconds, shown);
        scenes.back().still += still;
        playback.length += still;
    }
    return playback;
}

Playback PlayOn(const TitleSet& set, size_t first_chain)
{
    Playback all;
    int64_t longest = -1;
    Machine machine(set);
    size_t chain = first_chain;
    while (chain >= 1 && chain <= set.pgcs.size() && all.chains.size() < kMostChapters &&
        !std::ranges::count(all.chains, chain)) {
        Playback const next = PlayChain(set, chain);
        std::ranges::copy(next.scenes, std::back_inserter(all.scenes));
        all.length += next.length;
        all.chains.push_back(chain);
        if (next.length > longest) {
            longest = next.length;
            all.main_chain = chain;
        }
        chain = machine.ChainAfter(chain);
    }
    return all;
}

}
