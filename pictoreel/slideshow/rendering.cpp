#include "rendering.h"

#include "failure.h"
#include "progress.h"

#include "pictoreel/timeline/render/converter.h"
#include "platform/base/clock.h"
#include "platform/com/results.h"
#include "platform/dvd/film.h"
#include "platform/media/video_file.h"

#include <algorithm>
#include <atomic>
#include <csignal>
#include <filesystem>
#include <semaphore>

namespace slideshow {
namespace {

using namespace TimeLineEditing;

// Wakes the main thread: for an event, or for the user's Ctrl+C.
std::counting_semaphore<> something_happened(0);
std::atomic<bool> interrupted = false;

void Interrupt(int)
{
    interrupted = true;
    something_happened.release();
}

Failure FailureFor(int32_t error, const std::string& reason, const Disc& disc)
{
    std::string const because = reason.empty() ? "" : ": " + reason;
    switch (error) {
    case 1:
        return Failure("The photos could not be put together" + because);
    case 12:
    case 13:
        return Failure("The slideshow could not be written to its end" + because);
    case 14:
        return Failure("Unfinished pictures cannot be kept in '" + std::filesystem::temp_directory_path().string() +
            "'" + because);
    case 0x201:
        return Failure("The folder cannot be written to" + because);
    case 0x202:
        return reason.empty()
            ? DiskFull(disc.Location())
            : Failure("There is no room for the slideshow in '" + disc.Location().string() + "'" + because);
    default:
        return Failure(
            "The slideshow could not be made" + (reason.empty() ? " (error " + std::to_string(error) + ")" : because));
    }
}

// Notes what a render job tells and wakes the main thread.
class Listener final : public IUniversalConverterEventsReceiver {
public:
    void OnProcess(Converter*, double) override { something_happened.release(); }
    void OnError(Converter*, int32_t code) override { error = code; }
    void OnStop(Converter*) override
    {
        stopped = true;
        something_happened.release();
    }
    void OnNewDestinationFile(Converter* job, const std::string&) override { has_checked = job->GetProgress() > 1; }

    std::atomic<int32_t> error = 0;
    std::atomic<bool> has_checked = false; // clips, and begins to write only now
    std::atomic<bool> stopped = false;
};

// The progress of all albums together.
class AllAlbums {
public:
    explicit AllAlbums(const Albums& albums)
    {
        for (auto& album : albums)
            total_ += album->GetDuration();
    }
    void Show(double percent_of_album, const TimeLine& album)
    {
        share_ = (finished_ + album.GetDuration() * percent_of_album / 100) / total_;
        double const measured = share_ - measured_from_;
        progress_.Show(share_, measured > 0.01 ? watch_.Seconds() * (1 - share_) / measured : 0);
    }
    // The time that is left follows from the pace since then.
    void MeasureAnew()
    {
        measured_from_ = share_;
        watch_.Restart();
    }
    void Finish(const TimeLine& album) { finished_ += album.GetDuration(); }

private:
    Progress progress_;
    base::Stopwatch watch_;
    double total_ = 0;
    double finished_ = 0;
    double share_ = 0;
    double measured_from_ = 0;
};

// Where the film of a DVD has chapters, but for the first.
std::vector<double> ChaptersWithin(Source* slide)
{
    auto* const clip = dynamic_cast<VideoSource*>(slide);
    auto const film = clip ? dvd::Film::Open(clip->GetFileName()) : nullptr;
    std::vector<double> times;
    for (int64_t const ticks : film ? film->Chapters() : std::vector<int64_t>()) {
        if (ticks > 0)
            times.push_back(ticks * 1000.0 / dvd::kTicksPerSecond);
    }
    return times;
}

// Lets a viewer jump from slide to slide, as far as a disc can.
void AddChapters(ChapterList& chapters, const TimeLine& album)
{
    std::vector<double> times;
    SourceLine& slides = *album.GetSourceLine();
    for (auto* slide = slides.GetFirstObject(); slide; slide = slides.GetNextObject(slide)) {
        times.push_back(slide->GetBegin());
        for (double const time : ChaptersWithin(slide->GetSource()))
            times.push_back(slide->GetBegin() + time);
    }
    // The last of a film may begin while the next slide comes in.
    std::ranges::sort(times);
    constexpr size_t kMostChapters = 99;
    size_t const step = (times.size() + kMostChapters - 1) / kMostChapters;
    for (size_t i = 0; i < times.size(); i += step)
        chapters.Add()->SetTime(times[i]);
}

// False when interrupted.
bool RenderAlbum(TimeLine& album, int number, const VideoFormat& format, const Disc& disc, AllAlbums& all)
{
    Converter job(&album);
    Listener listener;
    job.GetEventsDispatcher()->AddReceiver(&listener);
    job.SetDestination(disc.WorkFolder());
    job.SetFileType(static_cast<int32_t>(FileType::DvdFolder));
    job.SetTitlesetNumber(number);
    constexpr int kChoose = -1;
    job.SetThreadType(kChoose);
    job.SetVideoFormat(format);
    job.SetAudioFormat(album.GetAudioFormat());
    AddChapters(*job.GetChapters(), album);
    if (HRESULT const started = job.Start(); started != S_OK) {
        std::string const reason = com::ReasonOf(started);
        throw Failure("The slideshow cannot be made" + (reason.empty() ? " with these settings" : ": " + reason));
    }

    while (!listener.stopped && !interrupted) {
        something_happened.acquire();
        if (listener.error == 0)
            all.Show(listener.stopped ? 100 : job.GetProgress(), album);
        // Writing takes longer than checking, above all when the clips have to be encoded.
        if (listener.has_checked.exchange(false))
            all.MeasureAnew();
    }
    if (interrupted)
        job.Stop();
    else if (listener.error != 0)
        throw FailureFor(listener.error, job.GetReason(), disc);
    return !interrupted;
}

}

bool Render(const Albums& albums, const std::vector<VideoFormat>& formats, const Disc& disc)
{
    std::signal(SIGINT, Interrupt);
    std::signal(SIGTERM, Interrupt);
    std::signal(SIGPIPE, Interrupt); // nobody reads the output any more, as behind "| head"
    // A file that grows too large is told as any other that can't be written.
    std::signal(SIGXFSZ, SIG_IGN);
    // The terminal was closed; "nohup" asks to go on then.
    if (std::signal(SIGHUP, Interrupt) == SIG_IGN)
        std::signal(SIGHUP, SIG_IGN);
    AllAlbums all(albums);
    for (size_t i = 0; i < albums.size(); i++) {
        if (!RenderAlbum(*albums[i], static_cast<int>(i) + 1, formats[i], disc, all))
            return false;
        all.Finish(*albums[i]);
    }
    return true;
}

bool IsInterrupted()
{
    return interrupted;
}

}
