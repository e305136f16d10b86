/*
 * Encodes a video track in groups of pictures that run side by side but are delivered in order.
 * Write makes a picture of each frame and lets the planner decide where groups end. A complete
 * group goes to a worker, and a task goes to the output queue that waits for it, stamps it and
 * delivers its packets. The queue runs its tasks one by one, so the order holds however the
 * workers finish. Flush or Finish must follow the last frame to send off the pictures still in the
 * planner.
 */
#include "group_encoder.h"
#include "video_track.h"

#include "platform/base/threads.h"
#include "platform/media/video_file.h"

#include <algorithm>
#include <chrono>
#include <future>
#include <new>
#include <thread>

namespace media::files {
namespace {

// So many different pictures may be under way, enough to keep every processor busy.
constexpr size_t kMostPictures = 180;
constexpr unsigned kPainters = 3;
// Frames take much more memory than pictures.
constexpr int64_t kMostPainted = 24;

// Shared by the calling thread, a worker and the output queue. The worker fills in run, result and
// bits, and the others may read them only after waiting for finished.
struct Group {
    Pictures pictures;
    size_t different;
    GroupEncoder::Limits limits;
    EncodedRun run;
    HRESULT result = S_OK;
    int64_t bits = 0;
    std::shared_future<void> finished;
};

class ParallelTrack final : public VideoTrack {
public:
    ParallelTrack(const VideoCoding& coding, OutputQueue& queue, Deliver deliver, const std::atomic<bool>& abandoned)
        : encoder_(coding, abandoned)
        , budget_(encoder_)
        , planner_(coding.longest_group)
        , queue_(queue)
        , deliver_(std::move(deliver))
        , parameters_(avcodec_parameters_alloc())
        , painters_(kPainters, kMostPainted)
        , workers_(std::max(std::thread::hardware_concurrency(), 1u), kMostPictures)
    {
        // This encoder only lends its settings to the parameters; the groups go through encoder_.
        if (!parameters_ || avcodec_parameters_from_context(parameters_.get(), NewVideoEncoder(coding).get()) < 0)
            throw std::bad_alloc();
    }

    const AVCodecParameters& Parameters() const override { return *parameters_; }
    AVRational TimeBase() const override
    {
        // The inverse of the frame rate, so that one tick is one frame: 30000/1001 frames a second
        // give 1001/30000.
        return {encoder_.Coding().rate.denominator, encoder_.Coding().rate.numerator};
    }

    HRESULT Write(const ComPtr<IVODUzuruData>& frame) override
    {
        auto const picture = frame.As<IKIVUncompressedVideoFrame>();
        if (!picture)
            return E_INVALIDARG;
        // A frame listed in begins has to open a group, so what is pending is cut off first. The
        // search needs begins in ascending order.
        if (std::ranges::binary_search(encoder_.Coding().begins, written_++)) {
            if (HRESULT const result = Encode(planner_.Cut()); Failed(result))
                return result;
        }
        Picture made = maker_.Make(picture, encoder_.Coding());
        // Deferred work runs in whichever thread waits first. A painter does so here, which keeps
        // it off the caller and the encoding workers.
        if (made.frame.wait_for(std::chrono::seconds(0)) == std::future_status::deferred)
            painters_.Add([frame = made.frame] { frame.wait(); });
        return Encode(planner_.Add(std::move(made)));
    }
    HRESULT Flush() override { return Encode(planner_.Cut()); }
    HRESULT Finish() override { return Flush(); }

private:
    HRESULT Encode(std::vector<Pictures> groups)
    {
        for (auto& pictures : groups) {
            if (HRESULT const result = Encode(std::move(pictures)); Failed(result))
                return result;
        }
        return S_OK;
    }

    HRESULT Encode(Pictures pictures)
    {
        // A still counts as one picture whatever its length, so long ones do not use up the limit.
        size_t const different = IsStill(pictures) ? 1 : pictures.size();
        // With 170 under way, a group of 15 would make 185, more than 180, so the oldest is waited
        // for. An empty list ends the loop, which lets even an oversized group through.
        while (!under_way_.empty() && different_ + different > kMostPictures) {
            under_way_.front()->finished.wait();
            // The budget is used only on the calling thread and needs no lock. Which groups it has
            // heard of depends on picture counts, not on the speed of the workers.
            budget_.Finished(under_way_.front()->bits, under_way_.front()->limits.quantizer);
            different_ -= under_way_.front()->different;
            under_way_.pop_front();
        }
        different_ += different;
        auto const group = std::make_shared<Group>();
        group->different = different;
        group->limits = budget_.Plan(pictures.size());
        group->pictures = std::move(pictures);
        // The real size is not known yet, so the queue is charged with the upper limit. It is
        // copied before the worker gets hold of the limits.
        int64_t const most_bits = group->limits.most_bits;
        std::future<void> finished = workers_.Add([this, group] {
            group->result = encoder_.Encode(group->pictures, group->limits, group->run);
            group->bits = Bits(group->run);
            // Frees the frames at once, although the group may still wait for its turn in the
            // queue.
            group->pictures.clear();
        });
        group->finished = finished.share();
        under_way_.push_back(group);
        return queue_.Add(most_bits / 8, [this, group] {
            // Unlike wait, get rethrows what the worker threw. The task uses this track, which
            // must therefore live until the queue is done with it.
            group->finished.get();
            // The exchange empties the group, as under_way_ may hold it long after delivery.
            return Succeeded(group->result) ? Deliver(std::exchange(group->run, {})) : group->result;
        });
    }

    HRESULT Deliver(EncodedRun run)
    {
        // Runs on the queue's thread, the only one to touch delivered_, which is the number of the
        // run's first picture.
        Stamp(run, delivered_, encoder_.Coding());
        delivered_ += std::ssize(run);
        for (auto& picture : run) {
            if (HRESULT const result = deliver_(*picture.packet); Failed(result))
                return result;
        }
        return S_OK;
    }

    GroupEncoder encoder_;
    BitBudget budget_;
    PictureMaker maker_;
    GroupPlanner planner_;
    OutputQueue& queue_;
    VideoTrack::Deliver const deliver_;
    Handle<AVCodecParameters> parameters_;
    std::deque<std::shared_ptr<Group>> under_way_;
    size_t different_ = 0; // pictures in those under way
    int64_t written_ = 0;
    int64_t delivered_ = 0;
    base::TaskQueue painters_; // make pictures before the groups need them
    base::TaskQueue workers_; // ends first, while all it works with is there
};

}

std::unique_ptr<VideoTrack> MakeParallelTrack(
    const VideoCoding& coding, OutputQueue& queue, VideoTrack::Deliver deliver, const std::atomic<bool>& abandoned)
{
    return std::make_unique<ParallelTrack>(coding, queue, std::move(deliver), abandoned);
}

}
