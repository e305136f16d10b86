/*
 * Encodes single commands of eight bytes and strings them together into the tables for a disc's
 * program chains. When a title ends, the table of TitlePostTable either shows the page that asked
 * for the title or goes to the title chain, and TitleChainTable picks the next title there.
 * ChapterPreTable runs before a title and reads the start chapter that the title chain sets back
 * to 0. Jumps name lines, which are worked out from the size of the table so far, so adding or
 * moving a command means correcting these sums.
 */
#include "commands.h"

#include "titleseal/api/titleseal.h"

#include <algorithm>

namespace titleseal {
namespace {

using dvd::Command;

// Each page has a bit of its own, 1 for the first and 128 for the eighth. Pages after these are
// not shown again after a title.
constexpr size_t kMostPages = 8;
// The title chain has two commands for each title.
static_assert(2 * kMostTitlesInARow + 2 <= kMostCommands);

enum Register : uint8_t {
    kTitle = 0,
    kStartChapter = 1,
    kCounter = 2,
    kPageCounter = 4,
    kPageBit = 5,
    kAudioStream = 10,
    kSubpictureStream = 11,
    kPage = 12,
    kPagesToShow = 14,
    kWhere = 15,
};

// Drops all but the low eight bits, so 256 would become 0: callers have to keep numbers to 255 or
// less.
constexpr uint8_t Byte(size_t value)
{
    return static_cast<uint8_t>(value);
}

constexpr Command Set(Register target, size_t value)
{
    return {0x71, 0, 0, target, 0, Byte(value), 0, 0};
}
constexpr Command Add(Register target, size_t value)
{
    return {0x73, 0, 0, target, 0, Byte(value), 0, 0};
}
constexpr Command Multiply(Register target, size_t value)
{
    return {0x75, 0, 0, target, 0, Byte(value), 0, 0};
}
constexpr Command Subtract(Register target, Register other)
{
    return {0x64, 0, 0, target, 0, other, 0, 0};
}
constexpr Command SetToCurrentTitle(Register target)
{
    return {0x61, 0, 0, target, 0, 0x84, 0, 0};
}

// Lines count from 1.
constexpr Command GoToIfDifferent(Register a, Register b, size_t line)
{
    return {0x00, 0x31, 0, a, 0, b, 0, Byte(line)};
}
constexpr Command GoToIfNot(Register a, size_t value, size_t line)
{
    return {0x00, 0xB1, 0, a, 0, Byte(value), 0, Byte(line)};
}
constexpr Command GoToIfCommonBits(Register a, Register b, size_t line)
{
    return {0x00, 0x11, 0, a, 0, b, 0, Byte(line)};
}

constexpr Command PlayChapter(size_t chapter)
{
    return {0x20, 0x05, 0, 0, 0, 0, 0, Byte(chapter)};
}
constexpr Command PlayTitle(size_t title)
{
    return {0x30, 0x02, 0, 0, 0, Byte(title), 0, 0};
}
constexpr Command PlayTitleIfEqual(size_t title, Register a, Register b)
{
    return {0x30, 0x22, 0, 0, 0, Byte(title), a, b};
}
constexpr Command ShowPage(size_t page)
{
    return {0x30, 0x08, 0, Byte(page), 1, 0xC0, 0, 0};
}
constexpr Command ShowPageIfEqual(size_t page, Register a, Register b)
{
    return {0x30, 0x26, 0, Byte(page), 0, 0xC0, a, b};
}
constexpr Command kShowTitleMenu = {0x30, 0x06, 0, 0, 0, 0x42, 0, 0};
constexpr Command kChooseAudio = {0x41, 0, 0, 0x80 | kAudioStream, 0, 0, 0, 0};
constexpr Command kChooseSubpicture = {0x41, 0, 0, 0, 0x80 | kSubpictureStream, 0, 0, 0};
constexpr Command kResumeTitle = {0x20, 0x01, 0, 0, 0, 0, 0, 0x10};
constexpr Command kNothing = {};

// Takes up a choice that was made on a page of the title menu, and shows that page again.
Commands ChoiceTable(const Command& choose, size_t menu_pages)
{
    Commands table = {choose, Set(kPageCounter, 0)};
    // Counts up in a register because ShowPageIfEqual compares two registers. With 2 in kPage the
    // first comparison fails and the second shows page 2.
    for (size_t page = 1; page <= menu_pages; page++) {
        table.push_back(Add(kPageCounter, 1));
        table.push_back(ShowPageIfEqual(page, kPage, kPageCounter));
    }
    return table;
}

}

Commands TitleChainTable(size_t titles)
{
    // These come first because playing a title leaves the chain. Without the 0 the next title
    // would start at the chapter chosen for an earlier one.
    Commands table = {Set(kWhere, 100), Set(kStartChapter, 0), SetToCurrentTitle(kTitle)};
    // With three titles, the end of title 2 matches in the second round and plays title 3. Title 3
    // matches nothing and falls through to the menu. 63 titles take 3 + 2 * 62 + 1 = 128 commands,
    // just the limit.
    for (size_t title = 1; title < titles; title++) {
        table.push_back(Set(kCounter, title));
        table.push_back(PlayTitleIfEqual(title + 1, kTitle, kCounter));
    }
    table.push_back(kShowTitleMenu);
    return table;
}

Commands TitlePostTable(size_t menu_pages)
{
    size_t const title_chain = menu_pages + 1;
    Commands table;
    for (size_t page = 1; page <= std::clamp<size_t>(menu_pages, 1, kMostPages); page++) {
        size_t const next_page = table.size() + 8;
        size_t const show_again = table.size() + 6;
        table.push_back(page == 1 ? Set(kPageCounter, 1) : Add(kPageCounter, 1));
        table.push_back(page == 1 ? Set(kPageBit, 1) : Multiply(kPageBit, 2));
        table.push_back(GoToIfDifferent(kPage, kPageCounter, next_page));
        table.push_back(GoToIfCommonBits(kPagesToShow, kPageBit, show_again));
        table.push_back(ShowPage(title_chain));
        // Clears the page's bit before showing it, so that the page comes back once for each
        // request.
        table.push_back(Subtract(kPagesToShow, kPageBit));
        table.push_back(ShowPage(page));
    }
    table.push_back(ShowPage(title_chain));
    return table;
}

Commands ChapterPreTable(size_t chapters)
{
    if (chapters == 0)
        return {};
    Commands table = {Set(kWhere, 0)};
    for (size_t chapter = 1; chapter <= chapters; chapter++) {
        size_t const next_chapter = table.size() + 3;
        table.push_back(GoToIfNot(kStartChapter, chapter, next_chapter));
        table.push_back(PlayChapter(chapter));
    }
    table.push_back(kNothing);
    return table;
}

Commands RootMenuTable()
{
    return {kShowTitleMenu};
}

Commands AudioMenuTable(size_t menu_pages)
{
    return ChoiceTable(kChooseAudio, menu_pages);
}

Commands SubpictureMenuTable(size_t menu_pages)
{
    return ChoiceTable(kChooseSubpicture, menu_pages);
}

Commands MenuPostTable()
{
    return {kResumeTitle};
}

Commands FirstPlayTable(uint8_t title)
{
    return {PlayTitle(title)};
}

}
