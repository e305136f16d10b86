#include "group_encoder.h"

#include "repeated_picture.h"

#include "platform/media/video_file.h"

#include <algorithm>
#include <cmath>

extern "C" {
#include <libavutil/opt.h>
}

namespace media::files {
namespace {

constexpr int kWorstQuantizer = 31;
constexpr size_t kStillsKept = 8;
// How full a player's buffer is when a group begins, at least.
constexpr double kBufferAtStart = 0.9;

// Frames of one content share their picture.
std::vector<FrameHandle> ToPictures(const Frames& frames, const VideoCoding& coding)
{
    std::vector<FrameHandle> pictures;
    for (size_t i = 0; i < frames.size(); i++) {
        bool const repeated = i > 0 && frames[i]->ContentId() == frames[i - 1]->ContentId();
        pictures.push_back(repeated ? Share(*pictures.back()) : ToPicture(frames[i], coding));
    }
    return pictures;
}

}

bool IsStill(const Frames& frames)
{
    return std::ranges::all_of(frames, [&](auto& frame) { return frame->ContentId() == frames.front()->ContentId(); });
}

int64_t GroupEncoder::UsualBits(size_t frames) const
{
    return static_cast<int64_t>(coding_.bitrate * frames / coding_.FramesASecond());
}

int64_t GroupEncoder::MostBits(size_t frames) const
{
    return static_cast<int64_t>(coding_.largest_bitrate * frames / coding_.FramesASecond());
}

HRESULT GroupEncoder::Encode(const Frames& frames, Limits& limits, EncodedRun& run)
{
    if (coding_.codec == AV_CODEC_ID_MPEG2VIDEO && frames.size() >= kShortestStill && IsStill(frames))
        return EncodeStill(frames, run);

    auto const pictures = ToPictures(frames, coding_);
    return EncodeWithin(
        limits, [&](int quantizer, EncodedRun& run) { return EncodeOnce(pictures, quantizer, run); }, run);
}

HRESULT GroupEncoder::EncodeStill(const Frames& frames, EncodedRun& run)
{
    std::shared_ptr<Still> const still = FindStill(frames.front());
    std::call_once(still->once, [&] {
        std::vector<FrameHandle> picture;
        picture.push_back(ToPicture(still->frame, coding_));
        // It must do for the shortest group, too.
        auto const attempt = [&](int quantizer, EncodedRun& run) {
            HRESULT const result = EncodeOnce(picture, quantizer, run);
            while (run.size() < kShortestStill)
                run.push_back(RepeatedPicture(coding_, static_cast<int32_t>(run.size())));
            return result;
        };
        Limits limits{UsualBits(kShortestStill)};
        still->result = EncodeWithin(limits, attempt, still->run);
    });
    if (Failed(still->result))
        return still->result;

    for (auto& picture : still->run)
        run.push_back(picture.Copy());
    while (run.size() < frames.size())
        run.push_back(RepeatedPicture(coding_, static_cast<int32_t>(run.size())));
    return S_OK;
}

std::shared_ptr<GroupEncoder::Still> GroupEncoder::FindStill(const ComPtr<IKIVUncompressedVideoFrame>& frame)
{
    std::lock_guard lock(mutex_);
    auto const known =
        std::ranges::find_if(stills_, [&](auto& still) { return still->frame->ContentId() == frame->ContentId(); });
    if (known != stills_.end())
        return *known;

    stills_.push_back(std::make_shared<Still>(frame));
    if (stills_.size() > kStillsKept)
        stills_.pop_front();
    return stills_.back();
}

// Looks for the best quantizer that keeps within the limits. A group that stays well below them gets a better one, too.
HRESULT GroupEncoder::EncodeWithin(Limits& limits, const Attempt& attempt, EncodedRun& run) const
{
    constexpr double kWellUsed = 0.7;
    int too_good = kBestQuantizer - 1;
    int good = kWorstQuantizer + 1;
    for (int quantizer = limits.quantizer; too_good + 1 < good;) {
        EncodedRun attempted;
        if (HRESULT const result = attempt(quantizer, attempted); Failed(result))
            return result;
        double const use = double(Bits(attempted)) / limits.most_bits;
        // The bits fall a little slower than the quantizer grows.
        int const fitting = static_cast<int>(std::ceil(quantizer * std::clamp(std::pow(use, 1.1), 0.05, 20.0)));
        bool const fits = use <= 1 && FitsBuffer(attempted);
        if (fits || quantizer == kWorstQuantizer) {
            good = quantizer;
            run = std::move(attempted);
            if (use > kWellUsed)
                break;
        } else {
            too_good = quantizer;
        }
        quantizer = std::clamp(fitting, too_good + 1, std::max(good - 1, too_good + 1));
    }
    limits.quantizer = good;
    return S_OK;
}

HRESULT GroupEncoder::EncodeOnce(const std::vector<FrameHandle>& pictures, int quantizer, EncodedRun& run) const
{
    CodecHandle const encoder = NewVideoEncoder(coding_);
    encoder->thread_count = 1;
    encoder->flags |= AV_CODEC_FLAG_CLOSED_GOP | AV_CODEC_FLAG_QSCALE;
    encoder->global_quality = quantizer * FF_QP2LAMBDA;
    // We watch over the buffer ourselves, over all groups.
    encoder->rc_initial_buffer_occupancy = encoder->rc_buffer_size;
    encoder->rc_max_available_vbv_use = 1;
    av_opt_set_int(encoder->priv_data, "sc_threshold", 1'000'000'000, 0);
    if (int const error = avcodec_open2(encoder.get(), nullptr, nullptr); error < 0)
        return ToResult(error, kFormatNotSupported);

    for (size_t i = 0; i <= pictures.size(); i++) {
        FrameHandle const picture = i < pictures.size() ? Share(*pictures[i]) : nullptr;
        if (picture) {
            picture->pts = static_cast<int64_t>(i);
            picture->quality = encoder->global_quality;
        }
        if (int const error = avcodec_send_frame(encoder.get(), picture.get()); error < 0)
            return ToResult(error, kEncodingFailed);
        if (HRESULT const result = TakeEncoded(*encoder, run); Failed(result))
            return result;
    }
    return run.size() == pictures.size() ? S_OK : kEncodingFailed;
}

// A player's buffer fills at the largest rate and gives each picture away at once. It must never run dry, and be as
// full at the group's end as at its start, for the next group relies on that.
bool GroupEncoder::FitsBuffer(const EncodedRun& run) const
{
    double const size = kDvdBuffer;
    double const gain = coding_.largest_bitrate / coding_.FramesASecond();
    double level = size * kBufferAtStart;
    for (auto& picture : run) {
        level -= picture.packet->size * 8.0;
        if (level < 0)
            return false;
        level = std::min(level + gain, size);
    }
    return level >= size * kBufferAtStart || run.size() < kShortestStill;
}

GroupEncoder::Limits BitBudget::Plan(size_t frames)
{
    int64_t const usual = encoder_.UsualBits(frames);
    int64_t const saved = std::max<int64_t>(saved_, 0);
    int64_t const planned =
        std::max(std::min(usual + saved, encoder_.MostBits(frames)), encoder_.UsualBits(kShortestStill));
    saved_ += usual - planned;
    planned_.push_back(planned);
    return {planned, quantizer_};
}

void BitBudget::Finished(int64_t bits, int quantizer)
{
    saved_ += planned_.front() - bits;
    planned_.pop_front();
    quantizer_ = quantizer;
}

std::vector<Frames> GroupPlanner::Add(ComPtr<IKIVUncompressedVideoFrame> frame)
{
    std::vector<Frames> groups;
    bool const repeated = !waiting_.empty() && waiting_.back()->ContentId() == frame->ContentId();
    if (!repeated) {
        if (equal_ >= kShortestStill)
            Take(waiting_.size(), groups);
        equal_ = 0;
    }
    waiting_.push_back(std::move(frame));
    equal_++;
    // A few frames before it are not worth a group either and stay with it.
    if (equal_ == kShortestStill && waiting_.size() >= 2 * kShortestStill)
        Take(waiting_.size() - equal_, groups);
    // A full group may go once what follows is enough for another.
    if (waiting_.size() >= 2 * longest_) {
        groups.emplace_back(waiting_.begin(), waiting_.begin() + longest_);
        waiting_.erase(waiting_.begin(), waiting_.begin() + longest_);
    }
    return groups;
}

std::vector<Frames> GroupPlanner::Cut()
{
    std::vector<Frames> groups;
    Take(waiting_.size(), groups);
    equal_ = 0;
    return groups;
}

// Takes the first frames out, in groups of about the same size.
void GroupPlanner::Take(size_t frames, std::vector<Frames>& groups)
{
    auto const begin = waiting_.begin();
    size_t const count = (frames + longest_ - 1) / longest_;
    for (size_t i = 0; i < count; i++)
        groups.emplace_back(begin + frames * i / count, begin + frames * (i + 1) / count);
    waiting_.erase(begin, begin + frames);
}

}
