#pragma once
// The information files of a DVD-Video folder: VIDEO_TS.IFO describes the disc, VTS_nn_0.IFO one title set each.
//
// A program chain (PGC) is what a player plays in one go: cells of video, grouped into programs, with commands before
// and after them. A title's chapters point to programs. Fields whose bits nobody here looks into are kept as they are
// stored. Numbers of chains, programs and cells count from 1.

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace dvd {

inline constexpr uint32_t kSectorSize = 2048;
inline constexpr size_t kMostTitleSets = 99;
inline constexpr size_t kMostTitles = 99;
inline constexpr size_t kMostChapters = 999;

// One instruction of the player's virtual machine.
using Command = std::array<uint8_t, 8>;

// Hours, minutes, seconds and frames in decimal digits of four bits; the top two bits of the frames tell the rate.
struct PlayTime {
    std::array<uint8_t, 4> digits{};

    static PlayTime FromFrames(uint32_t frames, uint32_t frames_per_second);
    uint32_t Frames() const;
    uint32_t FramesPerSecond() const;
    bool operator==(const PlayTime&) const = default;
};

struct Cell {
    static constexpr uint8_t kAngleBlock = 0xF0;
    static constexpr uint8_t kNewClock = 0x02;
    // Between its units lie those of others.
    static constexpr uint8_t kInterleaved = 0x04;
    static constexpr uint8_t kStillForever = 0xFF;

    uint8_t linking = 0;
    uint8_t restrictions = 0;
    uint8_t still_seconds = 0;
    uint8_t command = 0;
    PlayTime time;
    // Sectors count from the start of the VOB files.
    uint32_t first_sector = 0;
    uint32_t first_unit_end = 0;
    uint32_t last_unit = 0;
    uint32_t last_sector = 0;
    uint16_t vob = 0;
    uint8_t number = 0;

    bool operator==(const Cell&) const = default;
};

struct Pgc {
    // The top byte of a title's chain holds kEntry and the title's number, that of a menu kEntry and its MenuKind. The
    // lower half is a mask of parental levels.
    static constexpr uint32_t kEntry = 0x80;
    uint32_t category = 0;

    PlayTime time;
    uint32_t forbidden_operations = 0;
    std::array<uint16_t, 8> audio_streams{};
    std::array<uint32_t, 32> subpicture_streams{};
    uint16_t next = 0;
    uint16_t previous = 0;
    uint16_t up = 0;
    uint8_t playback_mode = 0;
    uint8_t still_seconds = 0;
    std::array<uint32_t, 16> palette{};
    std::vector<Command> before;
    std::vector<Command> after;
    std::vector<Command> cell_commands;
    // The cell with which each program begins.
    std::vector<uint8_t> programs;
    std::vector<Cell> cells;

    bool operator==(const Pgc&) const = default;
};

enum class MenuKind : uint8_t { kTitle = 2, kRoot = 3, kSubpicture = 4, kAudio = 5 };

// The menus for players that are set to one language.
struct MenuLanguage {
    static constexpr uint16_t kEnglish = 'e' << 8 | 'n';

    // The kinds of menu that there are, beside the title menu.
    static constexpr uint8_t kRoot = 0x80;
    static constexpr uint8_t kSubpicture = 0x40;
    static constexpr uint8_t kAudio = 0x20;

    uint16_t code = kEnglish;
    uint8_t extension = 0;
    uint8_t kinds = 0;
    std::vector<Pgc> pgcs;

    bool operator==(const MenuLanguage&) const = default;
};

// What video, sound and subpictures the VOB files hold.
struct Streams {
    uint16_t video = 0;
    std::vector<std::array<uint8_t, 8>> audio;
    std::vector<std::array<uint8_t, 6>> subpictures;

    bool operator==(const Streams&) const = default;
};

// Where the VOB files' cells and their units, the smallest pieces a player can start at, lie.
struct VobMap {
    struct CellPlace {
        uint16_t vob = 0;
        uint8_t cell = 0;
        uint32_t first_sector = 0;
        uint32_t last_sector = 0;
        bool operator==(const CellPlace&) const = default;
    };
    std::vector<CellPlace> cells;
    std::vector<uint32_t> units;

    bool operator==(const VobMap&) const = default;
};

struct Chapter {
    uint16_t pgc = 0;
    uint16_t program = 0;
    bool operator==(const Chapter&) const = default;
};

// The unit that plays at each multiple of so many seconds.
struct TimeMap {
    static constexpr uint32_t kClockBreaksAfter = 0x80000000;

    uint8_t seconds = 0;
    std::vector<uint32_t> units;

    bool operator==(const TimeMap&) const = default;
};

// What the main file repeats of each title set.
struct TitleSetAttributes {
    uint32_t category = 0;
    Streams menu_streams;
    Streams title_streams;
    std::array<uint8_t, 192> karaoke{};

    bool operator==(const TitleSetAttributes&) const = default;
};

// A VTS_nn_0.IFO.
struct TitleSet {
    TitleSetAttributes attributes;
    // The chapters of each title.
    std::vector<std::vector<Chapter>> titles;
    std::vector<Pgc> pgcs;
    std::vector<MenuLanguage> menus;
    // One for each chain, or none at all.
    std::vector<TimeMap> time_maps;
    VobMap menu_map;
    VobMap title_map;

    bool operator==(const TitleSet&) const = default;
};

struct Title {
    static constexpr uint8_t kSeveralPgcs = 0x40;
    static constexpr uint8_t kHasJumps = 0x3C;

    uint8_t playback = kHasJumps;
    uint8_t angles = 1;
    uint16_t chapters = 0;
    uint16_t parental_mask = 0;
    uint8_t title_set = 0;
    uint8_t number_in_set = 0;

    bool operator==(const Title&) const = default;
};

// VIDEO_TS.IFO, without what it repeats of the title sets.
struct Manager {
    uint32_t category = 0;
    uint16_t volumes = 1;
    uint16_t volume = 1;
    uint8_t side = 1;
    std::array<char, 32> provider{};
    uint64_t position_code = 0;
    Streams menu_streams;
    std::optional<Pgc> first_play;
    std::vector<Title> titles;
    std::vector<MenuLanguage> menus;
    VobMap menu_map;
    // The tables of parental levels and of texts, as stored.
    std::vector<uint8_t> parental_levels;
    std::vector<uint8_t> texts;

    bool operator==(const Manager&) const = default;
};

// Nothing when the file is damaged; whatever it holds, reading it ends soon and takes little memory.
std::optional<Manager> ReadManager(std::string_view file);
std::optional<TitleSet> ReadTitleSet(std::string_view file);

// What an information file needs beside it, read without the rest of its tables.
struct Needs {
    uint16_t title_sets = 0;
    // The lengths of the VOB files in sectors.
    uint64_t menus = 0;
    uint64_t titles = 0;
    // Of the place on the disc for the file itself, those VOB files and a copy.
    uint64_t place = 0;
    // Where on the disc the VOB files, the copy and each title set begin, in sectors from the file itself.
    uint32_t menus_begin = 0;
    uint32_t titles_begin = 0;
    uint32_t copy_begin = 0;
    std::map<int, uint32_t> title_sets_begin;
};
std::optional<Needs> ReadNeeds(std::string_view file);

// The new file's content; nothing when a table holds more than the format can say. The VOB files' lengths are needed
// to tell where on the disc everything lies.
std::optional<std::string> WriteTitleSet(const TitleSet& set, uint32_t menu_vob_sectors, uint32_t title_vob_sectors);

struct TitleSetEntry {
    TitleSetAttributes attributes;
    // Its length on the disc, from its IFO file to the copy of that.
    uint32_t sectors = 0;
};
std::optional<TitleSetEntry> ReadTitleSetEntry(std::string_view file);
std::optional<std::string> WriteManager(
    const Manager& manager, std::span<const TitleSetEntry> title_sets, uint32_t menu_vob_sectors);

}
