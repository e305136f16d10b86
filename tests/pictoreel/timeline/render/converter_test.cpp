/*
 * Runs real render jobs on small timelines and checks what they report and what they write. Album
 * builds the timeline, Job sets up a converter for it, and a Listener turns the converter's events
 * into plain numbers. A test adds its listener before Start, then blocks on a semaphore that the
 * listener releases, and reads the recorded numbers only after that. Further tests compare the
 * coded pictures of input and output, or destroy the job from inside one of its own events.
 */
#include "pictoreel/timeline/render/converter.h"

#include "pictoreel/timeline/sources/library.h"
#include "pictoreel/timeline/timeline.h"
#include "tests/support/media/files.h"

#include <functional>
#include <gmock/gmock.h>
#include <semaphore>

namespace TimeLineEditing {
namespace {

using namespace std::chrono_literals;

Init const timeline_library;

// The reference is taken before the pointer is moved into the line, which owns the object from
// then on. Callers use it to go on setting up the object in place.
template <class Object>
Object& Append(BaseLine& line, std::unique_ptr<Object> object, double duration)
{
    Object& appended = *object;
    object->SetEnd(duration);
    BaseLine::ObjectPtr taken = std::move(object);
    line.AppendObject(std::move(taken));
    return appended;
}

std::unique_ptr<TimeLine> Album(std::unique_ptr<Source> slide = ColorSource::Create(0), double duration = 60'000)
{
    auto album = std::make_unique<TimeLine>();
    auto const format = media::DvdVideoFormat(media::TvSystem::Pal, 4, 3);
    // A tiny picture of the same 4:3 shape keeps the renders short. The clip made in a later test
    // has this size too, which it needs to be passed on unchanged.
    format->SetWidth(64);
    format->SetHeight(48);
    album->SetVideoFormat(format);
    album->SetAudioFormat(media::DvdAudioFormat());
    Append(*album->GetSourceLine(), std::make_unique<SourceLineObject>(std::move(slide)), duration);
    return album;
}

// Puts all events on one scale: progress as its percentage, an error as its negative, the stop as
// 1000. Error 0x201 is thus heard as -513, and a percentage cannot be mistaken for the stop.
struct Listener final : IUniversalConverterEventsReceiver {
    void OnProcess(Converter*, double percent) override { Note(percent); }
    void OnError(Converter*, int32_t error) override { Note(-error); }
    void OnStop(Converter*) override { Note(1000); }
    void OnNewDestinationFile(Converter*, const std::string&) override { }
    void Note(double number)
    {
        // Recorded before the callback runs, so a callback already finds its own event in heard,
        // and a thread it wakes does too.
        heard.push_back(number);
        if (on_event)
            on_event(number);
    }

    std::vector<double> heard;
    std::function<void(double)> on_event;
};

std::unique_ptr<Converter> Job(TimeLine& album, const base::Path& file)
{
    auto job = std::make_unique<Converter>(&album);
    job->SetDestination(file);
    job->SetFileType(2);
    job->SetVideoFormat(album.GetVideoFormat());
    job->SetAudioFormat(album.GetAudioFormat());
    return job;
}

}

TEST(RenderJob, TellsItsProgressAndEnd)
{
    base::TempFolder const folder;
    auto const album = Album();
    struct {
        base::Path file;
        // The number heard just before the stop: full progress, or the negated error for a folder
        // that does not exist.
        double expected;
    } const cases[] = {{folder.Location() / "a.mpg", 100}, {"/nowhere/at/all.mpg", -0x201}};
    for (auto& c : cases) {
        auto const job = Job(*album, c.file);
        std::binary_semaphore stopped(0);
        Listener listener;
        listener.on_event = [&](double number) {
            if (number == 1000)
                stopped.release();
        };
        job->GetEventsDispatcher()->AddReceiver(&listener);
        ASSERT_EQ(job->Start(), S_OK);
        EXPECT_EQ(job->Start(), E_FAIL) << "it runs already";
        ASSERT_TRUE(stopped.try_acquire_for(60s));
        ASSERT_GE(listener.heard.size(), 2u);
        // The last number is the 1000 of the stop, so the outcome is the one before it.
        EXPECT_EQ(listener.heard[listener.heard.size() - 2], c.expected);
        EXPECT_EQ(job->GetProgress(), 0);
        EXPECT_EQ(job->Suspend(), E_FAIL) << "nothing runs";
    }
}

TEST(RenderJob, HasNoProgressOnceItIsStopped)
{
    base::TempFolder const folder;
    auto const album = Album();
    auto const job = Job(*album, folder.Location() / "a.mpg");
    std::binary_semaphore begun(0);
    // Starts at a value that progress does not take, so the 0 expected below also proves that
    // OnStop was heard before Stop returned.
    double progress_at_stop = -1;
    Listener listener;
    listener.on_event = [&](double number) {
        // Only the first event may release the semaphore, since a binary one must not be released
        // beyond one. If that event is no progress above zero, the wait below times out and the
        // test fails.
        if (number == 1000)
            progress_at_stop = job->GetProgress();
        else if (number > 0 && listener.heard.size() == 1)
            begun.release();
    };
    job->GetEventsDispatcher()->AddReceiver(&listener);
    ASSERT_EQ(job->Start(), S_OK);
    ASSERT_TRUE(begun.try_acquire_for(60s));
    EXPECT_EQ(job->Stop(), S_OK);
    EXPECT_EQ(progress_at_stop, 0);
    EXPECT_EQ(job->GetProgress(), 0);
}

// Renders and waits for the end; gives the error.
int32_t Render(TimeLine& album, const base::Path& file)
{
    auto const job = Job(album, file);
    job->SetThreadType(-1);
    std::binary_semaphore stopped(0);
    Listener listener;
    listener.on_event = [&](double number) {
        if (number == 1000)
            stopped.release();
    };
    job->GetEventsDispatcher()->AddReceiver(&listener);
    EXPECT_EQ(job->Start(), S_OK);
    stopped.acquire();
    // Needs at least one event ahead of the stop. A -513 there comes back as 513, a progress as 0.
    double const last = listener.heard[listener.heard.size() - 2];
    return last < 0 ? static_cast<int32_t>(-last) : 0;
}

// The pictures of a file as they are coded.
std::string StreamOf(const std::string& path)
{
    // Copies the video stream without coding it again and drops sound and container, so two equal
    // results mean that the pictures were passed on bit for bit.
    return OutputOf({"ffmpeg", "-v", "error", "-i", path, "-map", "0:v", "-c", "copy", "-f", "mpeg2video", "-"});
}

TEST(RenderJob, PassesAWholeClipOnUnlessSomethingChangesIt)
{
    TemporaryFolder const folder;
    constexpr int32_t kInvert = 106;
    std::string const clip = folder / "clip.mpg", out = folder / "out.mpg";
    // Two seconds at 25 pictures a second, so a picture lasts 40 ms, and the last case below,
    // ending at 1960 instead of 2000, loses exactly one.
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc2=s=64x48:r=25:d=2", "-f", "lavfi", "-i",
        "sine=d=2", "-aspect", "4:3", "-c:v", "mpeg2video", "-bf", "2", clip});
    struct {
        const char* what;
        // A plain function pointer, so the lambdas capture nothing; kInvert can be used in them
        // because it is a constant expression.
        void (*change)(TimeLine& album, SourceLineObject& slide);
        bool same;
    } const cases[] = {
        {"nothing", [](TimeLine&, SourceLineObject&) {}, true},
        {"music",
            [](TimeLine& album, SourceLineObject& slide) {
                Append(
                    *album.GetMixGroup()->AddLine(), std::make_unique<MixLineObject>(slide.GetSource()->Clone()), 2000);
            },
            true},
        {"an effect", [](TimeLine&, SourceLineObject& slide) { slide.GetVideoEffects()->Insert(0)->SetId(kInvert); },
            false},
        {"an effect over all",
            [](TimeLine& album, SourceLineObject&) {
                Append(*album.GetVideoEffectGroup()->AddLine(), std::make_unique<EffectLineObject>(), 2000)
                    .GetEffects()
                    ->Insert(0)
                    ->SetId(kInvert);
            },
            false},
        {"its end cut off", [](TimeLine&, SourceLineObject& slide) { slide.SetEnd(1960); }, false},
    };
    for (auto& c : cases) {
        HRESULT result = S_OK;
        auto const album = Album(VideoSource::CreateFromFile(clip, result), 2000);
        c.change(*album, *album->GetSourceLine()->GetFirstObject());
        EXPECT_EQ(Render(*album, out), 0);
        EXPECT_EQ(StreamOf(out) == StreamOf(clip), c.same) << c.what;
    }
}

TEST(RenderJob, MayBeEndedByAReceiver)
{
    base::TempFolder const folder;
    auto const album = Album();
    // Once at the last progress and once at the stop itself.
    for (double const event : {100., 1000.}) {
        auto job = Job(*album, folder.Location() / "a.mpg");
        std::binary_semaphore gone(0);
        Listener first, second;
        first.on_event = [&](double number) {
            if (number != event)
                return;
            // Destroys the converter while it is still telling its receivers. The second listener
            // is cleared after that, so whatever it holds at the end was told after the job was
            // gone. The release comes last, as the test goes on to read the list.
            job.reset();
            second.heard.clear();
            gone.release();
        };
        job->GetEventsDispatcher()->AddReceiver(&first);
        job->GetEventsDispatcher()->AddReceiver(&second);
        ASSERT_EQ(job->Start(), S_OK);
        ASSERT_TRUE(gone.try_acquire_for(60s));
        EXPECT_TRUE(second.heard.empty());
    }
}

}
