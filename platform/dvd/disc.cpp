/*
 * Turns a path into the films that can be played from it. FindDisc finds the folder with the
 * tables, the title sets to look into and, when the path ends in a number, the title. FilmsOf
 * loads those title sets and gives one film per title, and the place in that list, counted from 1,
 * is the number used in paths. A Disc without title sets stands for no disc, and an absent list of
 * films for a table that cannot be read.
 */
#include "disc.h"

#include "folder.h"

#include "platform/base/numbers.h"
#include "platform/base/text.h"

#include <algorithm>
#include <set>

namespace dvd {
namespace {

namespace fs = std::filesystem;

struct Disc {
    base::Path folder;
    // Never holds 0, which stands for the main table.
    std::vector<int> title_sets;
    size_t title = 0; // counting from 1; 0 for the longest
};

// The title set of which the file is the table or its copy, 0 for the main one.
std::optional<int> TitleSetOfTable(const std::string& file)
{
    auto const title_set = TitleSetOf(file);
    if (!title_set)
        return std::nullopt;
    std::string const table = TableName(static_cast<int>(*title_set));
    bool const is_table = base::EqualIgnoringCase(file, table) || base::EqualIgnoringCase(file, CopyName(table));
    return is_table ? std::optional(static_cast<int>(*title_set)) : std::nullopt;
}

// Those that have files or are named by the main one, in order; none when there is no table at all.
std::vector<int> TitleSetsIn(const base::Path& folder)
{
    auto const files = FileNames(folder);
    if (std::ranges::none_of(files, [](auto& file) { return TitleSetOfTable(file).has_value(); }))
        return {};
    // The set sorts the numbers and drops repeated ones. Files of no title set go in as 0, which
    // is taken out at the end together with that of the main table.
    std::set<int> numbers;
    for (auto& file : files)
        numbers.insert(static_cast<int>(TitleSetOf(file).value_or(0)));
    // A title set that only the main table names is kept as well: FilmsOf then fails on it instead
    // of passing over what may be the longest film.
    if (auto const manager = LoadManager(folder)) {
        for (const Title& title : manager->titles)
            numbers.insert(title.title_set);
    }
    numbers.erase(0);
    return {numbers.begin(), numbers.end()};
}

// No title sets when there is no disc.
Disc FindTables(const base::Path& path)
{
    std::error_code none;
    if (fs::is_directory(path, none)) {
        base::Path const videos = FileIn(path, "VIDEO_TS");
        auto title_sets = TitleSetsIn(videos);
        return title_sets.empty() ? Disc{path, TitleSetsIn(path), 0} : Disc{videos, std::move(title_sets), 0};
    }
    auto const title_set = TitleSetOfTable(path.filename().native());
    if (!title_set || !fs::is_regular_file(path, none))
        return {};
    // A bare file name has an empty parent, which does not name the current folder.
    base::Path const folder = path.has_parent_path() ? path.parent_path() : ".";
    // The main table stands for all title sets beside it, another for its own: VTS_03_0.IFO gives
    // just 3.
    return {folder, *title_set == 0 ? TitleSetsIn(folder) : std::vector{*title_set}, 0};
}

// In the order of the titles. Nothing when a table cannot be read: it may be the one with the longest film.
std::optional<std::vector<TitleFilm>> FilmsOf(const Disc& disc)
{
    std::vector<TitleFilm> films;
    for (int const title_set : disc.title_sets) {
        auto read = LoadTitleSet(disc.folder, title_set);
        if (!read)
            return std::nullopt;
        // Shared by the films of one title set, so that Holds can tell by the pointer whether two
        // belong together.
        auto const set = std::make_shared<TitleSet const>(std::move(*read));
        for (auto& chapters : set->titles)
            films.push_back({disc.folder, title_set, set, PlayTitle(*set, chapters)});
    }
    return films;
}

int64_t LengthOf(const TitleFilm& film)
{
    return film.playback.length;
}

// One title may lead to the next. Of two that lead to each other the first holds the other.
bool Holds(const TitleFilm& film, const TitleFilm& other)
{
    auto const plays = [&](size_t chain) { return std::ranges::count(film.playback.chains, chain) > 0; };
    // Equal lengths are settled by address, so both films must lie in the same vector. This also
    // keeps a film from holding itself.
    return film.set == other.set && std::ranges::all_of(other.playback.chains, plays) &&
        (LengthOf(film) > LengthOf(other) || (LengthOf(film) == LengthOf(other) && &film < &other));
}

// Chains may share their cells, so that one which no title plays need not be lost.
bool ShowAllOf(const std::vector<TitleFilm>& films, int title_set, const Playback& chain)
{
    auto const place_of = [](auto& scene) { return std::pair(scene.cell.first_sector, scene.cell.last_sector); };
    std::set<std::pair<uint32_t, uint32_t>> shown;
    for (const TitleFilm& film : films) {
        if (film.title_set != title_set)
            continue;
        for (auto& scene : film.playback.scenes)
            shown.insert(place_of(scene));
    }
    return std::ranges::all_of(chain.scenes, [&](auto& scene) { return shown.contains(place_of(scene)); });
}

constexpr char kBeforeTitle = '#';

Disc FindDisc(const base::Path& path)
{
    Disc disc = FindTables(path);
    size_t const mark = path.native().rfind(kBeforeTitle);
    std::error_code none;
    // A file or folder that really has the mark in its name comes first; the number is looked for
    // when nothing exists there.
    if (!disc.title_sets.empty() || mark == std::string::npos || fs::exists(path, none))
        return disc;
    int32_t const title = base::ParseInt(path.native().substr(mark + 1)).value_or(0);
    disc = FindTables(path.native().substr(0, mark));
    auto const films = FilmsOf(disc);
    // An unreadable table leaves the number unchecked but keeps the disc, so that UnreadableTables
    // can still name the table. With three films, "holiday#4" is no disc.
    if (title < 1 || (films && title > std::ssize(*films)))
        return {};
    disc.title = title;
    return disc;
}

}

bool IsDisc(const base::Path& path)
{
    return !FindDisc(path).title_sets.empty();
}

std::vector<base::Path> FilesOfDisc(const base::Path& path)
{
    Disc const disc = FindDisc(path);
    std::vector<base::Path> files;
    if (disc.title_sets.empty())
        return files;
    for (auto& name : FileNames(disc.folder)) {
        auto const title_set = TitleSetOf(name);
        // The files of the main table have the number 0 and so stay out.
        if (title_set && std::ranges::count(disc.title_sets, static_cast<int>(*title_set)))
            files.push_back(disc.folder / name);
    }
    return files;
}

std::vector<std::string> UnreadableTables(const base::Path& path)
{
    Disc const disc = FindDisc(path);
    std::vector<std::string> names;
    for (int const title_set : disc.title_sets) {
        if (!LoadTitleSet(disc.folder, title_set))
            names.push_back(TableName(title_set));
    }
    return names;
}

std::optional<TitleFilm> FindFilm(const base::Path& path)
{
    Disc const disc = FindDisc(path);
    auto films = FilmsOf(disc);
    if (!films || films->empty())
        return std::nullopt;
    // FindDisc has checked the number against the same list. Of several longest films the first is
    // taken.
    TitleFilm& film = disc.title ? films->at(disc.title - 1) : *std::ranges::max_element(*films, {}, LengthOf);
    return film.playback.scenes.empty() ? std::nullopt : std::optional(std::move(film));
}

std::vector<FilmName> OtherFilms(const base::Path& path)
{
    Disc const disc = FindDisc(path);
    auto const films = disc.title ? std::nullopt : FilmsOf(disc);
    std::vector<FilmName> others;
    if (!films || films->empty())
        return others;
    auto const longest = std::ranges::max_element(*films, {}, LengthOf);
    for (auto film = films->begin(); film != films->end(); ++film) {
        if (film == longest || film->playback.scenes.empty())
            continue;
        // The number in the path counts all films, also those passed over: if 1 is the longest and
        // holds 2, the third is still "#3", as FindFilm looks it up in the full list.
        if (std::ranges::none_of(*films, [&](const TitleFilm& other) { return Holds(other, *film); }))
            others.push_back(
                {path.native() + kBeforeTitle + std::to_string(film - films->begin() + 1), LengthOf(*film)});
    }
    return others;
}

std::optional<int64_t> LengthOfLostChain(const base::Path& path)
{
    Disc const disc = FindDisc(path);
    auto const films = disc.title ? std::nullopt : FilmsOf(disc);
    if (!films)
        return std::nullopt;
    Playback longest;
    int title_set = 0;
    std::set<int> searched;
    for (const TitleFilm& film : *films) {
        // Films of one title set share its chains, so one search is enough for them.
        if (!searched.insert(film.title_set).second)
            continue;
        for (size_t number = 1; number <= film.set->pgcs.size(); number++) {
            if (Playback chain = PlayChain(*film.set, number); chain.length > longest.length) {
                longest = std::move(chain);
                title_set = film.title_set;
            }
        }
    }
    return ShowAllOf(*films, title_set, longest) ? std::nullopt : std::optional(longest.length);
}

}
