#include "album.h"
#include "disc.h"
#include "failure.h"
#include "rendering.h"

#include "pictoreel/timeline/sources/library.h"

#include <iostream>

namespace {

using namespace slideshow;

int Run(const std::vector<std::string>& arguments)
{
    Options const options = ReadOptions(arguments);
    if (options.albums.empty()) {
        std::cout << kUsage;
        return 0;
    }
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
    disc.PutInPlace();
    std::cout << "The slideshow is in " << options.folder << std::endl;
    return 0;
}

}

int main(int count, char** arguments)
{
    try {
        return Run({arguments + 1, arguments + count});
    } catch (const UsageError& error) {
        std::cerr << error.what() << "\n\n" << kUsage;
        return 2;
    } catch (const std::exception& error) {
        std::cerr << error.what() << std::endl;
        return 1;
    }
}
