#pragma once
// The information files in a VIDEO_TS folder, and the tables in them that follow from others.

#include "ifo.h"

#include "platform/base/files.h"

namespace dvd {

inline constexpr char kManagerFileName[] = "VIDEO_TS.IFO";

// None when there is no such folder. Throws std::filesystem::filesystem_error when it cannot be listed, as does
// whatever looks for a disc's files: a disc that cannot be seen is not an empty one.
std::vector<std::string> FileNames(const base::Path& folder);
// The file of that name, in whichever case its letters are; the name as given when there is none.
base::Path FileIn(const base::Path& folder, std::string_view name);
// "VTS_01_0.IFO" for title set 1 and part 0.
std::string TitleSetFileName(int title_set, int part, std::string_view extension);
// The information file of a title set, or with 0 the main one.
std::string TableName(int title_set);
// The number of the title set that a file is part of, 0 for the main files. Nothing for files that others have put
// beside those of a disc.
std::optional<size_t> TitleSetOf(std::string_view name);

// Every information file has a copy: "VTS_01_0.BUP" for "VTS_01_0.IFO".
std::string CopyName(std::string_view name);

// The folder's main file or that of a title set; its copy when it is damaged, as players do.
std::optional<Manager> LoadManager(const base::Path& folder);
std::optional<TitleSet> LoadTitleSet(const base::Path& folder, int title_set);

// Why the disc would not play to its end: information files that are missing or damaged, and VOB files that are shorter
// than those say. Each complaint begins with the name of an information file; a whole disc gives none.
std::vector<std::string> FindGaps(const base::Path& folder);
// In the same words: information files whose VOB files, or they themselves, are longer than they say. Players take such
// a folder, but its files don't fit into their places on a disc.
std::vector<std::string> FindOverlongFiles(const base::Path& folder);
// Where the information files expect those of the disc's files that are there, in sectors from the main one.
std::map<std::string, uint64_t> PlacesOnDisc(const base::Path& folder);

// Brings the disc's list of titles up to date: those that the title sets do not have go, new ones come last. The others
// keep their order, for menus name titles by their numbers.
void ListTitles(Manager& manager, std::span<const TitleSet> title_sets);

// The map by which a player finds a time in a chain, as exactly as the cells' lengths tell it.
TimeMap MakeTimeMap(const Pgc& pgc, const VobMap& vobs);

// Writes the main file, or it and those of all title sets. False when a title set's table is damaged; what cannot be
// written is thrown, as base::ReplaceFiles does.
bool SaveManager(const base::Path& folder, const Manager& manager, size_t title_sets);
bool SaveDisc(const base::Path& folder, const Manager& manager, std::span<const TitleSet> title_sets);

}
