/*
 * Makes one continuous stream of packs out of a film's cells. Opening goes in a fixed order:
 * OpenVobs lays the title set's files end to end, Describe picks the streams and the frame length,
 * and Join, which needs both, turns the cells into pieces with a clock shift each. Read goes from
 * a pack's number to its piece, from there to a sector and a file, and then moves the clock in the
 * packs it has read.
 */
#include "film.h"

#include "folder.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <sys/stat.h>

namespace dvd {
namespace {

constexpr int kLastPart = 9;
// Time stamps have no room for more.
constexpr int64_t kLastTime = int64_t(26) * 3600 * kTicksPerSecond;

// The first sectors of the cells with which chapters begin.
std::set<uint32_t> ChapterCells(const TitleSet& set)
{
    std::set<uint32_t> cells;
    for (auto& chapters : set.titles) {
        for (auto [pgc, program] : chapters) {
            // Chains, programs and cells count from 1. Chapter (2, 3) means the third program of
            // the second chain; if that begins with cell 5, cells[4] is taken.
            const Pgc& chain = set.pgcs[pgc - 1];
            cells.insert(chain.cells[chain.programs[program - 1] - 1].first_sector);
        }
    }
    return cells;
}

uint16_t LanguageAt(const auto& attributes)
{
    return static_cast<uint16_t>(attributes[2] << 8 | attributes[3]);
}

}

std::shared_ptr<const Film> Film::Open(const base::Path& path, int chain)
{
    auto found = FindFilm(path);
    if (!found)
        return nullptr;
    const TitleSet& set = *found->set;
    if (chain != kWholeFilm) {
        if (chain < 1 || chain > std::ssize(set.pgcs))
            return nullptr;
        found->playback = PlayChain(set, chain);
    }
    std::shared_ptr<Film> film(new Film);
    film->OpenVobs(found->folder, found->title_set);
    film->Describe(set.attributes.title_streams, set.pgcs[found->playback.main_chain - 1]);
    return film->Join(found->playback.scenes, ChapterCells(set)) ? film : nullptr;
}

void Film::OpenVobs(const base::Path& folder, int title_set)
{
    uint64_t end = 0;
    for (int part = 1; part <= kLastPart; part++) {
        base::Path const path = FileIn(folder, TitleSetFileName(title_set, part, "VOB"));
        // Opening a pipe without a writer would block.
        base::Descriptor file(open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK));
        struct stat about;
        if (!file || fstat(file.Number(), &about) != 0 || !S_ISREG(about.st_mode))
            return;
        // Files of 1000 and 500 sectors get the ends 1000 and 1500. The first missing part ends
        // the list, because sectors are counted through the files without gaps.
        end += about.st_size / kSectorSize;
        vobs_.push_back({std::move(file), end});
    }
}

// Only streams that the chain lets a viewer choose.
void Film::Describe(const Streams& streams, const Pgc& chain)
{
    constexpr uint16_t kMpeg2 = 1, kNtsc = 0, kWide = 3;
    frame_ticks_ = (streams.video >> 12 & 3) == kNtsc ? 3003 : 3600;
    bool const wide = (streams.video >> 10 & 3) == kWide;
    if (streams.video >> 14 == kMpeg2)
        shape_ = wide ? PictureShape::k16To9 : PictureShape::k4To3;

    for (size_t i = 0; i < streams.audio.size(); i++) {
        // By the coding: AC-3, MPEG with and without extension, PCM and DTS.
        constexpr uint8_t kFirstIds[] = {0x80, 0, 0xC0, 0xC0, 0xA0, 0, 0x88, 0};
        uint8_t const first_id = kFirstIds[streams.audio[i][0] >> 5];
        uint16_t const choice = chain.audio_streams[i];
        // The top bit says that the chain offers the stream, three lower bits which one it is:
        // 0x8200 with the first coding gives 0x80 + 2 = 0x82. A coding whose first id is 0 is
        // passed over.
        if (choice & 0x8000 && first_id)
            audio_.push_back({static_cast<uint8_t>(first_id + (choice >> 8 & 7)), LanguageAt(streams.audio[i])});
    }
    for (size_t i = 0; i < streams.subpictures.size(); i++) {
        uint32_t const choice = chain.subpicture_streams[i];
        // Wide and narrow pictures may use different streams: 0x81020000 gives 0x20 + 2 for a wide
        // picture and 0x20 + 1 for a narrow one.
        if (choice & 0x80000000)
            subpictures_.push_back(
                {static_cast<uint8_t>(0x20 + (choice >> (wide ? 16 : 24) & 0x1F)), LanguageAt(streams.subpictures[i])});
    }
    palette_ = chain.palette;
}

bool Film::Join(const std::vector<Playback::Scene>& scenes, const std::set<uint32_t>& chapters)
{
    std::vector<uint8_t> subpictures;
    for (const Track& track : subpictures_)
        subpictures.push_back(track.id);
    // This becomes pack 0, so the pieces begin at 1 and a broken_link of 0 can mean none.
    opening_pack_ = MakeOpeningPack(subpictures, kBeginning);
    pack_count_ = 1;

    int64_t now = kBeginning;
    const Playback::Scene* before = nullptr;
    std::optional<UnitTime> last;
    // Adds the length of the last piece, which ends with that cell. Its sound may go on a little after the pictures.
    auto const finish = [&] {
        // The last piece must still be that of the cell before, so this has to run before new
        // pieces are added. It also sets last, by which cuts are found below.
        last = before ? TimeOfUnit(before->cell.last_unit) : std::nullopt;
        int64_t const length = last ? last->end + pieces_.back().clock_shift - now : 0;
        // Rounds down to whole frames, though up to an eighth of a frame may be lacking: with 3600
        // ticks, both 35900 and 36100 become 36000.
        now += (length + frame_ticks_ / 8) / frame_ticks_ * frame_ticks_;
        now += before ? before->still : 0;
        return length > 0 || !before;
    };
    for (const Playback::Scene& scene : scenes) {
        const Cell& cell = scene.cell;
        auto const stretches = StretchesOf(cell);
        if (stretches.empty())
            return false;
        // Such a cell keeps the clock of the one before and is not measured by itself; now stays
        // at the start of the run until finish measures all of it.
        bool const goes_on = before && before->still == 0 && cell.vob == before->cell.vob &&
            cell.first_sector == before->cell.last_sector + 1;
        int64_t clock_shift = goes_on ? pieces_.back().clock_shift : 0;
        uint64_t broken_link = 0;
        if (!goes_on) {
            auto const first = TimeOfUnit(cell.first_sector);
            if (!first || !finish())
                return false;
            clock_shift = now - first->begin;
            // For the first scene last is empty, so that before is not followed while it is null.
            bool const is_cut = !last || cell.vob != before->cell.vob || first->begin != last->end;
            auto const group = is_cut ? FindGroup(cell.first_sector) : std::nullopt;
            // Pictures before the group's beginning lean on ones that the cut leaves out, so the
            // group and not the unit is put at now. With now at 90000, a unit at 1000 and its
            // group at 8200, the shift is 81800 instead of 89000.
            if (group && group->is_open && group->begin > first->begin) {
                clock_shift = now - group->begin;
                // Until the cell's pieces are added, pack_count_ is the number of its first pack.
                broken_link = pack_count_ + group->pack;
            }
        }
        for (auto [first_sector, sectors] : stretches) {
            pieces_.push_back({pack_count_, first_sector, sectors, clock_shift, broken_link});
            pack_count_ += sectors;
        }
        if (chapters.contains(cell.first_sector))
            chapters_.push_back({cell.first_sector, clock_shift, now});
        before = &scene;
    }
    if (!before || !finish() || now >= kLastTime)
        return false;
    still_at_end_ = before->still;
    return true;
}

std::vector<int64_t> Film::Chapters() const
{
    std::vector<int64_t> times;
    for (auto [first_sector, clock_shift, earliest] : chapters_) {
        // After a cut in an open group the unit itself would begin too early: 1000 + 81800 is
        // 82800, so the 90000 kept as earliest wins. Inside a run the unit's own time is the later
        // one.
        if (auto const unit = TimeOfUnit(first_sector))
            times.push_back(std::max(unit->begin + clock_shift, earliest) - kBeginning);
    }
    return times;
}

std::vector<Film::Stretch> Film::StretchesOf(const Cell& cell) const
{
    if (cell.last_sector < cell.first_sector || vobs_.empty() || cell.last_sector >= vobs_.back().end)
        return {};
    uint64_t const end = uint64_t(cell.last_sector) + 1;
    if (!(cell.linking & Cell::kInterleaved))
        return {{cell.first_sector, end - cell.first_sector}};
    std::vector<Stretch> stretches;
    for (uint64_t next = cell.first_sector; next < end;) {
        std::array<uint8_t, kSectorSize> pack;
        if (ReadSectors(next, pack) == 0)
            return {};
        // The first pack of a unit tells its length and the way to the next: 50 and 200 at sector
        // 100 give a stretch of 50 sectors and go on at 300. Without this the rest of the cell is
        // one stretch.
        auto const unit = ReadInterleavedUnit(pack);
        stretches.push_back({next, unit ? std::min(unit->sectors, end - next) : end - next});
        next = unit ? next + unit->next : end;
    }
    return stretches;
}

std::optional<Film::FirstGroup> Film::FindGroup(uint32_t first_sector) const
{
    constexpr size_t kNear = 16;
    std::vector<uint8_t> packs(kNear * kSectorSize);
    size_t const count = ReadSectors(first_sector, packs);
    for (size_t i = 0; i < count; i++) {
        if (auto const group = ReadPictureGroup(Pack(&packs[i * kSectorSize], kSectorSize)))
            return FirstGroup{*group, i};
    }
    return std::nullopt;
}

std::optional<UnitTime> Film::TimeOfUnit(uint32_t sector) const
{
    std::array<uint8_t, kSectorSize> pack;
    return ReadSectors(sector, pack) == 1 ? ReadUnitTime(pack) : std::nullopt;
}

bool Film::IsScrambled() const
{
    constexpr uint64_t kPlaces = 8, kPacks = 64;
    std::vector<uint8_t> packs(kPacks * kSectorSize);
    for (uint64_t place = 0; place < kPlaces; place++) {
        // With 8000 packs the places are 0, 1000, 2000 and so on up to 7000.
        size_t const count = Read(pack_count_ * place / kPlaces, packs);
        for (size_t i = 0; i < count; i++) {
            if (dvd::IsScrambled(Pack(&packs[i * kSectorSize], kSectorSize)))
                return true;
        }
    }
    return false;
}

size_t Film::Read(uint64_t first_pack, std::span<uint8_t> packs) const
{
    if (packs.size() < kSectorSize || first_pack >= pack_count_)
        return 0;
    if (first_pack == 0) {
        std::ranges::copy(opening_pack_, packs.begin());
        return 1;
    }
    // The last piece that begins at or before the pack: with pieces from 1 and 501, pack 600 lies
    // in the second, behind 99 others. Pack 0 has no piece and is dealt with above.
    auto const piece = std::ranges::upper_bound(pieces_, first_pack, {}, &Piece::first_pack) - 1;
    uint64_t const skipped = first_pack - piece->first_pack;
    // Stops at the end of the piece, as the next may lie elsewhere and have another clock shift.
    uint64_t const wanted = std::min<uint64_t>(packs.size() / kSectorSize, piece->sectors - skipped);
    size_t const count = ReadSectors(piece->first_sector + skipped, packs.first(wanted * kSectorSize));
    for (size_t i = 0; i < count; i++) {
        Pack const pack(&packs[i * kSectorSize], kSectorSize);
        MoveClock(pack, piece->clock_shift);
        if (first_pack + i == piece->broken_link)
            MarkBrokenLink(pack);
        if (shape_)
            SetPictureShape(pack, *shape_);
    }
    return count;
}

// As many as lie in one file.
size_t Film::ReadSectors(uint64_t first, std::span<uint8_t> sectors) const
{
    // With ends at 1000 and 1500, sector 1000 is the first of the second file.
    auto const vob = std::ranges::upper_bound(vobs_, first, {}, &VobFile::end);
    if (vob == vobs_.end())
        return 0;
    uint64_t const begin = vob == vobs_.begin() ? 0 : (vob - 1)->end;
    size_t const wanted = std::min<uint64_t>(sectors.size(), (vob->end - first) * kSectorSize);
    size_t got = 0;
    while (got < wanted) {
        // Reading at a given place leaves the file's own position alone, so threads do not disturb
        // each other. Less may come than was asked for, hence the loop; an interrupted call is
        // made again.
        ssize_t const more =
            pread(vob->file.Number(), &sectors[got], wanted - got, (first - begin) * kSectorSize + got);
        if (more == 0 || (more < 0 && errno != EINTR))
            break;
        got += std::max<ssize_t>(more, 0);
    }
    return got / kSectorSize;
}

}
