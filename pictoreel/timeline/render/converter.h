#pragma once

#include "pictoreel/timeline/data/events.h"
#include "pictoreel/timeline/data/list.h"
#include "platform/com/events.h"
#include "platform/media/formats.h"
#include "vidoshift/api/converter.h"

#include <atomic>
#include <memory>
#include <string>

namespace TimeLineEditing {

class TimeLine;
class Converter;

// A point that a viewer can jump to, in milliseconds on the timeline.
class Chapter {
public:
    double GetTime() const { return time_; }
    void SetTime(double time) { time_ = time; }

private:
    double time_ = 0;
};

class ChapterList final : public List<Chapter> {
    std::unique_ptr<Chapter> CreateItem() override { return std::make_unique<Chapter>(); }
};

// Told on the conversion server's own thread; a receiver notes what it hears and returns.
class IUniversalConverterEventsReceiver {
public:
    // In percent.
    virtual void OnProcess(Converter* job, double percent) = 0;
    // A converter error code; OnStop follows.
    virtual void OnError(Converter* job, int32_t error) = 0;
    virtual void OnStop(Converter* job) = 0;
    // The file that is written from now on.
    virtual void OnNewDestinationFile(Converter* job, const std::string& path) = 0;

protected:
    ~IUniversalConverterEventsReceiver() = default;
};
using UniversalConverterEventsDispatcher = EventsDispatcher<IUniversalConverterEventsReceiver>;

// One render job: turns a timeline, which it does not own, into files.
class Converter {
public:
    explicit Converter(TimeLine* timeline);
    Converter(const Converter&) = delete;
    // Ends a job that still runs, and waits for a running event handler. A receiver may end the job, too.
    ~Converter();

    TimeLine* GetTimeLine() const { return timeline_; }
    UniversalConverterEventsDispatcher* GetEventsDispatcher() { return dispatcher_.get(); }

    // A file, or a folder that ends in "/" for a DVD.
    const std::string& GetDestination() const { return destination_; }
    void SetDestination(std::string path) { destination_ = std::move(path); }
    ComPtr<IKIVVideoFormat> GetVideoFormat() const { return video_format_; }
    void SetVideoFormat(ComPtr<IKIVVideoFormat> format) { video_format_ = std::move(format); }
    ComPtr<IKIVAudioFormat> GetAudioFormat() const { return audio_format_; }
    void SetAudioFormat(ComPtr<IKIVAudioFormat> format) { audio_format_ = std::move(format); }
    // Which of the server's pipelines renders, 0 to 2; -1 lets the server choose.
    int32_t GetThreadType() const { return thread_type_; }
    void SetThreadType(int32_t type) { thread_type_ = type >= 0 && type <= 2 ? type : -1; }
    int32_t GetThreadPriority() const { return thread_priority_; }
    void SetThreadPriority(int32_t priority) { thread_priority_ = priority; }
    // As the file writer counts; 11 is a DVD.
    int32_t GetFileType() const { return file_type_; }
    void SetFileType(int32_t type) { file_type_ = type; }
    int32_t GetTitlesetNumber() const { return titleset_number_; }
    void SetTitlesetNumber(int32_t number) { titleset_number_ = number; }
    // In bytes; -1 for no limit.
    double GetMaxFileSize() const { return -1; }
    // No more settings for the file writer than those that follow from the ones above.
    std::string GetAdditionalParam() const { return {}; }
    ChapterList* GetChapters() { return &chapters_; }
    const ChapterList* GetChapters() const { return &chapters_; }

    // In percent; 0 when nothing runs.
    double GetProgress() const { return progress_; }

    HRESULT Start();
    // Why the job ended with an error, in words for the user; empty when nothing more than the error's code is known.
    std::string GetReason() const;
    // Tells the receivers OnStop on the calling thread.
    HRESULT Stop();
    // Only while the job runs.
    HRESULT Suspend();
    HRESULT Resume();

private:
    class Events;

    void OnServerEvent(DISPID event, const com::Arguments& arguments);
    template <class... Parameters, class... Arguments>
    void Notify(void (IUniversalConverterEventsReceiver::*event)(Parameters...), const Arguments&... arguments);

    TimeLine* const timeline_;
    std::string destination_;
    ComPtr<IKIVVideoFormat> video_format_;
    ComPtr<IKIVAudioFormat> audio_format_;
    int32_t thread_type_ = 1;
    int32_t thread_priority_ = 0;
    int32_t file_type_ = 0;
    int32_t titleset_number_ = 0;
    ChapterList chapters_;

    std::atomic<double> progress_ = 0;
    std::shared_ptr<UniversalConverterEventsDispatcher> const dispatcher_ =
        std::make_shared<UniversalConverterEventsDispatcher>();
    ComPtr<IKIVUniversalConverter> server_;
    ComPtr<Events> events_;
    com::Connection connection_;
};

}
