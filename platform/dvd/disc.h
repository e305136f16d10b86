#pragma once
// Discs and their films, as paths name them: a folder with a DVD-Video in it, its main table, or the table of a title
// set. The number of a title may follow, as in "holiday#2".

#include "playback.h"

#include "platform/base/files.h"

#include <memory>

namespace dvd {

bool IsDisc(const base::Path& path);
// All files that a film there may be read from; none when there is no disc.
std::vector<base::Path> FilesOfDisc(const base::Path& path);
// The names of the tables that can be read neither themselves nor from their copies.
std::vector<std::string> UnreadableTables(const base::Path& path);

// What a title plays.
struct TitleFilm {
    base::Path folder;
    int title_set;
    std::shared_ptr<const TitleSet> set;
    Playback playback;
};
// That of the title which the path names, or the longest. Nothing when there is none, or when a table cannot be read.
std::optional<TitleFilm> FindFilm(const base::Path& path);

struct FilmName {
    base::Path path;
    int64_t length; // in ticks
};
// Where a path stands for the longest of several films, the others.
std::vector<FilmName> OtherFilms(const base::Path& path);
// In ticks, when no title's film holds the longest chain: a menu may lead to it, or a link that is not known here.
// Nothing, too, where the path names a title.
std::optional<int64_t> LengthOfLostChain(const base::Path& path);

}
