/*
 * Turns raw frames into compressed frame objects, one segment at a time. SetFormat comes first,
 * then BeginSegment picks the way: groups of pictures for MPEG-1 and MPEG-2, a single stream
 * encoder for the rest. Encode takes the frames, with a null one to end the segment, and NextFrame
 * fetches what is done. Groups are planned on the caller's thread and encoded in order on one
 * worker, and both ways collect their output in finished_. A group's failure comes back from an
 * Encode call that finds it in the shared result.
 */
#include "classes.h"
#include "group_encoder.h"
#include "settings.h"
#include "stream_encoder.h"

#include "platform/base/threads.h"
#include "platform/com/results.h"
#include "platform/media/files/ffmpeg/codecs.h"
#include "platform/media/frames.h"
#include "platform/media/video_file.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <mutex>
#include <optional>

namespace media::files {
namespace {

constexpr int64_t kGroupsAhead = 1;

// One segment after the other. Groups of MPEG pictures are encoded on a thread of their own, while the caller makes the
// next ones; beyond that, callers run several encoders side by side.
class VideoEncoder : public com::Object<IVideoEncoder> {
public:
    HRESULT SetFormat(IKIVVideoFormat* format, int32_t file_type, std::string_view path) override
    {
        coding_ = {};
        const FileKind* const file = FindFileKind(file_type, path);
        HRESULT const result = ReadCoding(format, file ? file->video : AV_CODEC_ID_MPEG2VIDEO, false, coding_);
        // Without a format that was read successfully, BeginSegment refuses to start.
        set_ = Succeeded(result);
        return result;
    }

    HRESULT BeginSegment(std::vector<int64_t> chapters) override
    {
        // Has to come first: tasks of the previous segment may still be reading coding_, which
        // changes next.
        EndSegment();
        coding_.begins = std::move(chapters);
        if (!set_)
            return E_FAIL;
        return com::Guarded([this] {
            // Only one of groups_ and stream_ is set, and Encode goes by that.
            if (IsMpeg12(coding_.codec)) {
                groups_.emplace(coding_, aborted_);
                return S_OK;
            }
            return stream_.emplace().Open(coding_, 1);
        });
    }

    HRESULT Encode(IKIVUncompressedVideoFrame* frame) override
    {
        if (frame && !HasPixels(frame))
            return E_INVALIDARG;
        return com::Guarded([&]() -> HRESULT {
            ComPtr<IKIVUncompressedVideoFrame> const picture(frame);
            if (groups_)
                return AddToGroups(picture);
            if (!stream_)
                return E_FAIL;
            EncodedRun run;
            HRESULT const result = stream_->Encode(picture, run);
            return Succeeded(result) ? StoreFrames(run) : result;
        });
    }

    ComPtr<IKIVCompressedVideoFrame> NextFrame() override
    {
        std::lock_guard lock(mutex_);
        // Null means only that nothing is ready now; more may follow while the worker is busy.
        if (finished_.empty())
            return nullptr;
        auto const frame = std::move(finished_.front());
        finished_.pop_front();
        return frame;
    }

    void EndSegment() override
    {
        // Tasks still queued use groups_ and add to finished_, so they must end before either is
        // cleared. Frames not fetched by then are lost.
        worker_.WaitUntilIdle();
        groups_.reset();
        stream_.reset();
        finished_.clear();
    }

    // Only sets an atomic flag, which the group encoder holds by reference, so it can be called
    // while Encode runs.
    void Abort() override { aborted_ = true; }

private:
    struct Groups {
        Groups(const VideoCoding& coding, const std::atomic<bool>& aborted)
            : encoder(coding, aborted)
            , planner(coding.longest_group)
        {
        }
        // Stands before the budget, which is built from it.
        GroupEncoder encoder;
        BitBudget budget{encoder};
        PictureMaker maker;
        GroupPlanner planner;
        // Counts frames on the caller's thread, while encoded counts pictures on the worker, so
        // neither needs a lock.
        int64_t added = 0;
        int64_t encoded = 0;
        std::atomic<HRESULT> result = S_OK;
    };

    HRESULT AddToGroups(const ComPtr<IKIVUncompressedVideoFrame>& frame)
    {
        Groups& groups = *groups_;
        // A null frame cuts off the last group and, thanks to the short circuit, is not counted.
        // With 250 in begins, frame 250 opens a new group however short the one before is.
        if (!frame || std::ranges::binary_search(coding_.begins, groups.added++))
            EncodeGroups(groups.planner.Cut());
        if (frame) {
            Picture picture = groups.maker.Make(frame, coding_);
            // Finishes the picture here on the caller's thread, so that the worker has only the
            // encoding to do.
            picture.frame.get();
            EncodeGroups(groups.planner.Add(std::move(picture)));
        } else {
            // After the null frame everything is encoded, so the result is final and NextFrame can
            // fetch all that is left.
            worker_.WaitUntilIdle();
        }
        return groups.result;
    }

    void EncodeGroups(std::vector<Pictures> groups)
    {
        for (auto& pictures : groups) {
            worker_.Add([this, pictures = std::move(pictures)] {
                // After a failure the remaining groups do nothing, which also preserves that first
                // result.
                if (Succeeded(groups_->result))
                    groups_->result = com::Guarded([&] { return EncodeGroup(pictures); });
            });
        }
    }

    HRESULT EncodeGroup(const Pictures& pictures)
    {
        // With a single worker, each group is planned after the real size of the one before has
        // been reported.
        auto limits = groups_->budget.Plan(pictures.size());
        EncodedRun run;
        if (HRESULT const result = groups_->encoder.Encode(pictures, limits, run); Failed(result))
            return result;
        groups_->budget.Finished(Bits(run), limits.quantizer);
        // The count of pictures encoded so far numbers this run, so stamps continue from group to
        // group.
        Stamp(run, groups_->encoded, coding_);
        groups_->encoded += std::ssize(run);
        return StoreFrames(run);
    }

    HRESULT StoreFrames(const EncodedRun& run)
    {
        double const frame_ms = 1000 / coding_.FramesASecond();
        for (auto& picture : run) {
            auto const frame = com::Create<CKIVCompressedVideoFrame>();
            if (HRESULT const result = frame->Allocate(picture.packet->size); Failed(result))
                return result;
            std::memcpy(frame->Buffer(), picture.packet->data, picture.packet->size);
            // Stamps count frames until here. At 25 frames a second a frame lasts 40 ms, so
            // picture 10 gets 400 ms.
            frame->SetTimeStamp(picture.packet->pts * frame_ms);
            frame->SetDuration(frame_ms);
            frame->SetPictureType(picture.type);
            // In ticks of 1/90000 s, the unit in which a passed track subtracts it: one frame of
            // 40 ms gives 40 * 90 = 3600.
            frame->SetDecodeLead(
                static_cast<int32_t>(std::lround((picture.packet->pts - picture.packet->dts) * frame_ms * 90)));
            // Held only for the push, so NextFrame does not wait while pictures are copied.
            std::lock_guard lock(mutex_);
            finished_.push_back(frame);
        }
        return S_OK;
    }

    std::atomic<bool> aborted_ = false;
    bool set_ = false;
    VideoCoding coding_;
    std::optional<Groups> groups_;
    std::optional<StreamEncoder> stream_;
    std::mutex mutex_;
    std::deque<ComPtr<IKIVCompressedVideoFrame>> finished_;
    base::TaskQueue worker_{1, kGroupsAhead}; // ends first, while all it works with is there
};

}

com::ServedClass EncoderClass()
{
    return com::Serve<VideoEncoder>(CVideoEncoder::Clsid, "CVideoEncoder");
}

}
