/*
 * Builds title sets and managers with nearly every table filled, writes them with the platform's
 * writers and expects the readers to give back equal values. The same files then serve as raw
 * material: damaged at random for the fuzzer's entry point, and laid out as a folder from which
 * VOB files are cut or removed. The tests share the builders and the map, so a changed number
 * there also changes what the later tests expect. The last two tests check the renewed list of
 * titles and the time map on small inputs of their own.
 */
#include "platform/dvd/folder.h"

#include <functional>
#include <gmock/gmock.h>
#include <random>

// Defined in ifo_fuzz.cpp, which therefore has to be linked into this test program.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size);

namespace {

using namespace dvd;

// Gives the fields values that differ from each other and uses the last places of the arrays, so
// that a lost or shifted one shows in the comparison. Each cell takes 100 sectors: cell 2 lies at
// 200 to 299. With 0 cells both programs and cells stay empty.
Pgc FullPgc(uint32_t category, uint8_t cells)
{
    Pgc pgc;
    pgc.category = category;
    pgc.time = PlayTime::FromFrames(2500, 25);
    pgc.audio_streams[1] = 0x8100;
    pgc.subpicture_streams[31] = 0x80010203;
    pgc.next = 2;
    pgc.palette[15] = 0x108080;
    pgc.before = {{1}, {2}};
    pgc.after = {{3}};
    pgc.cell_commands = {{0, 0, 0, 0, 0, 0, 0, 4}};
    for (uint8_t cell = 1; cell <= cells; cell++) {
        pgc.programs.push_back(cell);
        pgc.cells.push_back({.linking = 2,
            .still_seconds = cell,
            .time = PlayTime::FromFrames(750, 25),
            .first_sector = cell * 100u,
            .last_sector = cell * 100u + 99,
            .vob = 1,
            .number = cell});
    }
    return pgc;
}

const Streams kStreams = {.video = 0x5300, .audio = {{1}, {2}}, .subpictures = {{7, 8, 9}}};
// Ends at sector 399, so the VOB files it describes need 400 sectors. GapsOfADiscAreFound builds
// on that number.
const VobMap kMap = {.cells = {{1, 1, 100, 199}, {1, 2, 200, 299}, {2, 1, 300, 399}}, .units = {100, 150, 200, 300}};

// Its titles have 3 and 1 chapters, the counts that ListTitles has to find further down. One menu
// has no pgc with cells and one time map has no units, so that empty tables are covered as well.
TitleSet FullTitleSet()
{
    return {.attributes = {.category = 1, .menu_streams = kStreams, .title_streams = kStreams, .karaoke = {1, 2, 3}},
        .titles = {{{1, 1}, {1, 2}, {2, 1}}, {{2, 3}}},
        .pgcs = {FullPgc(0x81000000, 2), FullPgc(0x02000000, 3)},
        .menus = {{.kinds = MenuLanguage::kRoot, .pgcs = {FullPgc(0x83000000, 0)}},
            {.code = 'd' << 8 | 'e', .pgcs = {FullPgc(0x83000000, 1), {}}}},
        .time_maps = {{1, {100, 150}}, {2, {}}},
        .menu_map = kMap,
        .title_map = kMap};
}

// The position code needs more than 32 bits, which shows whether both halves of it are kept.
Manager FullManager()
{
    return {.category = 5,
        .provider = {'m', 'e'},
        .position_code = 1ull << 60,
        .menu_streams = kStreams,
        .first_play = FullPgc(0, 0),
        .titles = {{.chapters = 4, .title_set = 2, .number_in_set = 1}, {.title_set = 1, .number_in_set = 1}},
        .menus = {{.pgcs = {FullPgc(0x82000000, 1)}}},
        .menu_map = kMap,
        .parental_levels = std::vector<uint8_t>({0, 1, 0, 2, 0, 0, 0, 9, 1, 2}),
        .texts = std::vector<uint8_t>({'n', 'a', 'm', 'e', 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 20, 7})};
}

// Title sets are numbered from 1, so the titles of FullManager, in sets 2 and 1, both find their
// entry here.
const std::vector<TitleSetEntry> kTwoSets = {{{}, 1000}, {{}, 500}};

TEST(Ifo, FilesKeepEveryTable)
{
    EXPECT_TRUE(ReadTitleSet(WriteTitleSet(FullTitleSet(), 10, 20).value()) == FullTitleSet());
    EXPECT_TRUE(ReadManager(WriteManager(FullManager(), kTwoSets, 10).value()) == FullManager());
    // Empty values must survive, too: no titles, no pgcs and no title sets.
    EXPECT_TRUE(ReadTitleSet(WriteTitleSet({}, 0, 0).value()) == TitleSet());
    EXPECT_TRUE(ReadManager(WriteManager({}, {}, 0).value()) == Manager());
}

TEST(Ifo, WhatTheFormatCannotHoldIsNotWritten)
{
    TitleSet set = FullTitleSet();
    set.pgcs[0].before.resize(300);
    EXPECT_FALSE(WriteTitleSet(set, 0, 1));

    set = FullTitleSet();
    // 256 is the first count that no longer fits into one byte.
    set.pgcs[0].cells.resize(256);
    EXPECT_FALSE(WriteTitleSet(set, 0, 1));

    Manager manager = FullManager();
    // There are only two title sets to refer to.
    manager.titles[0].title_set = 3;
    EXPECT_FALSE(WriteManager(manager, kTwoSets, 0));
}

// Changes bytes, mostly to values that matter in counts and offsets, and cuts some files off.
TEST(Ifo, DamagedFilesAreReadSafely)
{
    // The seed is fixed, so a run that fails can be repeated.
    std::mt19937 random(1);
    std::string const files[] = {*WriteTitleSet(FullTitleSet(), 10, 20), *WriteManager(FullManager(), kTwoSets, 10)};
    for (int round = 0; round < 10000; round++) {
        std::string file = files[round % 2];
        // Makes one to eight changes.
        for (int change = random() % 8; change >= 0; change--) {
            // Few bytes of a file are in use; most of the others would change nothing.
            size_t place = random() % file.size();
            // A zero byte is accepted in one of 16 draws only. That keeps most changes on bytes in
            // use, yet damages some zeros as well.
            while (file[place] == 0 && random() % 16 != 0)
                place = random() % file.size();
            // One time in four the value is mixed with a random one, so that any byte can occur.
            file[place] = "\x00\x01\x7F\xFF"[random() % 4] ^ (random() % 4 == 0 ? random() : 0);
        }
        // Comes after the changes, because they need a file that is not empty; here the size may
        // become 0.
        if (round % 5 == 0)
            file.resize(random() % file.size());
        // Nothing is returned to be checked: the function aborts the whole program when one of its
        // conditions fails.
        LLVMFuzzerTestOneInput(reinterpret_cast<const uint8_t*>(file.data()), file.size());
    }
}

TEST(Ifo, GapsOfADiscAreFound)
{
    base::TempFolder const temporary;
    base::Path const folder = temporary.Location();
    // Only the size of a VOB file counts here, so it is made empty and then lengthened without
    // writing any content.
    auto const make = [&](const char* name, uint32_t sectors) {
        base::ReplaceFile(folder / name, "");
        resize_file(folder / name, sectors * kSectorSize);
    };
    // The maps of these files end at sector 399.
    std::string const title_set = *WriteTitleSet(FullTitleSet(), 400, 400);
    std::string const manager = *WriteManager(FullManager(), kTwoSets, 400);
    // Each change starts from a whole disc. Lost space is rounded up to megabytes: 99 sectors
    // instead of 100 lack 2048 bytes, which are told as 1 MB.
    struct {
        const char* name;
        std::function<void()> change;
        std::vector<std::string> gaps;
    } const cases[] = {
        {"whole", [] {}, {}},
        {"longer", [&] { make("VTS_02_2.VOB", 1); }, {}},
        {"part cut off", [&] { make("vts_01_3.vob", 99); }, {"VTS_01_0.IFO: 1 MB of its VOB files are missing"}},
        {"part missing", [&] { remove(folder / "VTS_01_2.VOB"); }, {"VTS_01_0.IFO: 1 MB of its VOB files are missing"}},
        {"all missing", [&] { make("VTS_02_1.VOB", 0); }, {"VTS_02_0.IFO: 1 MB of its VOB files are missing"}},
        {"menus cut off", [&] { make("VTS_01_0.VOB", 1); }, {"VTS_01_0.IFO: 1 MB of its VOB files are missing"}},
        {"title menu missing", [&] { remove(folder / "VIDEO_TS.VOB"); },
            {"VIDEO_TS.IFO: 1 MB of its VOB files are missing"}},
        {"title set missing", [&] { remove(folder / "VTS_02_0.IFO"); }, {"VTS_02_0.IFO is missing"}},
        {"title set damaged", [&] { resize_file(folder / "VTS_01_0.IFO", 2048); }, {"VTS_01_0.IFO is damaged"}},
        {"nothing", [&] { remove(folder / "VIDEO_TS.IFO"); }, {"VIDEO_TS.IFO is missing"}},
    };
    for (auto& [name, change, gaps] : cases) {
        // Clears what the case before left behind, such as the additional VTS_02_2.VOB.
        for (auto& file : FileNames(folder))
            remove(folder / file);
        base::ReplaceFile(folder / "VIDEO_TS.IFO", manager);
        base::ReplaceFile(folder / "VTS_01_0.IFO", title_set);
        base::ReplaceFile(folder / "VTS_02_0.IFO", title_set);
        for (auto vob : {"VIDEO_TS.VOB", "VTS_01_0.VOB", "VTS_02_0.VOB", "VTS_02_1.VOB"})
            make(vob, 400);
        // The three parts add up to the 400 sectors of the map. The lower case name of the third
        // must be counted like the others.
        make("VTS_01_1.VOB", 200);
        make("VTS_01_2.VOB", 100);
        make("vts_01_3.vob", 100);
        change();
        EXPECT_EQ(FindGaps(folder), gaps) << name;
    }
}

// The entries 3/1 and 1/3 name titles that do not exist and are dropped. 2/1 and 1/1 keep their
// order, 1/2 and 2/2 are added behind them, and the chapters are counted anew: the 4 of the first
// title becomes 3.
TEST(Ifo, TitlesKeepTheirOrderWhenTheListIsRenewed)
{
    Manager manager = FullManager();
    manager.titles.push_back({.title_set = 3, .number_in_set = 1});
    manager.titles.push_back({.title_set = 1, .number_in_set = 3});
    TitleSet const sets[] = {FullTitleSet(), FullTitleSet()};
    ListTitles(manager, sets);

    std::vector<std::array<int, 3>> titles;
    for (auto& title : manager.titles)
        titles.push_back({title.title_set, title.number_in_set, title.chapters});
    using T = std::array<int, 3>;
    EXPECT_THAT(titles, testing::ElementsAre(T{2, 1, 3}, T{1, 1, 3}, T{1, 2, 1}, T{2, 2, 1}));
}

TEST(Ifo, TimeMapFindsTheUnitThatPlays)
{
    // Two cells of 2 seconds, of 4 units and of 1.
    Pgc pgc;
    pgc.time = PlayTime::FromFrames(100, 25);
    pgc.cells = {{.time = PlayTime::FromFrames(50, 25), .first_sector = 0, .last_sector = 39},
        {.linking = Cell::kNewClock, .time = PlayTime::FromFrames(50, 25), .first_sector = 40, .last_sector = 49}};
    VobMap const map = {{}, {0, 10, 20, 30, 40}};
    auto const last = TimeMap::kClockBreaksAfter;
    // The entries fit the times of 1, 2 and 3 s. After 1 s, half of the first cell's four units
    // have passed, which gives sector 20; the second cell has just the unit at 40. The flag is on
    // the last entry before the new clock and on the last of all.
    EXPECT_THAT(MakeTimeMap(pgc, map).units, testing::ElementsAre(20 | last, 40, 40 | last));
}

}
