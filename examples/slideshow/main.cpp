/*
 * Runs the program from command line to finished disc: it reads the options, makes a timeline for
 * each album, renders them into the disc's work folder and then puts the disc in place. Errors
 * come up as exceptions and end in main, which turns them into exit codes.
 */
#include "album.h"
#include "disc.h"
#include "failure.h"
#include "rendering.h"

#include "pictoreel/timeline/sources/library.h"

#include <iostream>

namespace {

using namespace slideshow;

// False, with a word to the user, when slides are black because their photos could not be read.
bool AllPhotosAreShown()
{
    TimeLineEditing::CacheLock const cache(TimeLineEditing::GetImageFilesCache());
    // Without the cache, or without this interface on it, nothing is reported and the answer is
    // true.
    auto const reader = cache ? com::Query<IUnreadablePictures>(cache.operator->()) : nullptr;
    auto const missing = reader ? reader->TakeUnreadable() : std::set<std::string>();
    for (auto& path : missing)
        std::cerr << "'" << path << "' is damaged; its slide is black." << std::endl;
    return missing.empty();
}

int Run(const std::vector<std::string>& arguments)
{
    Options const options = ReadOptions(arguments);
    if (options.albums.empty()) {
        std::cout << kUsage;
        return 0;
    }
    // Declared before the timelines so that it is destroyed after them.
    TimeLineEditing::Init const timeline_library;
    std::vector<std::unique_ptr<TimeLineEditing::TimeLine>> albums;
    for (auto& files : options.albums)
        albums.push_back(MakeAlbum(files, options));

    Disc disc(options.folder);
    for (auto& files : options.albums)
        std::ranges::for_each(files, [&](auto& file) { disc.CheckSource(file); });
    if (!Render(albums, disc.WorkFolder())) {
        std::cerr << "Interrupted; the slideshow was not made." << std::endl;
        return 130;
    }
    // A failure here is just a warning; the disc is still put in place.
    if (albums.size() > 1 && !disc.PlayOn())
        std::cerr << "The disc will not play on from album to album by itself." << std::endl;
    disc.PutInPlace();
    std::cout << "The slideshow is in " << options.folder << std::endl;
    return AllPhotosAreShown() ? 0 : 1;
}

}

int main(int count, char** arguments)
{
    try {
        return Run({arguments + 1, arguments + count});
    } catch (const UsageError& error) {
        // UsageError is a std::exception too, so its handler has to come first for the usage to be
        // printed.
        std::cerr << error.what() << "\n\n" << kUsage;
        return 2;
    } catch (const std::exception& error) {
        std::cerr << error.what() << std::endl;
        return 1;
    }
}
