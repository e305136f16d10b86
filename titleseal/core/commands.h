#pragma once
// The commands that lead a player through the disc, as tables for its program chains.
//
// A title can be started from a page of the title menu, which leaves notes in the player's registers: 1 holds the
// chapter to start with (0 for the beginning), 10 and 11 the sound and subpicture streams to choose, 12 the page, and
// 14 a bit for each page that wants to be shown again after the title.

#include "platform/dvd/ifo.h"

namespace titleseal {

using Commands = std::vector<dvd::Command>;

// A player runs at most so many commands of one chain.
inline constexpr size_t kMostCommands = 128;

// For the chain that every title ends in: plays the next of the disc's titles, and the title menu after the last.
Commands TitleChainTable(size_t titles);
// After a title: back to the page that asked for it, else on to the title chain, which comes after the menu's pages.
Commands TitlePostTable(size_t menu_pages);
// Before a title: jumps to the chapter to start with, if it is one of the first so many.
Commands ChapterPreTable(size_t chapters);

// For the menus of a title set, which only lead back to the title menu.
Commands RootMenuTable();
Commands AudioMenuTable(size_t menu_pages);
Commands SubpictureMenuTable(size_t menu_pages);
// After these: a title that no page has started just goes on.
Commands MenuPostTable();

Commands FirstPlayTable(uint8_t title);

}
