#pragma once
// The pipeline for long compositions and for clips: it cuts the time line into segments, encodes several of them at
// once, and joins them in order.

#include "segment_plan.h"
#include "source_wraper.h"

#include "platform/base/files.h"
#include "platform/base/threads.h"
#include "platform/media/video_file.h"
#include "vidoshift/converter/output/dst_wraper.h"
#include "vidoshift/converter/output/encoded_frames.h"

#include <deque>
#include <memory>
#include <set>

namespace vidoshift::UniversalConverter {

struct Segment {
    int32_t number;
    double start;
    double length; // a little short of its end, so that the number of its frames is beyond doubt
};

// Encodes segments, one after another, from a composition of its own.
class CEncoderThread final : public CThread {
public:
    CEncoderThread(uint64_t affinity_mask, Job job, CEncodedFramesFilesStorage& storage, base::Event& done,
        int32_t decoder_threads);
    ~CEncoderThread() override { Stop(); }

    // Only while it has no work.
    void AssignSegment(const Segment& segment);
    bool HasWork() const { return has_work_; }
    const Segment& CurrentSegment() const { return segment_; }

private:
    void Run() override;
    void Interrupt() override;
    void OnEnded() override { done_.Set(); }
    ConversionError Prepare(CSourceWraper& source);
    ConversionError EncodeSegment(CSourceWraper& source, IEncodedFramesFile& store);
    std::vector<int64_t> ChaptersInSegment() const;
    bool MoveFrames(IEncodedFramesFile& store);

    CEncodedFramesFilesStorage& storage_;
    base::Event& done_;
    int32_t const decoder_threads_;
    base::Event work_;
    Segment segment_{};
    std::atomic<bool> has_work_ = false;
    ComPtr<IVideoEncoder> const encoder_;
    double frame_time_ = 40;
};

// Writes the encoded segments in order, and the sound with them.
class CMergeThread final : public CThread {
public:
    CMergeThread(uint64_t affinity_mask, Job job, CEncodedFramesFilesStorage& storage, base::Event& changed,
        CDstWraper::FileOpened on_file_opened);
    ~CMergeThread() override { Stop(); }

    // Waits until the output is open; false when it cannot be.
    bool WaitUntilReady() { return opened_.Wait(); }
    double Duration() const { return duration_; }
    double FrameRate() const { return frame_rate_; }
    void QueueSegment(int32_t number) { segments_.Push(number); }
    // No more segments will come.
    void EndOfSegments() { segments_.Close(); }
    // The output is finished or given up.
    bool IsDone() const { return done_; }

private:
    void Run() override;
    void Interrupt() override;
    void OnEnded() override;
    ConversionError Prepare();
    ConversionError WriteSegments();
    ConversionError WriteSegment(IEncodedFramesFile& store);
    ConversionError WriteSound();

    CEncodedFramesFilesStorage& storage_;
    base::Event& changed_;
    CSourceWraper source_;
    CDstWraper destination_;
    std::vector<AudioTrack> audio_;
    int32_t sub_pictures_ = 0;
    double duration_ = 0;
    double frame_rate_ = 25;

    std::atomic<bool> done_ = false;
    base::BlockingQueue<int32_t> segments_;
    base::Promise<bool> opened_;
};

class CManagerThread final : public CThread {
public:
    using CThread::CThread;
    ~CManagerThread() override { Stop(); }

    void Suspend() override;
    void Resume() override;
    void SetPriority(int32_t priority) override;
    int32_t Progress() const override;
    ComPtr<IUnknown> CurrentPicture() const override;

private:
    void Run() override;
    void Interrupt() override;
    ConversionError RenderInto(const std::filesystem::path& temp_folder);
    ConversionError EncodeAll();
    ConversionError AwaitMerge();

    ConversionError AssignWork();
    bool CollectWork();
    void AssignPriorities();
    Segment NextSegment();
    void StopThreads();

    mutable std::recursive_mutex threads_mutex_;
    base::Event changed_; // outlives the threads, which set it
    std::unique_ptr<CEncodedFramesFilesStorage> storage_;
    std::vector<std::unique_ptr<CEncoderThread>> encoders_;
    std::deque<CEncoderThread*> idle_;
    // In the order of their segments.
    std::deque<CEncoderThread*> busy_;
    std::unique_ptr<CMergeThread> merge_;

    SegmentPlan plan_;
    int32_t next_number_ = 0;
    // Segments that are encoded and wait for those before them, and the next one that the merge gets.
    std::set<int32_t> finished_;
    int32_t passed_on_ = 0;
    // In ms.
    double duration_ = 0;
    double encoded_ = 0;
    // Of the segments that are done.
    ComPtr<IUnknown> last_picture_;
};

}
