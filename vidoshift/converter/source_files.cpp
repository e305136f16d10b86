/*
 * Gathers the paths that a composition reads and tells whether planned outputs would fall on one
 * of them. The list comes from one walk over the main composition, its overlays, their sounds, the
 * additional audio tracks and the subtitles; just the main composition sets the duration. The
 * check then holds each source that exists, along with the files of its disc, against the outputs.
 * A disc folder is compared by where the source lies, a plain output by file identity and, if it
 * may be split, by numbered names.
 */
#include "source_files.h"

#include "platform/base/text.h"
#include "platform/dvd/film.h"
#include "platform/dvd/folder.h"

#include <algorithm>
#include <filesystem>

namespace vidoshift::UniversalConverter {
namespace {

namespace fs = std::filesystem;

constexpr double kDayMs = 86'400'000;

// Adds the files of one composition and returns how long it lasts about.
double AddComposition(const Composition& composition, SourceFiles& files)
{
    double duration = 0;
    for (int i = 0; i < composition.settings.GetCount(); i++) {
        const IVideoSourceSetting* const item = composition.settings.GetItem(i);
        // A clip with an empty path fails this test and falls through to the picture test, so it
        // adds neither a file nor time as a clip.
        if (auto const clip = dynamic_cast<const CVideoFileSourceSetting*>(item); clip && !clip->path.empty()) {
            files.media.push_back(clip->path);
            duration += clip->duration == kToTheEnd ? kDayMs : clip->duration;
        } else if (auto const picture = dynamic_cast<const CImageFileSourceSetting*>(item)) {
            files.others.push_back(picture->path);
            duration += picture->duration;
        }
    }
    return duration;
}

bool Contains(const fs::path& folder, const fs::path& file)
{
    std::error_code none;
    fs::path outer = fs::weakly_canonical(folder, none);
    // A path that ends in a separator has an empty last element, which no element of the file
    // would match. The parent path drops it: "/out/" becomes "/out".
    if (outer.filename().empty())
        outer = outer.parent_path();
    fs::path const inner = fs::weakly_canonical(file, none);
    // Compares whole path elements, not characters: "/out/a" contains "/out/a/b.vob" but not
    // "/out/ab.vob".
    return std::ranges::mismatch(outer, inner).in1 == outer.end();
}

// A disc is written into two folders of its own. One that is made without them lies among other files; there, its files
// are known by their names.
bool WritesDiscOver(const fs::path& output, const fs::path& source)
{
    // "/films/disc/" has no file name, so its parent path "/films/disc" is the folder.
    fs::path const folder = output.has_filename() ? output : output.parent_path();
    if (base::EqualIgnoringCase(folder.filename().native(), "VIDEO_TS"))
        return Contains(folder, source);
    bool const belongs_to_disc = dvd::TitleSetOf(source.filename().native()).has_value();
    return Contains(folder / "VIDEO_TS", source) || Contains(folder / "AUDIO_TS", source) ||
        (belongs_to_disc && Contains(folder, source));
}

// "film_0.mpg" and so on come after "film.mpg".
bool IsNumbered(const fs::path& file, const fs::path& first)
{
    std::error_code none;
    std::string const name = file.stem(), start = first.stem().string() + "_";
    // For "film.mpg", "film_12.mpg" matches and "film_a.mpg" does not. With the error code, a
    // folder that does not exist gives false instead of an exception.
    return name.starts_with(start) && name.find_first_not_of("0123456789", start.size()) == std::string::npos &&
        file.extension() == first.extension() && fs::equivalent(file.parent_path(), first.parent_path(), none);
}

}

SourceFiles ListSourceFiles(const MultiComposition& composition)
{
    SourceFiles files;
    if (composition.main)
        files.duration = AddComposition(*composition.main, files);
    for (const VideoOverlaySetting& overlay : composition.video_overlays)
        AddComposition(overlay.composition, files);
    files.media.insert(files.media.end(), composition.overlay_sounds.begin(), composition.overlay_sounds.end());
    for (const Composition& track : composition.additional_audio_tracks)
        AddComposition(track, files);
    for (const SubpictureSetting& subtitles : composition.sub_pictures)
        files.others.push_back(subtitles.path);
    return files;
}

bool WouldOverwriteSource(const SourceFiles& sources, const OutputFiles& outputs)
{
    auto const endangers = [&](const std::string& output, const fs::path& source) {
        std::error_code missing;
        // A source that does not exist cannot be lost, and an empty output path, as for a job
        // without a thumbnail, writes nothing.
        if (output.empty() || !fs::exists(source, missing))
            return false;
        if (outputs.are_folders)
            return WritesDiscOver(output, source);
        // An output that does not exist yet is equivalent to nothing. Absolute paths give
        // IsNumbered() parent folders to compare, which a bare "film.mpg" lacks.
        return fs::equivalent(output, source, missing) ||
            (outputs.may_be_cut && IsNumbered(fs::absolute(source), fs::absolute(output)));
    };
    for (auto* files : {&sources.media, &sources.others}) {
        for (auto& source : *files) {
            std::vector<base::Path> read = dvd::FilesOfDisc(source);
            read.push_back(source);
            for (auto& file : read) {
                if (std::ranges::any_of(outputs.paths, [&](auto& output) { return endangers(output, file); }))
                    return true;
            }
        }
    }
    return false;
}

}
