#include "group_encoder.h"

#include "repeated_picture.h"

#include "platform/media/video_file.h"

#include <algorithm>
#include <cmath>

namespace media::files {
namespace {

constexpr int kWorstQuantizer = 31;
constexpr size_t kStillsKept = 8;
// How full a player's buffer is when a group begins, at least.
constexpr double kBufferAtStart = 0.9;

}

bool IsStill(const Pictures& pictures)
{
    return std::ranges::all_of(
        pictures, [&](uint64_t content) { return content == pictures.front().content; }, &Picture::content);
}

int64_t GroupEncoder::UsualBits(size_t frames) const
{
    return static_cast<int64_t>(coding_.bitrate * frames / coding_.FramesASecond());
}

int64_t GroupEncoder::MostBits(size_t frames) const
{
    return static_cast<int64_t>(coding_.largest_bitrate * frames / coding_.FramesASecond());
}

HRESULT GroupEncoder::Encode(const Pictures& pictures, Limits& limits, EncodedRun& run)
{
    if (coding_.codec == AV_CODEC_ID_MPEG2VIDEO && pictures.size() >= kShortestStill && IsStill(pictures))
        return EncodeStill(pictures, run);
    return EncodeWithin(
        limits, [&](int quantizer, EncodedRun& run) { return EncodeOnce(pictures, quantizer, run); }, run);
}

HRESULT GroupEncoder::EncodeStill(const Pictures& pictures, EncodedRun& run)
{
    std::shared_ptr<Still> const still = FindStill(pictures.front());
    std::call_once(still->once, [&] {
        // It must do for the shortest group, too.
        auto const attempt = [&](int quantizer, EncodedRun& run) {
            HRESULT const result = EncodeOnce({&still->picture, 1}, quantizer, run);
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
    while (run.size() < pictures.size())
        run.push_back(RepeatedPicture(coding_, static_cast<int32_t>(run.size())));
    return S_OK;
}

std::shared_ptr<GroupEncoder::Still> GroupEncoder::FindStill(const Picture& picture)
{
    std::lock_guard lock(mutex_);
    auto const known =
        std::ranges::find_if(stills_, [&](auto& still) { return still->picture.content == picture.content; });
    if (known != stills_.end())
        return *known;

    stills_.push_back(std::make_shared<Still>(picture));
    if (stills_.size() > kStillsKept)
        stills_.pop_front();
    return stills_.back();
}

// Looks for a good quantizer that keeps within the limits. A group that stays far below them gets a better one, too.
// What a group leaves over is not lost: the next ones may spend it, and begin with a better quantizer.
HRESULT GroupEncoder::EncodeWithin(Limits& limits, const Attempt& attempt, EncodedRun& run) const
{
    constexpr double kWellUsed = 0.4;
    constexpr double kAimedAt = 0.85;
    // The bits fall a little slower than the quantizer grows.
    auto const fitting = [](int quantizer, double use) {
        return static_cast<int>(std::ceil(quantizer * std::clamp(std::pow(use, 1.1), 0.05, 20.0)));
    };
    int too_good = kBestQuantizer - 1;
    int good = kWorstQuantizer + 1;
    for (int quantizer = limits.quantizer; too_good + 1 < good;) {
        EncodedRun attempted;
        if (HRESULT const result = attempt(quantizer, attempted); Failed(result))
            return result;
        double const use = double(Bits(attempted)) / limits.most_bits;
        bool const fits = use <= 1 && FitsBuffer(attempted);
        if (fits || quantizer == kWorstQuantizer) {
            good = quantizer;
            // Halfway, since one group says little about the next.
            limits.quantizer =
                std::clamp((quantizer + fitting(quantizer, use / kAimedAt) + 1) / 2, kBestQuantizer, kWorstQuantizer);
            run = std::move(attempted);
            if (use > kWellUsed)
                break;
        } else {
            too_good = quantizer;
        }
        quantizer = std::clamp(fitting(quantizer, use), too_good + 1, std::max(good - 1, too_good + 1));
    }
    return S_OK;
}

HRESULT GroupEncoder::EncodeOnce(std::span<const Picture> pictures, int quantizer, EncodedRun& run) const
{
    CodecHandle const encoder = NewVideoEncoder(coding_);
    encoder->thread_count = 1;
    encoder->flags |= AV_CODEC_FLAG_QSCALE;
    encoder->global_quality = quantizer * FF_QP2LAMBDA;
    // B pictures save bits and cost time. Where the best quality is to be had there are bits enough, and between
    // pictures that fade into each other they don't even save any.
    if (quantizer == kBestQuantizer)
        encoder->max_b_frames = 0;
    // We watch over the buffer ourselves, over all groups.
    encoder->rc_initial_buffer_occupancy = encoder->rc_buffer_size;
    encoder->rc_max_available_vbv_use = 1;
    CloseGroups(*encoder);
    if (int const error = avcodec_open2(encoder.get(), nullptr, nullptr); error < 0)
        return ToResult(error, kFormatNotSupported);

    for (size_t i = 0; i <= pictures.size(); i++) {
        if (abandoned_)
            return E_ABORT;
        FrameHandle const picture = i < pictures.size() ? Share(*pictures[i].frame.get()) : nullptr;
        if (picture) {
            picture->pts = static_cast<int64_t>(i);
            picture->quality = encoder->global_quality;
        }
        int const error = avcodec_send_frame(encoder.get(), picture.get());
        if (error == -1) // without a reason: it found no memory for its own pictures
            return E_OUTOFMEMORY;
        if (error < 0)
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

std::vector<Pictures> GroupPlanner::Add(Picture picture)
{
    std::vector<Pictures> groups;
    bool const repeated = !waiting_.empty() && waiting_.back().content == picture.content;
    if (!repeated) {
        if (equal_ >= kShortestStill)
            Take(waiting_.size(), groups);
        equal_ = 0;
    }
    waiting_.push_back(std::move(picture));
    equal_++;
    // A few frames before it are not worth a group either and stay with it.
    if (equal_ == kShortestStill && waiting_.size() >= 2 * kShortestStill)
        Take(waiting_.size() - equal_, groups);
    // A full group may go once what follows is enough for another.
    if (waiting_.size() >= 2 * longest_) {
        Take(longest_, groups);
    }
    return groups;
}

std::vector<Pictures> GroupPlanner::Cut()
{
    std::vector<Pictures> groups;
    Take(waiting_.size(), groups);
    equal_ = 0;
    return groups;
}

// Takes the first pictures out, in groups of about the same size.
void GroupPlanner::Take(size_t count, std::vector<Pictures>& groups)
{
    auto const begin = std::make_move_iterator(waiting_.begin());
    size_t const parts = (count + longest_ - 1) / longest_;
    for (size_t i = 0; i < parts; i++)
        groups.emplace_back(begin + count * i / parts, begin + count * (i + 1) / parts);
    waiting_.erase(waiting_.begin(), waiting_.begin() + count);
}

}
