/*
 * Finds the files of a DVD-Video in a folder, loads their tables, compares them with the VOB files
 * and writes them anew. FileIn matches names without regard to case, and the other functions reach
 * files through it. Loading falls back to a table's copy, while the checks read the table itself,
 * so that a damaged one is noticed. ListTitles and MakeTimeMap work out entries of the tables in
 * memory. SaveManager and SaveDisc build all contents first and replace files when nothing has
 * failed.
 */
#include "folder.h"

#include "platform/base/numbers.h"
#include "platform/base/text.h"

#include <algorithm>
#include <regex>

namespace dvd {
namespace {

namespace fs = std::filesystem;

constexpr int kLastPart = 9;
constexpr size_t kMostTimes = 0xFFFF;
constexpr uint64_t kSectorsPerMb = (1 << 20) / kSectorSize;

uint32_t SectorsOf(const base::Path& file)
{
    std::error_code missing;
    auto const bytes = fs::file_size(file, missing);
    // A missing file counts as an empty one, and a begun sector as a whole one: 2049 bytes make 2
    // sectors of 2048.
    return missing ? 0 : static_cast<uint32_t>((bytes + kSectorSize - 1) / kSectorSize);
}

std::string MenuName(int title_set)
{
    return title_set ? TitleSetFileName(title_set, 0, "VOB") : "VIDEO_TS.VOB";
}

uint32_t MenuSectors(const base::Path& folder, int title_set)
{
    return SectorsOf(FileIn(folder, MenuName(title_set)));
}

// Players go on as long as there is a next file.
void ForEachTitleFile(const base::Path& folder, int title_set, auto function)
{
    for (int part = 1; part <= kLastPart; part++) {
        std::string const name = TitleSetFileName(title_set, part, "VOB");
        uint32_t const sectors = SectorsOf(FileIn(folder, name));
        // An empty file ends the row like a missing one, and parts behind a gap are not counted.
        if (sectors == 0)
            break;
        function(name, sectors);
    }
}

uint32_t TitleSectors(const base::Path& folder, int title_set)
{
    uint32_t all = 0;
    ForEachTitleFile(folder, title_set, [&](auto&, uint32_t sectors) { all += sectors; });
    return all;
}

std::optional<Needs> NeedsOf(const base::Path& folder, int title_set)
{
    auto const file = base::ReadFile(FileIn(folder, TableName(title_set)));
    return file ? ReadNeeds(*file) : std::nullopt;
}

// Gives how many title sets the main file, which is that of none, tells of.
int CheckFile(const base::Path& folder, int title_set, std::vector<std::string>& gaps)
{
    std::string const name = TableName(title_set);
    // Read here and not through NeedsOf, which cannot tell a missing table from a damaged one.
    auto const file = base::ReadFile(FileIn(folder, name));
    auto const needs = file ? ReadNeeds(*file) : std::nullopt;
    if (!needs) {
        gaps.push_back(name + (file ? " is damaged" : " is missing"));
        return 0;
    }
    // Capped, because the unsigned difference would wrap where there is more than needed: with 100
    // needed and 120 there, 0 are lacking.
    auto const lack = [](uint64_t needed, uint64_t there) { return needed - std::min(needed, there); };
    // Menus and titles are compared separately, so that spare sectors of one do not hide missing
    // ones of the other.
    uint64_t const missing =
        lack(needs->menus, MenuSectors(folder, title_set)) + lack(needs->titles, TitleSectors(folder, title_set));
    // One is added so that a small lack does not read as 0: with 512 sectors to a megabyte, 10
    // missing ones give 1 MB and 600 give 2.
    if (missing > 0)
        gaps.push_back(name + ": " + std::to_string(missing / kSectorsPerMb + 1) + " MB of its VOB files are missing");
    return needs->title_sets;
}

// The main file for the title sets whose files have these contents.
std::optional<std::string> WriteManagerFor(
    const base::Path& folder, const Manager& manager, const std::vector<std::string>& title_sets)
{
    std::vector<TitleSetEntry> entries;
    for (auto& file : title_sets) {
        // The entries keep the order of the title sets. Leaving out one that cannot be read would
        // move those behind it, so the whole attempt ends.
        auto entry = ReadTitleSetEntry(file);
        if (!entry)
            return std::nullopt;
        entries.push_back(std::move(*entry));
    }
    return WriteManager(manager, entries, MenuSectors(folder, 0));
}

void AddWithCopy(std::vector<base::FileContent>& files, const base::Path& folder, const std::string& name,
    const std::string& content)
{
    files.push_back({FileIn(folder, name), content});
    files.push_back({FileIn(folder, CopyName(name)), content});
}

bool PlaysInOrder(const TitleSet& set, const std::vector<Chapter>& chapters)
{
    // Without chapters this is true, and chapters[0] is not touched.
    return std::ranges::all_of(chapters, [&](const Chapter& chapter) {
        return chapter.pgc == chapters[0].pgc && set.pgcs[chapter.pgc - 1].playback_mode == 0;
    });
}

template <class Model>
std::optional<Model> Load(
    const base::Path& folder, const std::string& name, std::optional<Model> (*read)(std::string_view file))
{
    // A table that is there but cannot be read leads to the copy, just as a missing one does.
    for (auto& either : {name, CopyName(name)}) {
        auto const file = base::ReadFile(FileIn(folder, either));
        if (auto model = file ? read(*file) : std::nullopt)
            return model;
    }
    return std::nullopt;
}

}

std::vector<std::string> FileNames(const base::Path& folder)
{
    std::vector<std::string> names;
    if (!fs::is_directory(folder))
        return names;
    for (auto& entry : fs::directory_iterator(folder))
        names.push_back(entry.path().filename().string());
    return names;
}

base::Path FileIn(const base::Path& folder, std::string_view name)
{
    auto const names = FileNames(folder);
    auto const found = std::ranges::find_if(names, [&](auto& other) { return base::EqualIgnoringCase(other, name); });
    // A name that is not found is used as given, which is how a new file gets its name.
    return folder / (found != names.end() ? std::string_view(*found) : name);
}

std::string CopyName(std::string_view name)
{
    return base::Path(name).replace_extension("BUP").string();
}

std::string TitleSetFileName(int title_set, int part, std::string_view extension)
{
    std::string name = "VTS_00_0.";
    // Digits are added to the zeros in the name, so title_set must be 0 to 99 and part 0 to 9: 12,
    // 3 and "VOB" give VTS_12_3.VOB.
    name[4] += title_set / 10;
    name[5] += title_set % 10;
    name[7] += part;
    return name.append(extension);
}

std::string TableName(int title_set)
{
    return title_set ? TitleSetFileName(title_set, 0, "IFO") : kManagerFileName;
}

std::optional<size_t> TitleSetOf(std::string_view name)
{
    // The whole name must match, so VTS_01_1.VOB.part belongs to no title set. The main files give
    // 0, which callers must keep apart from nothing.
    static std::regex const main("VIDEO_TS\\.(IFO|BUP|VOB)", std::regex::icase);
    static std::regex const title_set("VTS_(\\d\\d)_\\d\\.(IFO|BUP|VOB)", std::regex::icase);
    std::match_results<std::string_view::iterator> parts;
    if (std::regex_match(name.begin(), name.end(), main))
        return 0;
    if (std::regex_match(name.begin(), name.end(), parts, title_set))
        return base::ReadInt(parts.str(1));
    return std::nullopt;
}

std::optional<Manager> LoadManager(const base::Path& folder)
{
    return Load(folder, kManagerFileName, ReadManager);
}

std::optional<TitleSet> LoadTitleSet(const base::Path& folder, int title_set)
{
    return Load(folder, TitleSetFileName(title_set, 0, "IFO"), ReadTitleSet);
}

std::vector<std::string> FindGaps(const base::Path& folder)
{
    std::vector<std::string> gaps;
    // An unreadable main table gives 0, and then no title set is checked.
    int const title_sets = std::min<int>(CheckFile(folder, 0, gaps), kMostTitleSets);
    for (int title_set = 1; title_set <= title_sets; title_set++)
        CheckFile(folder, title_set, gaps);
    return gaps;
}

std::map<std::string, uint64_t> PlacesOnDisc(const base::Path& folder)
{
    std::map<int, uint32_t> tables{{0, 0}};
    // Keys that are there already are left alone by merge, so the main table stays at 0.
    if (auto main = NeedsOf(folder, 0))
        tables.merge(main->title_sets_begin);
    std::map<std::string, uint64_t> places;
    for (auto [title_set, begin] : tables) {
        auto const needs = NeedsOf(folder, title_set);
        if (!needs)
            continue;
        std::string const name = TableName(title_set);
        places[name] = begin;
        places[CopyName(name)] = uint64_t(begin) + needs->copy_begin;
        if (MenuSectors(folder, title_set) > 0)
            places[MenuName(title_set)] = uint64_t(begin) + needs->menus_begin;
        // The titles' files follow one another: with begin 5000, titles_begin 300 and a first file
        // of 1000 sectors, they lie at 5300 and 6300. The sums are made in 64 bits, as 32 could
        // overflow.
        uint64_t next = uint64_t(begin) + needs->titles_begin;
        ForEachTitleFile(folder, title_set, [&](auto& vob, uint32_t sectors) {
            places[vob] = next;
            next += sectors;
        });
    }
    return places;
}

std::vector<std::string> FindOverlongFiles(const base::Path& folder)
{
    std::vector<std::string> overlong;
    // Grows in the first round, when the main table tells the number. If that table cannot be
    // read, the loop ends after it.
    int title_sets = 0;
    for (int title_set = 0; title_set <= title_sets; title_set++) {
        std::string const name = TableName(title_set);
        auto const needs = NeedsOf(folder, title_set);
        if (!needs)
            continue;
        if (title_set == 0)
            title_sets = std::min<int>(needs->title_sets, kMostTitleSets);
        // The table counts twice to make room for its copy: 20 sectors of table, 100 of menus and
        // 5000 of titles make 5140.
        uint64_t const length = 2 * uint64_t(SectorsOf(FileIn(folder, name))) + MenuSectors(folder, title_set) +
            TitleSectors(folder, title_set);
        if (length > needs->place)
            overlong.push_back(name + ": it or its VOB files are longer than it says");
    }
    return overlong;
}

void ListTitles(Manager& manager, std::span<const TitleSet> title_sets)
{
    // Entries that lead nowhere must go before the last loop, which uses both numbers as indexes.
    // The title set's number is tested before it serves as an index here.
    std::erase_if(manager.titles, [&](const Title& title) {
        return title.title_set < 1 || title.title_set > title_sets.size() || title.number_in_set < 1 ||
            title.number_in_set > title_sets[title.title_set - 1].titles.size();
    });
    auto is_listed = [&](size_t set, size_t number) {
        return std::ranges::any_of(manager.titles,
            [&](const Title& title) { return title.title_set == set && title.number_in_set == number; });
    };
    // Titles not yet listed go to the end, so that the others keep their order: with (2, 1) listed
    // and one title in each of two sets, (1, 1) comes second.
    for (size_t set = 1; set <= title_sets.size(); set++) {
        for (size_t number = 1; number <= title_sets[set - 1].titles.size(); number++) {
            if (!is_listed(set, number))
                manager.titles.push_back(
                    {.title_set = static_cast<uint8_t>(set), .number_in_set = static_cast<uint8_t>(number)});
        }
    }
    for (Title& title : manager.titles) {
        const TitleSet& set = title_sets[title.title_set - 1];
        auto& chapters = set.titles[title.number_in_set - 1];
        title.chapters = static_cast<uint16_t>(chapters.size());
        // Cleared first, so that a title which plays in order loses a flag it had.
        title.playback &= ~Title::kSeveralPgcs;
        if (!PlaysInOrder(set, chapters))
            title.playback |= Title::kSeveralPgcs;
    }
}

TimeMap MakeTimeMap(const Pgc& pgc, const VobMap& vobs)
{
    uint64_t const rate = pgc.time.FramesPerSecond();
    uint64_t const total = pgc.time.Frames();
    TimeMap map;
    // One second, unless that would need too many entries: 7200 seconds give 7200 / 65535 + 1 = 1,
    // while 70000 give 2.
    map.seconds = static_cast<uint8_t>(total / rate / kMostTimes + 1);

    uint64_t const step = map.seconds * rate;
    // The first entry stands for the end of the first step, not for the beginning of the film.
    uint64_t mark = step;
    uint64_t cell_start = 0;
    for (const Cell& cell : pgc.cells) {
        // The mark belongs to the last entry before the break, so there must already be one.
        if ((cell.linking & Cell::kNewClock) && !map.units.empty())
            map.units.back() |= TimeMap::kClockBreaksAfter;
        auto const first = std::ranges::lower_bound(vobs.units, cell.first_sector);
        auto const count = std::ranges::upper_bound(vobs.units, cell.last_sector) - first;
        uint64_t const length = cell.time.Frames();
        // A mark is used up in the cell in which it falls. A cell without length gets none, so the
        // division below does not meet 0.
        for (; mark < cell_start + length && map.units.size() < kMostTimes; mark += step) {
            // The units are taken as equally long: 50 frames into a cell of 100 frames and 8
            // units, 50 * 8 / 100 = 4 picks the fifth. Without units the cell's first sector is
            // used.
            uint64_t const unit = (mark - cell_start) * std::max<int64_t>(count, 0) / length;
            map.units.push_back(count > 0 ? first[unit] : cell.first_sector);
        }
        cell_start += length;
    }
    if (!map.units.empty())
        map.units.back() |= TimeMap::kClockBreaksAfter;
    return map;
}

bool SaveManager(const base::Path& folder, const Manager& manager, size_t title_sets)
{
    std::vector<std::string> present;
    // The title sets are taken as their tables stand in the folder; just the main table and its
    // copy are replaced.
    for (size_t number = 1; number <= title_sets; number++)
        present.push_back(base::ReadFile(FileIn(folder, TitleSetFileName(number, 0, "IFO"))).value_or(""));
    auto const main = WriteManagerFor(folder, manager, present);
    if (!main)
        return false;

    std::vector<base::FileContent> files;
    AddWithCopy(files, folder, kManagerFileName, *main);
    base::ReplaceFiles(files);
    return true;
}

bool SaveDisc(const base::Path& folder, const Manager& manager, std::span<const TitleSet> title_sets)
{
    std::vector<std::string> written;
    for (const TitleSet& set : title_sets) {
        int const number = static_cast<int>(written.size()) + 1;
        // The lengths come from the VOB files now in the folder, so those must be in place before.
        // The first of title_sets is number 1.
        auto file = WriteTitleSet(set, MenuSectors(folder, number), TitleSectors(folder, number));
        // No file has been replaced yet, so a failure leaves the folder as it was.
        if (!file)
            return false;
        written.push_back(std::move(*file));
    }
    // Made from the new contents, as the tables in the folder are still the old ones.
    auto const main = WriteManagerFor(folder, manager, written);
    if (!main)
        return false;

    // The main file goes first: the old title sets play with it, while new ones may call menus that only it has.
    std::vector<base::FileContent> files;
    AddWithCopy(files, folder, kManagerFileName, *main);
    for (size_t i = 0; i < written.size(); i++)
        AddWithCopy(files, folder, TitleSetFileName(i + 1, 0, "IFO"), written[i]);
    base::ReplaceFiles(files);
    return true;
}

}
