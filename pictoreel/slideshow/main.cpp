/*
 * Turns the command line into a finished slideshow folder and an exit code. Run makes the albums
 * from the options, has the disc check the files that were named, fits the albums to the space and
 * renders them. Only after that does it finish the disc and put it in place, so an early failure
 * or Ctrl+C ends the run before that step. Failures travel up as exceptions, which main prints and
 * turns into 1 or 2.
 */
#include "album.h"
#include "disc.h"
#include "disc_space.h"
#include "failure.h"
#include "rendering.h"
#include "report.h"
#include "transitions.h"

#include "pictoreel/timeline/sources/library.h"
#include "platform/base/reason.h"

#include <iostream>

namespace {

using namespace slideshow;

int TellInterruption()
{
    std::cerr << "Interrupted; the slideshow was not made." << std::endl;
    // 128 plus 2, the number of SIGINT, as shells report it.
    return 130;
}

int Run(const std::vector<std::string>& arguments)
{
    Options options = ReadOptions(arguments);
    if (options.list_transitions) {
        ListTransitions();
        return 0;
    }
    if (options.albums.empty()) {
        std::cout << kUsage;
        return 0;
    }
    // Stands before the albums, so that it is destroyed after them.
    TimeLineEditing::Init const timeline_library;
    auto const albums = MakeAlbums(options);
    Disc disc(options.folder);
    for (auto& files : options.albums)
        std::ranges::for_each(files, [&](auto& file) { disc.CheckSource(file); });
    std::ranges::for_each(options.music, [&](auto& song) { disc.CheckSource(song); });
    auto const formats = FitToDisc(albums);
    Report const report;
    try {
        if (!Render(albums, formats, disc))
            return TellInterruption();
    } catch (const slideshow::Failure&) {
        MakeAlbums(options); // names the files that have vanished, if that is why
        // Reached only if the albums could be made again; passes on the first failure.
        throw;
    }
    if (albums.size() > 1)
        disc.PlayOn();
    auto const loss = report.Tell(albums, options.music);
    if (loss == media::Loss::Unread && disc.HasOldSlideshow())
        throw slideshow::Failure("The old slideshow in '" + options.folder +
            "' stays as it was; make the new one again when all its photos, clips and music can be read");
    disc.Finish();
    // A signal during Finish only sets a flag, so it has to be looked at before the new folder
    // takes its place.
    if (IsInterrupted())
        return TellInterruption();
    disc.PutInPlace();
    std::cout << "The slideshow is in " << options.folder << std::endl;
    NameOtherFilms(albums);
    return loss ? 1 : 0;
}

}

int main(int count, char** arguments)
{
    try {
        return Run({arguments + 1, arguments + count});
    } catch (const UsageError& error) {
        // This handler must precede the next, since a UsageError is a std::exception, too.
        std::cerr << error.what() << "\n\n" << (count == 1 ? kUsage : "'slideshow --help' names all options.\n");
        return 2;
    } catch (const std::exception& error) {
        std::cerr << base::ReasonOf(error) << std::endl;
        return 1;
    }
}
