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

// Adds a chain and those to which it leads. One that a link before it passes over is kept, too.
void Follow(const TitleSet& set, size_t chain, Machine& machine, std::vector<size_t>& chains)
{
    if (chain < 1 || chain > set.pgcs.size() || chains.size() == kMostChapters || std::ranges::count(chains, chain))
        return;
    chains.push_back(chain);
    if (size_t const detour = machine.RunBefore(chain)) {
        Follow(set, detour, machine, chains);
        // As behind an intro, the player comes back and takes the link no more.
        if (machine.RunBefore(chain) == 0) {
            std::erase(chains, chain);
            chains.push_back(chain);
        }
    }
    Follow(set, machine.RunAfter(chain), machine, chains);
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

Playback PlayTitle(const TitleSet& set, const std::vector<Chapter>& chapters)
{
    Playback all;
    Machine machine(set);
    for (const Chapter& chapter : chapters)
        Follow(set, chapter.pgc, machine, all.chains);
    int64_t longest = -1;
    for (size_t const chain : all.chains) {
        Playback const next = PlayChain(set, chain);
        std::ranges::copy(next.scenes, std::back_inserter(all.scenes));
        all.length += next.length;
        if (next.length > longest) {
            longest = next.length;
            all.main_chain = chain;
        }
    }
    return all;
}

}
