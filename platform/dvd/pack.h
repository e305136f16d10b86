#pragma once
// The packs of VOB files, one sector each, as far as a film is put together from them.

#include "ifo.h"

namespace dvd {

using Pack = std::span<uint8_t, kSectorSize>;

// Ticks of the clock by which pictures and sound are shown.
inline constexpr int64_t kTicksPerSecond = 90'000;

// When the pictures of a unit are shown, which begins with this pack; nothing when it begins none.
struct UnitTime {
    uint32_t begin;
    uint32_t end;
};
std::optional<UnitTime> ReadUnitTime(Pack pack);

// Scenes that were taken from several angles lie among one another: of one of them, so many sectors lie together from
// this pack on, and the next ones begin so many sectors behind it. Nothing where scenes lie one after another.
struct InterleavedUnit {
    uint64_t sectors;
    uint64_t next; // no less
};
std::optional<InterleavedUnit> ReadInterleavedUnit(Pack pack);

bool IsScrambled(Pack pack);
void MoveClock(Pack pack, int64_t ticks);

// How a sequence of pictures tells their shape on the screen.
enum class PictureShape : uint8_t { k4To3 = 2, k16To9 = 3 };
// Only packs in which a sequence begins tell it.
void SetPictureShape(Pack pack, PictureShape shape);

// A group of pictures, as it begins in a pack.
struct PictureGroup {
    // It may open with pictures that lean on those before the group.
    bool is_open;
    // When the first of the others is shown.
    int64_t begin;
};
std::optional<PictureGroup> ReadPictureGroup(Pack pack);
// What an open group leans on is not there, which MPEG calls a broken link.
void MarkBrokenLink(Pack pack);

// Announces streams of sub-pictures, by a picture each that shows nothing at this time.
std::array<uint8_t, kSectorSize> MakeOpeningPack(std::span<const uint8_t> subpicture_streams, int64_t time);

}
