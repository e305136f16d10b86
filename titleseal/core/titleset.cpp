#include "titleset.h"

#include "commands.h"
#include "platform/dvd/folder.h"

#include <algorithm>
#include <set>

namespace titleseal {
namespace {

constexpr size_t kMostPrograms = 99;
constexpr size_t kMostCells = 255;
// A menu that takes up a choice has two commands, and two more for each page to go back to.
constexpr size_t kMostPagesToReturnTo = (kMostCommands - 2) / 2;

// A still for ever is left out: nothing would play on after it.
void AddStill(dvd::Cell& cell, uint8_t seconds)
{
    if (seconds != dvd::Cell::kStillForever)
        cell.still_seconds = std::min(cell.still_seconds + seconds, dvd::Cell::kStillForever - 1);
}

// A cell of the same video and sound. What the player does around it now follows from the title's commands.
dvd::Cell InitCell(const dvd::Cell& source)
{
    dvd::Cell cell = source;
    cell.restrictions = 0;
    cell.command = 0;
    cell.still_seconds = 0;
    AddStill(cell, source.still_seconds);
    return cell;
}

// Counted from 0.
size_t TitleOf(const dvd::Pgc& pgc)
{
    return (pgc.category >> 24 & ~dvd::Pgc::kEntry) - size_t(1);
}

// Whether the VOB files have every cell that is played.
bool CellsExist(const dvd::TitleSet& set)
{
    std::set<std::pair<uint16_t, uint8_t>> places;
    for (auto& place : set.title_map.cells)
        places.emplace(place.vob, place.cell);
    auto const exists = [&](const dvd::Cell& cell) { return places.contains({cell.vob, cell.number}); };
    return std::ranges::all_of(set.pgcs, [&](const dvd::Pgc& pgc) { return std::ranges::all_of(pgc.cells, exists); });
}

bool ShareStreams(const dvd::Pgc& a, const dvd::Pgc& b)
{
    return a.audio_streams == b.audio_streams && a.subpicture_streams == b.subpicture_streams && a.palette == b.palette;
}

void WriteTitleCommands(dvd::Pgc& pgc, size_t menu_pages)
{
    pgc.after = TitlePostTable(menu_pages);
    // Two commands frame the jumps, and each chapter takes two. Chapters without a jump play as before, only the title
    // menu cannot start the title with them.
    size_t const jumps = (kMostCommands - pgc.after.size() - 2) / 2;
    pgc.before = ChapterPreTable(std::min(pgc.programs.size(), jumps));
}

dvd::Pgc MenuPgc(dvd::MenuKind kind, Commands commands)
{
    dvd::Pgc pgc;
    pgc.category = (dvd::Pgc::kEntry | static_cast<uint32_t>(kind)) << 24;
    pgc.before = std::move(commands);
    pgc.after = MenuPostTable();
    return pgc;
}

}

void CTitlesetRecord::SetPartPresent(int part)
{
    if (part < 0)
        return;
    if (parts_.size() <= size_t(part))
        parts_.resize(part + 1);
    parts_[part] = true;
}

bool CTitlesetRecord::PartsComplete() const
{
    return parts_.empty() || std::find(parts_.begin() + 1, parts_.end(), false) == parts_.end();
}

base::Path CTitlesetRecord::IfoPath() const
{
    return dvd::FileIn(folder_, dvd::TitleSetFileName(number_, 0, "IFO"));
}

bool CTitlesetRecord::Load()
{
    auto const file = base::ReadFile(IfoPath());
    auto set = file ? dvd::ReadTitleSet(*file) : std::nullopt;
    if (!set)
        return false;
    source_ = std::move(*set);
    return true;
}

bool CTitlesetRecord::RecordChapters()
{
    chapters_.clear();
    if (source_.titles.empty() || std::ranges::any_of(source_.titles, [](auto& title) { return title.empty(); }))
        return false;
    for (auto& title : source_.titles) {
        ChapterEntries& entries = chapters_.emplace_back();
        for (auto& [pgc, program] : title)
            entries.push_back({pgc - size_t(1), source_.pgcs[pgc - 1].programs[program - 1] - size_t(1)});
    }
    return true;
}

std::optional<dvd::TitleSet> CTitlesetRecord::Rebuild(size_t menu_pages) const
{
    if (chapters_.empty() || !CellsExist(source_))
        return std::nullopt;

    dvd::TitleSet rebuilt;
    rebuilt.attributes = source_.attributes;
    rebuilt.menu_map = source_.menu_map;
    rebuilt.title_map = source_.title_map;
    // Menus without pictures must not switch the television system.
    if (rebuilt.menu_map.cells.empty())
        rebuilt.attributes.menu_streams.video = rebuilt.attributes.title_streams.video;
    for (size_t title = 0; title < chapters_.size(); title++) {
        auto pgc = RebuildTitle(title, menu_pages);
        if (!pgc)
            return std::nullopt;
        auto& chapters = rebuilt.titles.emplace_back();
        for (size_t program = 1; program <= pgc->programs.size(); program++)
            chapters.push_back({static_cast<uint16_t>(title + 1), static_cast<uint16_t>(program)});
        rebuilt.time_maps.push_back(TimeMapOf(*pgc, chapters_[title]));
        rebuilt.pgcs.push_back(std::move(*pgc));
    }

    size_t const pages = std::min(menu_pages, kMostPagesToReturnTo);
    dvd::MenuLanguage& menus = rebuilt.menus.emplace_back();
    menus.kinds = dvd::MenuLanguage::kRoot | dvd::MenuLanguage::kSubpicture | dvd::MenuLanguage::kAudio;
    menus.pgcs = {
        MenuPgc(dvd::MenuKind::kRoot, RootMenuTable()),
        MenuPgc(dvd::MenuKind::kAudio, AudioMenuTable(pages)),
        MenuPgc(dvd::MenuKind::kSubpicture, SubpictureMenuTable(pages)),
    };
    return rebuilt;
}

std::optional<dvd::Pgc> CTitlesetRecord::RebuildTitle(size_t title, size_t menu_pages) const
{
    const ChapterEntries& chapters = chapters_[title];
    const dvd::Pgc& first = source_.pgcs[chapters[0].pgc];
    dvd::Pgc pgc;
    pgc.category = (dvd::Pgc::kEntry | (title + 1)) << 24 | (first.category & 0xFFFF);
    pgc.audio_streams = first.audio_streams;
    pgc.subpicture_streams = first.subpicture_streams;
    pgc.palette = first.palette;
    // What no chapter leads to would be lost.
    if (!CopyChapterCells(title, pgc) || pgc.cells.size() != CellsOfTitle(title))
        return std::nullopt;

    uint32_t frames = 0;
    for (auto& cell : pgc.cells)
        frames += cell.time.Frames();
    pgc.time = dvd::PlayTime::FromFrames(frames, first.time.FramesPerSecond());
    WriteTitleCommands(pgc, menu_pages);
    return pgc;
}

// Lays the chapters' cells one after another; each chapter begins a program.
bool CTitlesetRecord::CopyChapterCells(size_t title, dvd::Pgc& target) const
{
    const ChapterEntries& chapters = chapters_[title];
    for (size_t chapter = 0; chapter < chapters.size(); chapter++) {
        auto [pgc, cell] = chapters[chapter];
        const dvd::Pgc& source = source_.pgcs[pgc];
        size_t const end = ChapterEndCell(chapters, chapter);
        if (end <= cell || TitleOf(source) != title || !ShareStreams(source, target))
            return false;
        target.programs.push_back(static_cast<uint8_t>(target.cells.size() + 1));
        for (; cell < end; cell++) {
            if (source.cells[cell].linking & dvd::Cell::kAngleBlock)
                return false;
            target.cells.push_back(InitCell(source.cells[cell]));
        }
        // The still at a chain's end stays there when another chain follows.
        if (end == source.cells.size())
            AddStill(target.cells.back(), source.still_seconds);
        if (target.cells.size() > kMostCells || target.programs.size() > kMostPrograms)
            return false;
    }
    return true;
}

// A chapter ends where the next one of its chain begins, or with the chain.
size_t CTitlesetRecord::ChapterEndCell(const ChapterEntries& chapters, size_t chapter) const
{
    size_t end = source_.pgcs[chapters[chapter].pgc].cells.size();
    for (size_t later = chapter + 1; later < chapters.size(); later++) {
        if (chapters[later].pgc == chapters[chapter].pgc)
            end = std::min(end, chapters[later].cell);
    }
    return end;
}

size_t CTitlesetRecord::CellsOfTitle(size_t title) const
{
    size_t cells = 0;
    for (auto& pgc : source_.pgcs) {
        if (TitleOf(pgc) == title)
            cells += pgc.cells.size();
    }
    return cells;
}

// A chain that stayed whole keeps its map, which is exact.
dvd::TimeMap CTitlesetRecord::TimeMapOf(const dvd::Pgc& rebuilt, const ChapterEntries& chapters) const
{
    size_t const pgc = chapters[0].pgc;
    if (pgc < source_.time_maps.size() && source_.pgcs[pgc].cells.size() == rebuilt.cells.size())
        return source_.time_maps[pgc];
    return dvd::MakeTimeMap(rebuilt, source_.title_map);
}

}
