#include "group_encoder.h"
#include "video_track.h"

#include "platform/base/threads.h"
#include "platform/media/video_file.h"

#include <algorithm>
#include <future>
#include <new>
#include <thread>

namespace media::files {
namespace {

// So many different pictures may be under way, enough to keep every processor busy.
constexpr size_t kMostPictures = 180;

class Workers {
public:
    explicit Workers(unsigned count)
    {
        for (unsigned i = 0; i < count; i++) {
            threads_.emplace_back([this] {
                while (auto job = jobs_.Pop())
                    (*job)();
            });
        }
    }
    // Everything added is done first.
    ~Workers() { jobs_.Close(); }

    void Add(std::function<void()> job) { jobs_.Push(std::move(job)); }

private:
    base::BlockingQueue<std::function<void()>> jobs_{kMostPictures};
    std::vector<std::jthread> threads_;
};

struct Group {
    Frames frames;
    size_t pictures; // that differ
    GroupEncoder::Limits limits;
    EncodedRun run;
    HRESULT result = S_OK;
    int64_t bits = 0;
    std::promise<void> finish;
    std::shared_future<void> finished = finish.get_future().share();
};

class ParallelTrack final : public VideoTrack {
public:
    ParallelTrack(const VideoCoding& coding, JobLine& line, Deliver deliver)
        : encoder_(coding)
        , budget_(encoder_)
        , planner_(coding.longest_group)
        , line_(line)
        , deliver_(std::move(deliver))
        , parameters_(avcodec_parameters_alloc())
        , workers_(std::max(std::thread::hardware_concurrency(), 1u))
    {
        if (!parameters_ || avcodec_parameters_from_context(parameters_.get(), NewVideoEncoder(coding).get()) < 0)
            throw std::bad_alloc();
    }

    const AVCodecParameters& Parameters() const override { return *parameters_; }
    AVRational TimeBase() const override
    {
        return {encoder_.Coding().rate.denominator, encoder_.Coding().rate.numerator};
    }

    HRESULT Write(const ComPtr<IVODUzuruData>& frame) override
    {
        auto const picture = frame.As<IKIVUncompressedVideoFrame>();
        if (!picture)
            return E_INVALIDARG;
        if (std::ranges::binary_search(encoder_.Coding().begins, written_++)) {
            if (HRESULT const result = Encode(planner_.Cut()); Failed(result))
                return result;
        }
        return Encode(planner_.Add(picture));
    }
    HRESULT Finish() override { return Encode(planner_.Cut()); }

private:
    HRESULT Encode(std::vector<Frames> groups)
    {
        for (auto& frames : groups) {
            if (HRESULT const result = Encode(std::move(frames)); Failed(result))
                return result;
        }
        return S_OK;
    }

    HRESULT Encode(Frames frames)
    {
        size_t const pictures = IsStill(frames) ? 1 : frames.size();
        while (!under_way_.empty() && pictures_ + pictures > kMostPictures) {
            under_way_.front()->finished.wait();
            budget_.Finished(under_way_.front()->bits, under_way_.front()->limits.quantizer);
            pictures_ -= under_way_.front()->pictures;
            under_way_.pop_front();
        }
        pictures_ += pictures;
        auto const group = std::make_shared<Group>();
        group->pictures = pictures;
        group->limits = budget_.Plan(frames.size());
        group->frames = std::move(frames);
        int64_t const most_bits = group->limits.most_bits;
        under_way_.push_back(group);
        workers_.Add([this, group] {
            try {
                group->result = encoder_.Encode(group->frames, group->limits, group->run);
            } catch (const std::bad_alloc&) {
                group->result = E_OUTOFMEMORY;
            }
            group->bits = Bits(group->run);
            group->frames.clear();
            group->finish.set_value();
        });
        return line_.Add(most_bits / 8, [this, group] {
            group->finished.wait();
            return Succeeded(group->result) ? Deliver(std::exchange(group->run, {})) : group->result;
        });
    }

    HRESULT Deliver(EncodedRun run)
    {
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
    GroupPlanner planner_;
    JobLine& line_;
    VideoTrack::Deliver const deliver_;
    Handle<AVCodecParameters> parameters_;
    std::deque<std::shared_ptr<Group>> under_way_;
    size_t pictures_ = 0; // in those under way
    int64_t written_ = 0;
    int64_t delivered_ = 0;
    Workers workers_; // ends first, while all it works with is there
};

}

std::unique_ptr<VideoTrack> MakeParallelTrack(const VideoCoding& coding, JobLine& line, VideoTrack::Deliver deliver)
{
    return std::make_unique<ParallelTrack>(coding, line, std::move(deliver));
}

}
