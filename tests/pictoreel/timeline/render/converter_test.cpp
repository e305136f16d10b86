#include "pictoreel/timeline/render/converter.h"

#include "pictoreel/timeline/timeline.h"
#include "platform/base/files.h"

#include <functional>
#include <gmock/gmock.h>
#include <semaphore>

namespace TimeLineEditing {
namespace {

using namespace std::chrono_literals;

std::unique_ptr<TimeLine> Album()
{
    auto album = std::make_unique<TimeLine>();
    auto const format = media::DvdVideoFormat(media::TvSystem::Pal, 4, 3);
    format->SetWidth(64);
    format->SetHeight(48);
    album->SetVideoFormat(format);
    album->SetAudioFormat(media::DvdAudioFormat());
    auto slide = std::make_unique<SourceLineObject>(ColorSource::Create(0));
    slide->SetEnd(60'000);
    BaseLine::ObjectPtr object = std::move(slide);
    album->GetSourceLine()->AppendObject(std::move(object));
    return album;
}

struct Listener final : IUniversalConverterEventsReceiver {
    void OnProcess(Converter*, double percent) override { Note(percent); }
    void OnError(Converter*, int32_t error) override { Note(-error); }
    void OnStop(Converter*) override { Note(1000); }
    void OnNewDestinationFile(Converter*, const std::string&) override { }
    void Note(double number)
    {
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
        EXPECT_EQ(listener.heard[listener.heard.size() - 2], c.expected);
        EXPECT_EQ(job->GetProgress(), 0);
        EXPECT_EQ(job->Suspend(), E_FAIL) << "nothing runs";
    }
}

TEST(RenderJob, MayBeEndedByAReceiver)
{
    base::TempFolder const folder;
    auto const album = Album();
    for (double const event : {100., 1000.}) {
        auto job = Job(*album, folder.Location() / "a.mpg");
        std::binary_semaphore gone(0);
        Listener first, second;
        first.on_event = [&](double number) {
            if (number != event)
                return;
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
