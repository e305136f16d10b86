/*
 * Builds the timeline of a slideshow from photos, clips and optional music. MakeAlbum checks the
 * installation, sets the DVD formats, opens the files on several threads, lines up the slides and
 * lays the music under them. Times on the timeline are in milliseconds. Any failure leaves as an
 * exception, and the unfinished album is freed on the way.
 */
#include "album.h"

#include "failure.h"

#include "platform/com/server.h"
#include "platform/media/images.h"
#include "platform/media/sound.h"
#include "platform/media/video_file.h"
#include "sonolayer/api/sonolayer.h"
#include "vidoshift/api/converter.h"

#include <algorithm>
#include <atomic>
#include <future>
#include <thread>

namespace slideshow {
namespace {

using namespace TimeLineEditing;

constexpr double kLongestTransitionMs = 1000;
constexpr double kMusicFadeMs = 2000;

// Without one of its servers no photo, clip or music could be read, which would look as if the files were damaged.
void CheckInstallation()
{
    bool const complete = com::Create<ImageFile3>() && com::Create<CVideoFile3>() && com::Create<AudioTransform>() &&
        com::Create<CKIVUniversalConverterClass>() && com::Create<CSonolayerClass>();
    if (!complete)
        throw Failure("A part of this program is missing; please install it again");
}

// A photo, or else a clip.
std::unique_ptr<Source> Open(const std::string& path)
{
    // A failure here only means that the file is no photo; just the second attempt decides whether
    // it can be used.
    HRESULT result = S_OK;
    if (auto photo = ImageSource::CreateFromFile(path, result))
        return photo;
    auto clip = VideoSource::CreateFromFile(path, result);
    if (!clip)
        throw Failure("'" + path + "' is no photo or clip that can be read");
    return clip;
}

// In the order of the files. Reading a photo takes a moment, so several are looked at side by side.
std::vector<std::unique_ptr<Source>> OpenAll(const std::vector<std::string>& files)
{
    // All places exist before the threads start, so each thread writes to its own elements without
    // a lock, and the order of the files is kept whichever is read first.
    std::vector<std::unique_ptr<Source>> sources(files.size());
    std::atomic<size_t> next = 0;
    auto const open_some = [&] {
        // The atomic counter gives each index to one thread only. With two files, one thread may
        // take 0 and the other 1; the next numbers, 2 and 3, end both loops.
        for (size_t i; (i = next++) < files.size();)
            sources[i] = Open(files[i]);
    };
    std::vector<std::future<void>> workers(std::min<size_t>(files.size(), std::thread::hardware_concurrency()));
    for (auto& worker : workers)
        worker = std::async(std::launch::async, open_some);
    for (auto& worker : workers)
        worker.get();
    return sources;
}

void AddSlides(SourceLine& line, std::vector<std::unique_ptr<Source>> sources, const Options& options)
{
    for (auto& source : sources) {
        auto* const clip = dynamic_cast<TimedSource*>(source.get());
        // A clip lasts as long as its own range; a photo gets the chosen seconds, so 5 become
        // 5000.
        double const duration = clip ? clip->GetEnd() - clip->GetBegin() : options.seconds * 1000;
        auto slide = std::make_unique<SourceLineObject>(std::move(source));
        slide->SetEnd(duration);
        slide->GetVideoCompose()->SetId(options.transition);
        BaseLine::ObjectPtr object = std::move(slide);
        line.AppendObject(std::move(object));
    }
    if (options.transition <= 0)
        return;
    for (auto* slide = line.GetFirstObject(); auto* next = line.GetNextObject(slide); slide = next) {
        // Slides overlap by a third of the shorter one, but by a second at most: 2400 and 6000
        // give 800, two of 5000 give 1000. As a slide gives up no more than a third at either end,
        // at least a third of it is left to stand alone.
        double const shorter = std::min(slide->GetDuration(), next->GetDuration());
        next->MoveBy(-std::min(kLongestTransitionMs, shorter / 3));
    }
}

void AddMusic(MixLine& line, const std::string& path, double duration)
{
    HRESULT result = S_OK;
    auto music = AudioSource::CreateFromFile(path, result);
    if (!music)
        throw Failure("'" + path + "' is no music that can be read");
    auto clip = std::make_unique<MixLineObject>(std::move(music));
    // The music ends with the pictures, however long the file is.
    clip->SetEnd(duration);
    Envelope& loudness = *clip->GetAudioEnvelope();
    // The fade takes the last two seconds: for 60000 it runs from 58000 to the end. An album of
    // 1500 would give a negative start, so there it begins at 0.
    loudness.AddPoint(std::max(0.0, duration - kMusicFadeMs), 0.5);
    loudness.AddPoint(duration, 0);
    loudness.SetEnabled(true);
    BaseLine::ObjectPtr object = std::move(clip);
    line.AppendObject(std::move(object));
}

}

std::unique_ptr<TimeLine> MakeAlbum(const std::vector<std::string>& files, const Options& options)
{
    CheckInstallation();
    auto album = std::make_unique<TimeLine>();
    album->SetVideoFormat(media::DvdVideoFormat(
        options.ntsc ? media::TvSystem::Ntsc : media::TvSystem::Pal, options.wide ? 16 : 4, options.wide ? 9 : 3));
    album->SetAudioFormat(media::DvdAudioFormat());
    AddSlides(*album->GetSourceLine(), OpenAll(files), options);
    // Comes after the slides, because the length of the music is the duration that they give the
    // album.
    if (!options.music.empty())
        AddMusic(*album->GetMixGroup()->AddLine(), options.music, album->GetDuration());
    return album;
}

}
