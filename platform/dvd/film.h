#pragma once
// A film on a DVD-Video. It is what a title plays: cells that may lie anywhere in the title set's VOB files.

#include "disc.h"

#include "platform/base/descriptor.h"

#include <set>

namespace dvd {

// The film as one stream of packs, one sector each, in which the clock never begins anew. Several threads may read it.
class Film {
public:
    static constexpr int kWholeFilm = -1;
    // When its pictures begin by its clock; sound and the decoding of the first ones come a little earlier.
    static constexpr int64_t kBeginning = kTicksPerSecond;

    struct Track {
        // As in the stream: the packets' own number, or behind 0xBD their first byte.
        uint8_t id;
        // Two letters, the first in the high byte; 0 for none.
        uint16_t language;
    };

    // The film for which the path stands, or a single program chain of its title set; chains count from 1. Nothing when
    // there is no such chain, or when something of it or any table of the disc is missing or damaged.
    static std::shared_ptr<const Film> Open(const base::Path& path, int chain = kWholeFilm);

    // As the player's menus number them.
    const std::vector<Track>& Audio() const { return audio_; }
    const std::vector<Track>& Subpictures() const { return subpictures_; }
    // The colours of the sub-pictures: luminance, red and blue difference in the three lower bytes.
    const std::array<uint32_t, 16>& Palette() const { return palette_; }

    // When each of its chapters begins, in ticks from its own beginning.
    std::vector<int64_t> Chapters() const;

    // How long the last picture stands still behind the end of the stream, in ticks. Any other stays until the next
    // one.
    int64_t StillAtEnd() const { return still_at_end_; }

    // Looks into the film at several places. What is scrambled cannot be shown.
    bool IsScrambled() const;

    uint64_t PackCount() const { return pack_count_; }
    // Fills the memory with as many whole packs as lie together, and gives their number: 0 at the end, or when they
    // cannot be read.
    size_t Read(uint64_t first_pack, std::span<uint8_t> packs) const;

private:
    struct VobFile {
        base::Descriptor file;
        uint64_t end; // in sectors from the start of the first
    };
    struct Stretch {
        uint64_t first_sector;
        uint64_t sectors;
    };
    // Packs that follow one another, in the files and by their clock.
    struct Piece {
        uint64_t first_pack;
        uint64_t first_sector;
        uint64_t sectors;
        int64_t clock_shift;
        // The pack with the pictures that lean on others which are left out; 0 for none.
        uint64_t broken_link;
    };
    struct ChapterStart {
        uint32_t first_sector;
        int64_t clock_shift;
        int64_t earliest;
    };
    struct FirstGroup : PictureGroup {
        uint64_t pack; // counting from the cell's first
    };

    Film() = default;
    void OpenVobs(const base::Path& folder, int title_set);
    // False when something is missing. Chapters begin with the cells in those sectors.
    bool Join(const std::vector<Playback::Scene>& scenes, const std::set<uint32_t>& chapters);
    void Describe(const Streams& streams, const Pgc& chain);
    // Where a cell lies; nothing when something of it is missing.
    std::vector<Stretch> StretchesOf(const Cell& cell) const;
    std::optional<FirstGroup> FindGroup(uint32_t first_sector) const;
    std::optional<UnitTime> TimeOfUnit(uint32_t sector) const;
    size_t ReadSectors(uint64_t first, std::span<uint8_t> sectors) const;

    std::vector<VobFile> vobs_;
    std::vector<Piece> pieces_;
    uint64_t pack_count_ = 0;
    std::array<uint8_t, kSectorSize> opening_pack_{};
    std::vector<Track> audio_;
    std::vector<Track> subpictures_;
    std::array<uint32_t, 16> palette_{};
    std::vector<ChapterStart> chapters_;
    int64_t frame_ticks_ = 0;
    int64_t still_at_end_ = 0;
    // Players go by what the disc tells, whatever the pictures say themselves.
    std::optional<PictureShape> shape_;
};

}
