/*
 * Turns the bytes of an information file into a model and back. Most tables are described once, by
 * a Fields overload or one of its helpers, which fills the model when run with an Input and
 * appends to the file when run with an Output, so a changed description changes both directions
 * together. A FormatError from any depth ends the work, and the reading and writing functions turn
 * it into an empty result. Writers first lay out the tables, then pad the file to whole sectors,
 * and then fill in the numbers that depend on its length.
 */
#include "ifo.h"

#include "layout.h"

#include <algorithm>
#include <set>

namespace dvd {
namespace {

// One budget for a whole file: nested Inputs share it by reference, and what a table takes is
// never given back. A file that asks for more counts as damaged.
constexpr size_t kMostMemory = 64 << 20;

constexpr std::string_view kManagerSignature = "DVDVIDEO-VMG";
constexpr std::string_view kTitleSetSignature = "DVDVIDEO-VTS";

// Fields at fixed places of both kinds of file.
constexpr size_t kLastSectorOfSet = 0x0C;
constexpr size_t kLastSectorOfFile = 0x1C;
constexpr size_t kVersion = 0x20;
constexpr size_t kLastByteOfHead = 0x80;
constexpr size_t kMenuVob = 0xC0;
constexpr size_t kTitleVob = 0xC4;
constexpr size_t kStreams = 0x100;
constexpr size_t kMenuMap = 0xD8;

// The manager's own.
constexpr size_t kTitleSetCount = 0x3E;
constexpr size_t kFirstPlay = 0x84;
constexpr size_t kTitles = 0xC4;
constexpr size_t kManagerMenus = 0xC8;
constexpr size_t kParentalLevels = 0xCC;
constexpr size_t kTitleSets = 0xD0;
constexpr size_t kTexts = 0xD4;

// A title set's own.
constexpr size_t kTitleMap = 0xE0;

// A table's fields are described once for both directions, so that the model is const in one of them.
template <class Given, class T>
concept Any = std::same_as<std::remove_const_t<Given>, T>;

void Fields(auto& io, Any<Cell> auto& cell)
{
    io(cell.linking, cell.restrictions, cell.still_seconds, cell.command, cell.time.digits, cell.first_sector,
        cell.first_unit_end, cell.last_unit, cell.last_sector);
}

// The three counts take bytes 0 to 5 and the table's last byte is told at 6. Two commands before
// and one after make 8 + 3 * 8 = 32 bytes, so 31 is stored there.
void Commands(auto& io, Any<Pgc> auto& pgc)
{
    io.template Count<uint16_t>(pgc.before);
    io.template Count<uint16_t>(pgc.after);
    io.template Count<uint16_t>(pgc.cell_commands);
    Require(pgc.before.size() + pgc.after.size() + pgc.cell_commands.size() <= 255);
    io.template Measured<uint16_t>(6, [&] {
        io.Skip(2);
        for (auto* commands : {&pgc.before, &pgc.after, &pgc.cell_commands}) {
            for (auto& command : *commands)
                io(command);
        }
    });
}

void Fields(auto& io, Any<Pgc> auto& pgc)
{
    io.Skip(2);
    io.template Count<uint8_t>(pgc.programs);
    io.template Count<uint8_t>(pgc.cells);
    io(pgc.time.digits, pgc.forbidden_operations, pgc.audio_streams, pgc.subpicture_streams, pgc.next, pgc.previous,
        pgc.up, pgc.playback_mode, pgc.still_seconds, pgc.palette);
    // The four short pointers come before the tables they lead to, so their place is kept and room
    // made for them first. On writing, a pointer whose table is absent stays zero.
    size_t const pointers = io.Position();
    io.Skip(8);

    // On reading this is false, as the commands' counts stand in the table itself; a chain without
    // that table is therefore accepted. The counts of programs and cells are known by now, so
    // their tables must exist when those are not zero.
    bool const has_commands = !pgc.before.empty() || !pgc.after.empty() || !pgc.cell_commands.empty();
    io.template Follow<ShortPointer>(pointers, has_commands, [&](auto& table) { Commands(table, pgc); });
    io.template Follow<ShortPointer>(pointers + 2, !pgc.programs.empty(), [&](auto& table) {
        for (auto& program : pgc.programs)
            table(program);
    });
    io.template Follow<ShortPointer>(pointers + 4, !pgc.cells.empty(), [&](auto& table) {
        for (auto& cell : pgc.cells)
            Fields(table, cell);
    });
    // A cell's VOB and number lie in a table of their own, in the same order as the cells above,
    // four bytes for each.
    io.template Follow<ShortPointer>(pointers + 6, !pgc.cells.empty(), [&](auto& table) {
        for (auto& cell : pgc.cells) {
            table(cell.vob);
            table.Skip(1);
            table(cell.number);
        }
    });
    // Programs hold cell numbers from 1, so code that uses one as an index must subtract 1. A
    // chain without cells can't have programs.
    Require(std::ranges::all_of(pgc.programs, [&](size_t cell) { return cell >= 1 && cell <= pgc.cells.size(); }));
}

void Fields(auto& io, Any<std::vector<Chapter>> auto& chapters)
{
    // No count is stored; it follows from where the next title's chapters begin. Pointers of 16
    // and 24 leave 8 bytes, which are two chapters.
    io.CountToEnd(chapters, 4);
    Require(chapters.size() <= kMostChapters);
    for (auto& chapter : chapters)
        io(chapter.pgc, chapter.program);
}

void Fields(auto& io, Any<TimeMap> auto& map)
{
    io(map.seconds);
    io.Skip(1);
    io.template Count<uint16_t>(map.units);
    for (auto& unit : map.units)
        io(unit);
}

// What a list tells of an item beside the pointer to it.
void ListEntry(auto&, auto&) { }
// The category stands in the list and not in the chain, so a chain that is followed directly, as
// first_play is, has its category neither read nor written.
void ListEntry(auto& io, Any<Pgc> auto& pgc)
{
    io(pgc.category);
}
void ListEntry(auto& io, Any<MenuLanguage> auto& language)
{
    io(language.code, language.extension, language.kinds);
}

// List calls these before they are defined. They must be declared here, since lookup by argument
// type does not reach into an unnamed namespace.
void Fields(auto& io, Any<MenuLanguage> auto& language);
void Fields(Output& io, const TitleSetEntry& entry);

// Layout: the count at 0, the last byte at 4, and from 8 the entries with their pointers, which
// count from the list's start. All entries are passed before the first item is followed, because
// on writing items are appended at the file's end and the entries must already have their room.
void List(auto& io, auto& items)
{
    io.template Count<uint16_t>(items);
    io.Measured(4, [&] {
        std::vector<size_t> pointers;
        io.Seek(8);
        for (auto& item : items) {
            ListEntry(io, item);
            pointers.push_back(io.Position());
            io.Skip(4);
        }
        // A next position of 0 tells Follow that there is no next pointer, so the last item ends
        // where the list does.
        pointers.push_back(0);
        for (size_t i = 0; i < items.size(); i++) {
            auto fields = [&](auto& table) { Fields(table, items[i]); };
            io.template Follow<BytePointer>(pointers[i], true, fields, pointers[i + 1]);
        }
    });
}

void Fields(auto& io, Any<MenuLanguage> auto& language)
{
    List(io, language.pgcs);
}

// An empty list is not written and its pointer stays zero. On reading the items are still empty
// here, so a zero pointer is no error.
void ListAt(auto& io, size_t pointer, auto& items)
{
    io.template Follow<SectorPointer>(pointer, !items.empty(), [&](auto& table) { List(table, items); });
}

// Counts different VOBs, not cells: cells of the VOBs 1, 1 and 2 give 2. On reading the map is
// still empty and the result is skipped over.
uint16_t CountVobs(const std::vector<VobMap::CellPlace>& cells)
{
    std::set<uint16_t> vobs;
    for (auto& cell : cells)
        vobs.insert(cell.vob);
    return static_cast<uint16_t>(vobs.size());
}

// Two neighbouring pointers: the first leads to the cells, the second to the units. Both counts
// follow from the tables' ends: a cell table whose last byte is 43 holds (44 - 8) / 12 = 3 cells.
void VobMapAt(auto& io, size_t pointers, Any<VobMap> auto& map)
{
    io.template Follow<SectorPointer>(pointers, !map.cells.empty(), [&](auto& table) {
        table.Derived(CountVobs(map.cells));
        table.Measured(4, [&] {
            table.Seek(8);
            table.CountToEnd(map.cells, 12);
            for (auto& cell : map.cells) {
                table(cell.vob, cell.cell);
                table.Skip(1);
                table(cell.first_sector, cell.last_sector);
            }
        });
    });
    io.template Follow<SectorPointer>(pointers + 4, !map.units.empty(), [&](auto& table) {
        table.Measured(0, [&] {
            table.Seek(4);
            table.CountToEnd(map.units, 4);
            for (auto& unit : map.units)
                table(unit);
        });
    });
}

void StreamsAt(auto& io, size_t position, Any<Streams> auto& streams, size_t most_subpictures)
{
    io.Seek(position);
    io(streams.video);
    io.Skip(1);
    io.template Count<uint8_t>(streams.audio);
    Require(streams.audio.size() <= 8);
    for (auto& stream : streams.audio)
        io(stream);
    // Subpictures have a fixed place, however many audio streams there are: eight of these end at
    // 4 + 8 * 8 = 68, before 0x55.
    io.Seek(position + 0x55);
    io.template Count<uint8_t>(streams.subpictures);
    Require(streams.subpictures.size() <= most_subpictures);
    for (auto& stream : streams.subpictures)
        io(stream);
}

void AttributesAt(auto& io, size_t position, Any<TitleSetAttributes> auto& attributes)
{
    // The limits keep each part out of the next. 28 subpictures end at 0x56 + 28 * 6 = 254, just
    // before the title streams at 0x100; 32 of those end at 0x216, before the karaoke bytes at
    // 0x218.
    StreamsAt(io, position, attributes.menu_streams, 28);
    StreamsAt(io, position + 0x100, attributes.title_streams, 32);
    io.Seek(position + 0x218);
    io(attributes.karaoke);
}

void Fields(auto& io, Any<TitleSet> auto& set)
{
    io.Signature(kTitleSetSignature);
    io.Seek(kVersion + 2);
    io(set.attributes.category);
    io.Measured(kLastByteOfHead, [&] {
        AttributesAt(io, kStreams, set.attributes);
        // Fills up the head to a full sector, so that its last byte is written as 2047.
        io.Seek(kSectorSize);
    });
    ListAt(io, 0xC8, set.titles);
    Require(set.titles.size() <= kMostTitles);
    ListAt(io, 0xCC, set.pgcs);
    ListAt(io, 0xD0, set.menus);
    ListAt(io, 0xD4, set.time_maps);
    VobMapAt(io, kMenuMap, set.menu_map);
    VobMapAt(io, kTitleMap, set.title_map);

    // Can be checked only now, when both titles and chains are read. It holds for writing as well,
    // so a set with a chapter that points nowhere gives no file.
    for (auto& chapters : set.titles) {
        for (auto& [pgc, program] : chapters) {
            Require(pgc >= 1 && pgc <= set.pgcs.size());
            Require(program >= 1 && program <= set.pgcs[pgc - 1].programs.size());
        }
    }
}

// Keeps a table byte for byte, its own length field included, which is why it must reach at least
// to the end of that field. On writing, Measured puts the size less 1 there again.
void StoredAt(auto& io, size_t pointer, auto& bytes, size_t length_position)
{
    io.template Follow<SectorPointer>(pointer, !bytes.empty(), [&](auto& table) {
        table.Measured(length_position, [&] {
            table.CountToEnd(bytes, 1);
            Require(bytes.size() >= length_position + 4);
            for (auto& byte : bytes)
                table(byte);
        });
    });
}

void Fields(auto& io, Any<Manager> auto& manager)
{
    io.Signature(kManagerSignature);
    io.Seek(kVersion + 2);
    io(manager.category, manager.volumes, manager.volume, manager.side);
    io.Seek(0x40);
    io(manager.provider, manager.position_code);
    StreamsAt(io, kStreams, manager.menu_streams, 28);
    io.Measured(kLastByteOfHead, [&] {
        // On writing, the first chain begins here, behind the fixed fields, and counts as part of
        // the head's length.
        io.Seek(0x400);
        io.template Follow<BytePointer>(kFirstPlay, manager.first_play.has_value(), [&](auto& table) {
            table.Make(manager.first_play);
            Fields(table, *manager.first_play);
        });
    });
    io.template Follow<SectorPointer>(kTitles, !manager.titles.empty(), [&](auto& table) {
        table.template Count<uint16_t>(manager.titles);
        Require(manager.titles.size() <= kMostTitles);
        table.Measured(4, [&] {
            table.Seek(8);
            for (auto& title : manager.titles) {
                table(title.playback, title.angles, title.chapters, title.parental_mask, title.title_set,
                    title.number_in_set);
                // The sector where the title set begins is not part of the model. WriteManager
                // fills it in once all lengths are known.
                table.Skip(4);
                Require(title.title_set >= 1 && title.title_set <= kMostTitleSets);
            }
        });
    });
    ListAt(io, kManagerMenus, manager.menus);
    StoredAt(io, kParentalLevels, manager.parental_levels, 4);
    StoredAt(io, kTexts, manager.texts, 16);
    VobMapAt(io, kMenuMap, manager.menu_map);
}

// The length of the VOB files is taken from the cell that ends last, in whatever order the cells
// come: last sectors of 249 and 99 give 250. Without a map it is 0. The sum has 64 bits so that
// the highest sector number does not wrap to 0.
uint64_t SectorsAt(Input& io, size_t map_pointers)
{
    VobMap map;
    VobMapAt(io, map_pointers, map);
    uint64_t sectors = 0;
    for (auto& cell : map.cells)
        sectors = std::max<uint64_t>(sectors, uint64_t(cell.last_sector) + 1);
    return sectors;
}

// By the disc's list of titles.
void FindTitleSets(Input& titles, std::map<int, uint32_t>& begins)
{
    uint16_t count = 0;
    titles(count);
    titles.Seek(8);
    for (; count > 0; count--) {
        uint8_t title_set = 0;
        titles.Skip(6);
        titles(title_set);
        titles.Skip(1);
        // Titles of the same set share one entry, and the last of them decides.
        titles(begins[title_set]);
    }
}

void Fields(Input& io, Needs& needs)
{
    std::array<char, kManagerSignature.size()> signature;
    io(signature);
    bool const is_manager = std::ranges::equal(signature, kManagerSignature);
    Require(is_manager || std::ranges::equal(signature, kTitleSetSignature));
    uint32_t last_sector = 0, last_of_file = 0;
    io.Seek(kLastSectorOfSet);
    io(last_sector);
    io.Seek(kLastSectorOfFile);
    io(last_of_file);
    needs.place = uint64_t(last_sector) + 1;
    // The copy is as long as the file and comes last. With 1020 sectors in all and 10 for the
    // file, this is 1019 - 9 = 1010.
    needs.copy_begin = last_sector - last_of_file;

    io.Seek(kMenuVob);
    io(needs.menus_begin);
    needs.menus = SectorsAt(io, kMenuMap);
    if (is_manager) {
        io.Seek(kTitleSetCount);
        io(needs.title_sets);
        io.Follow<SectorPointer>(kTitles, false, [&](Input& table) { FindTitleSets(table, needs.title_sets_begin); });
    } else {
        io.Seek(kTitleVob);
        io(needs.titles_begin);
        needs.titles = SectorsAt(io, kTitleMap);
    }
}

// Bytes 0 to 3 tell the last byte, here 0x307. The entry's sectors are not stored in it;
// WriteManager needs them to work out where the sets begin.
void Fields(Output& io, const TitleSetEntry& entry)
{
    io.Measured(0, [&] {
        io.Seek(4);
        io(entry.attributes.category);
        AttributesAt(io, 8, entry.attributes);
        io.Seek(0x308);
    });
}

// No memory is needed, as a single number resizes nothing. Throws FormatError when the position
// lies beyond the file.
uint32_t NumberAt(std::string_view file, size_t position)
{
    size_t memory = 0;
    Input input(file, memory);
    input.Seek(position);
    uint32_t number = 0;
    input(number);
    return number;
}

template <class Model>
std::optional<Model> Read(std::string_view file)
{
    try {
        size_t memory = kMostMemory;
        Input input(file, memory);
        Model model;
        Fields(input, model);
        return model;
    } catch (const FormatError&) {
        return std::nullopt;
    }
}

// On the disc lie the file, its VOB files and a copy of the file; gives the length of it all.
uint32_t PlaceOnDisc(std::string& file, Output& output, size_t vob_sectors)
{
    // Has to come after the last table, since the length of the file goes into the numbers below.
    // A file of 5 sectors with 100 of VOBs takes 2 * 5 + 100 = 110, and 109 and 4 are stored as
    // last sectors.
    output.Align(kSectorSize);
    size_t const file_sectors = file.size() / kSectorSize;
    uint32_t const all = Output::Fitting<uint32_t>(2 * file_sectors + vob_sectors);
    output.PutAt(kLastSectorOfSet, all - 1);
    output.PutAt(kLastSectorOfFile, static_cast<uint32_t>(file_sectors - 1));
    output.PutAt(kVersion, uint16_t(0x0011));
    return all;
}

}

// 2255 frames at 30 a second are 75 seconds and 5 frames, stored as 0x00, 0x01, 0x15, 0xC5. Times
// stop at 99:59:59, and a rate other than 30 is marked as 25. The rate must not be 0.
PlayTime PlayTime::FromFrames(uint32_t frames, uint32_t frames_per_second)
{
    auto digits = [](uint32_t value) { return static_cast<uint8_t>(value / 10 << 4 | value % 10); };
    uint32_t const seconds = std::min(frames / frames_per_second, 100u * 3600 - 1);
    uint8_t const rate = frames_per_second == 30 ? 0xC0 : 0x40;
    return {{digits(seconds / 3600), digits(seconds / 60 % 60), digits(seconds % 60),
        static_cast<uint8_t>(digits(frames % frames_per_second) | rate)}};
}

uint32_t PlayTime::Frames() const
{
    auto value = [](uint32_t digits) { return (digits >> 4) * 10 + (digits & 15); };
    // The mask takes the rate's two bits off the frames: 0xC5 gives 5.
    uint32_t const seconds = (value(digits[0]) * 60 + value(digits[1])) * 60 + value(digits[2]);
    return seconds * FramesPerSecond() + value(digits[3] & 0x3F);
}

uint32_t PlayTime::FramesPerSecond() const
{
    return digits[3] >> 6 == 3 ? 30 : 25;
}

std::optional<Manager> ReadManager(std::string_view file)
{
    return Read<Manager>(file);
}

std::optional<TitleSet> ReadTitleSet(std::string_view file)
{
    return Read<TitleSet>(file);
}

std::optional<Needs> ReadNeeds(std::string_view file)
{
    return Read<Needs>(file);
}

std::optional<TitleSetEntry> ReadTitleSetEntry(std::string_view file)
{
    auto const set = ReadTitleSet(file);
    if (!set)
        return std::nullopt;
    return TitleSetEntry{set->attributes, NumberAt(file, kLastSectorOfSet) + 1};
}

std::optional<std::string> WriteTitleSet(const TitleSet& set, uint32_t menu_vob_sectors, uint32_t title_vob_sectors)
{
    try {
        std::string file;
        Output output(file);
        Fields(output, set);
        PlaceOnDisc(file, output, size_t(menu_vob_sectors) + title_vob_sectors);
        uint32_t const file_sectors = static_cast<uint32_t>(file.size() / kSectorSize);
        // The menus' VOB follows the file and the titles' VOBs follow that: with 5 and 20 sectors
        // they begin at 5 and 25. Zero stands for no menus.
        output.PutAt(kMenuVob, menu_vob_sectors ? file_sectors : 0);
        output.PutAt(kTitleVob, file_sectors + menu_vob_sectors);
        return file;
    } catch (const FormatError&) {
        return std::nullopt;
    }
}

std::optional<std::string> WriteManager(
    const Manager& manager, std::span<const TitleSetEntry> title_sets, uint32_t menu_vob_sectors)
{
    try {
        Require(title_sets.size() <= kMostTitleSets);
        std::string file;
        Output output(file);
        Fields(output, manager);
        output.PutAt(kTitleSetCount, Output::Fitting<uint16_t>(title_sets.size()));
        // Must come before PlaceOnDisc, because this list makes the file longer and so moves
        // everything behind it.
        ListAt(output, kTitleSets, title_sets);

        // Item i is where title set i + 1 begins. A manager that takes 50 sectors and sets of 1000
        // and 2000 give 50, 1050 and 3050, the last being the end of the disc's files.
        std::vector<uint32_t> starts = {PlaceOnDisc(file, output, menu_vob_sectors)};
        for (auto& set : title_sets)
            starts.push_back(Output::Fitting<uint32_t>(size_t(starts.back()) + set.sectors));
        // Finds the title table through the pointer just written. Its entries begin at byte 8 and
        // take 12 bytes, the set's first sector being the last four. Without titles the pointer is
        // 0 and the loop does not run.
        size_t const first_title = size_t(NumberAt(file, kTitles)) * kSectorSize + 8;
        for (size_t i = 0; i < manager.titles.size(); i++) {
            size_t const set = manager.titles[i].title_set;
            // Fields has already refused a title set of 0, so the index below can't go under the
            // first item.
            Require(set <= title_sets.size());
            output.PutAt(first_title + 12 * i + 8, starts[set - 1]);
        }
        output.PutAt(kMenuVob, menu_vob_sectors ? static_cast<uint32_t>(file.size() / kSectorSize) : 0);
        return file;
    } catch (const FormatError&) {
        return std::nullopt;
    }
}

}
