/*
 * Turns the user's lists of photos, clips and songs into one timeline per album. MakeAlbums drives
 * it in a fixed order: it tests the installation, sorts out files that are no media, opens the
 * rest, and builds timelines only when nothing was complained about. Failures are gathered in one
 * shared list of messages along the way, so that a single exception can name them all. The slides
 * of an album own their opened sources, while the songs are shared between the albums and cloned
 * for each use. Times are in milliseconds.
 */
#include "album.h"

#include "part.h"

#include "platform/base/files.h"
#include "platform/dvd/film.h"
#include "platform/media/images.h"
#include "platform/media/sound.h"
#include "platform/media/video_file.h"
#include "platform/mime/types.h"
#include "sonolayer/api/sonolayer.h"
#include "titleseal/api/titleseal.h"
#include "vidoshift/api/converter.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cmath>
#include <filesystem>
#include <functional>
#include <future>
#include <iostream>
#include <thread>
#include <unistd.h>

namespace slideshow {
namespace {

using namespace TimeLineEditing;

constexpr double kLongestTransitionMs = 1000;
constexpr double kMusicFadeMs = 2000;
// All of them are open while an album is rendered.
constexpr int kMostClipsOfMusic = 100;

// Without one of its servers no photo, clip or music could be read, which would look as if the files were damaged.
void CheckInstallation()
{
    // The parts are dropped at once, so only an exception from CreatePart can report that one is
    // missing.
    CreatePart<ImageFile3>();
    CreatePart<CVideoFile3>();
    CreatePart<AudioTransform>();
    CreatePart<CKIVUniversalConverterClass>();
    CreatePart<CSonolayerClass>();
    CreatePart<CVideoTitlesetFinalizer>();
}

using Sources = std::vector<std::unique_ptr<Source>>;

// A photo, or else a clip.
std::unique_ptr<Source> Open(const std::string& path, HRESULT& result)
{
    // Both attempts write to the same result, so after two failures the caller sees what the
    // attempt as a clip left there.
    if (auto photo = ImageSource::CreateFromFile(path, result))
        return photo;
    return VideoSource::CreateFromFile(path, result);
}

// As phones store their photos.
bool IsHeic(const std::string& path)
{
    // Bytes 4 to 7 must read "ftyp" and bytes 8 to 11 one of these brands. The size is compared
    // first, because substr throws when it starts beyond the end of a short file.
    constexpr std::string_view kBrands[] = {"heic", "heix", "heim", "heis", "hevc", "hevx", "mif1", "msf1"};
    std::string const start = base::ReadBeginning(path, 12).value_or("");
    return start.size() == 12 && start.substr(4, 4) == "ftyp" && std::ranges::count(kBrands, start.substr(8)) > 0;
}

// Why a file could not be opened as what it should be.
std::string Complaint(const std::string& path, const std::string& kind, HRESULT result)
{
    // The causes go from the most specific to the most general, and the first that fits is told.
    // The wording with the kind of file is left for a readable file that has content.
    if (result == kFileScrambled)
        return "'" + path + "' is a copy-protected DVD (scrambled); such discs cannot be used";
    if (result == kFileIsDiscImage)
        return "'" + path + "' is the image of a disc; mount or unpack it, and name the folder that it holds";
    if (auto const tables = dvd::UnreadableTables(path); !tables.empty())
        return "'" + path + "' is a DVD of which '" + tables[0] +
            "' is missing or damaged; films of its other title sets can be used by naming their IFO files";
    if (dvd::IsDisc(path))
        return "'" + path + "' is a DVD of which a part is missing or damaged";
    std::error_code error;
    auto const status = std::filesystem::status(path, error);
    if (status.type() == std::filesystem::file_type::not_found) {
        // For "/disc#3" mark is 5 and the size 7, so the message speaks of title 3 of "/disc".
        // Without a '#' rfind gives npos, which is never below size - 1, and a '#' at the very end
        // fails the test too.
        size_t const mark = path.rfind('#');
        if (mark < path.size() - 1 && dvd::IsDisc(path.substr(0, mark)))
            return "The DVD '" + path.substr(0, mark) + "' has no title " + path.substr(mark + 1);
        return "There is no file '" + path + "'";
    }
    if (is_directory(status))
        return "'" + path + "' is a folder; name the files in it";
    if (is_other(status))
        return "'" + path + "' is a pipe or a device, not a file";
    if (access(path.c_str(), R_OK) != 0)
        return "'" + path + "' cannot be read: " + std::generic_category().message(errno);
    if (std::filesystem::is_empty(path, error))
        return "'" + path + "' is empty";
    return "'" + path + "' cannot be read as " + kind;
}

// The result counts only when the file has no sound that can be opened either. With sound, the
// file is told apart as a clip with unreadable pictures or as plain music.
std::string ComplaintAboutSlide(const std::string& path, HRESULT result)
{
    if (IsHeic(path))
        return "'" + path + "' is a photo in HEIC format, which cannot be read; save it as JPEG and use that";
    std::string const beginning = base::ReadBeginning(path, mime::kBeginning).value_or("");
    if (auto const picture = mime::KindOfPicture(path, beginning); !picture.empty())
        return "'" + path + "' is " + picture + ", which cannot be read";
    HRESULT none = S_OK;
    if (!AudioSource::CreateFromFile(path, none))
        return Complaint(path, "a photo or clip", result);
    auto const file = CreatePart<CVideoFile3>();
    if (file->Open(path) == S_OK && file->LosesPictures())
        return "'" + path + "' is a clip whose pictures are in a format that cannot be read";
    return "'" + path + "' has sound only; to play it with the photos, name it after --music";
}

// Whether it is neither photo, clip nor music: phones, cameras and desktops put much beside those. What cannot be read
// may be any of them.
bool IsSomethingElse(const std::string& path)
{
    // Comes before the test for folders, since a DVD may be named by its folder and would be left
    // out there.
    if (dvd::IsDisc(path))
        return false;
    std::error_code error;
    auto const status = std::filesystem::status(path, error);
    if (is_directory(status) || is_socket(status))
        return true;
    auto const beginning = base::ReadBeginning(path, mime::kBeginning);
    // An unreadable file stays in the list, so that opening it later fails and gives a complaint
    // instead of dropping it silently.
    if (!beginning)
        return false;
    // The answer may be absent; only then is the file opened on trial, which costs more.
    if (auto const is_media = mime::IsMedia(path, *beginning))
        return !*is_media;
    // A disc image counts as a slide here although it cannot be used: it then gets the complaint
    // that tells how to unpack it.
    HRESULT const result = CreatePart<CVideoFile3>()->Open(path);
    HRESULT none = S_OK;
    return result != S_OK && result != kFileIsDiscImage && !ImageSource::CreateFromFile(path, none);
}

// Names them, but complains when nothing would remain of the album.
void LeaveOutOthers(std::vector<std::string>& files, std::vector<std::string>& complaints)
{
    // Slides move to the front and keep their order, which is the order of the show; the range
    // returned holds the others. If it begins where the files begin, no slide is left.
    auto const others = std::ranges::stable_partition(files, std::not_fn(IsSomethingElse));
    bool const has_slides = others.begin() != files.begin();
    for (auto& file : others) {
        std::error_code none;
        if (!has_slides)
            complaints.push_back(ComplaintAboutSlide(file, E_FAIL));
        else if (std::filesystem::is_directory(file, none))
            std::cout << "'" << file << "' is left out: it is a folder; name the files in it to show them" << std::endl;
        else
            std::cout << "'" << file << "' is left out: it is neither photo nor clip" << std::endl;
    }
    files.erase(others.begin(), others.end());
}

// In the order of the files. Reading a photo takes a moment, so several are looked at side by side.
Sources OpenAll(const std::vector<std::string>& files, std::vector<std::string>& complaints)
{
    // Both vectors have their full size before the workers start. Each index is handed out once by
    // the atomic counter, so no two workers write to the same element and no lock is needed.
    Sources sources(files.size());
    std::vector<HRESULT> results(files.size());
    std::atomic<size_t> next = 0;
    auto const open_some = [&] {
        for (size_t i; (i = next++) < files.size();)
            sources[i] = Open(files[i], results[i]);
    };
    std::vector<std::future<void>> workers(std::min<size_t>(files.size(), std::thread::hardware_concurrency()));
    for (auto& worker : workers)
        worker = std::async(open_some);
    // get() also runs a task that async has put off, and passes on an exception from a worker. The
    // results may be read only after this loop.
    for (auto& worker : workers)
        worker.get();
    for (size_t i = 0; i < files.size(); i++) {
        if (!sources[i])
            complaints.push_back(ComplaintAboutSlide(files[i], results[i]));
    }
    return sources;
}

void AddSlides(SourceLine& line, Sources sources, const Options& options)
{
    for (auto& source : sources) {
        auto* const clip = dynamic_cast<TimedSource*>(source.get());
        // A clip lasts as long as its own range, while a photo has no length and takes the one
        // from the options.
        double const duration = clip ? clip->GetEnd() - clip->GetBegin() : options.seconds * 1000;
        auto slide = std::make_unique<SourceLineObject>(std::move(source));
        slide->SetEnd(duration);
        slide->GetVideoCompose()->SetId(options.transition);
        BaseLine::ObjectPtr object = std::move(slide);
        line.AppendObject(std::move(object));
    }
    if (options.transition <= 0)
        return;
    // Neighbours must overlap for a transition to have both pictures. Slides of 6000 and 2400 ms
    // overlap by min(1000, 800) = 800 ms. As an overlap takes at most a third of either slide, the
    // two at its ends cannot meet.
    for (auto* slide = line.GetFirstObject(); auto* next = line.GetNextObject(slide); slide = next) {
        double const shorter = std::min(slide->GetDuration(), next->GetDuration());
        next->MoveBy(-std::min(kLongestTransitionMs, shorter / 3));
    }
}

using Songs = std::vector<std::unique_ptr<AudioSource>>;

// Lets a song become silent towards the end of its album, which comes so long after the song's beginning.
void FadeOut(MixLineObject& song, double end)
{
    // With end = 5000 the points are 0.5 at 3000 and 0 at 5000. A song that starts 1000 ms before
    // the album's end begins at 0.25, the level on the same slope, so the fade runs on across a
    // change of songs. A clip that is over before the fade begins is left alone.
    double const fade = std::max(0.0, end - kMusicFadeMs);
    if (song.GetDuration() <= fade)
        return;
    Envelope& loudness = *song.GetAudioEnvelope();
    loudness.AddPoint(fade, 0.5 * std::min(end / kMusicFadeMs, 1.0));
    loudness.AddPoint(end, 0);
    loudness.SetEnabled(true);
}

// The songs one after another, and all again while the album lasts.
void AddMusic(MixLine& line, const Songs& songs, double duration)
{
    double begin = 0;
    // Needs at least one song, because of the remainder. A single song gets one clip for the whole
    // album. Among several, short ones are repeated within their clip to keep the number of clips
    // down: in an album of 600000 ms a song of 4000 ms is played ceil(6000 / 4000) = 2 times, so
    // that each clip but the last fills a hundredth of the album or more.
    for (size_t i = 0; begin < duration; i++) {
        const AudioSource& song = *songs[i % songs.size()];
        // At least 1 ms, or a song without length would never move begin forward and the division
        // below would be by zero.
        double const once = std::max(song.GetEnd() - song.GetBegin(), 1.0);
        // A clip that is longer than its song repeats it.
        double const times = songs.size() == 1 ? HUGE_VAL : std::ceil(duration / kMostClipsOfMusic / once);
        auto clip = std::make_unique<MixLineObject>(song.Clone());
        // Cuts the last clip at the album's end. FadeOut reads the clip's duration, so the end
        // must be set before it is called.
        clip->SetEnd(std::min(once * times, duration - begin));
        FadeOut(*clip, duration - begin);
        BaseLine::ObjectPtr object = std::move(clip);
        line.AppendObject(std::move(object));
        begin = line.GetLastObject()->GetEnd();
    }
}

std::unique_ptr<TimeLine> MakeAlbum(Sources sources, const Songs& music, const Options& options)
{
    auto album = std::make_unique<TimeLine>();
    album->SetVideoFormat(media::DvdVideoFormat(
        options.ntsc ? media::TvSystem::Ntsc : media::TvSystem::Pal, options.wide ? 16 : 4, options.wide ? 9 : 3));
    album->SetAudioFormat(media::DvdAudioFormat());
    // The slides go in before the music, whose length is taken from the album's duration with all
    // overlaps already made.
    AddSlides(*album->GetSourceLine(), std::move(sources), options);
    if (!music.empty())
        AddMusic(*album->GetMixGroup()->AddLine(), music, album->GetDuration());
    return album;
}

}

std::vector<std::unique_ptr<TimeLine>> MakeAlbums(Options& options)
{
    CheckInstallation();
    std::vector<std::string> complaints;
    for (auto& files : options.albums)
        LeaveOutOthers(files, complaints);
    CreatePart<CUnreadableMedia>()->Take(); // nobody misses what is left out
    std::vector<Sources> opened;
    for (auto& files : options.albums)
        opened.push_back(OpenAll(files, complaints));
    // A song that fails leaves a null in the list, which is never used: its complaint makes the
    // function throw before any album is built.
    Songs music;
    for (auto& song : options.music) {
        HRESULT result = S_OK;
        music.push_back(AudioSource::CreateFromFile(song, result));
        if (!music.back())
            complaints.push_back(Complaint(song, "music", result));
    }
    if (!complaints.empty())
        throw Failure(complaints);

    std::vector<std::unique_ptr<TimeLine>> albums;
    for (auto& sources : opened)
        albums.push_back(MakeAlbum(std::move(sources), music, options));
    return albums;
}

}
