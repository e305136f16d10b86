#include "sound_decoder.h"

#include "platform/media/video_file.h"

#include <algorithm>
#include <cmath>

extern "C" {
#include <libavutil/intreadwrite.h>
#include <libavutil/samplefmt.h>
}

namespace media::files {
namespace {

// After a jump a decoder needs what came before to give the right sound.
constexpr double kWarmUp = 0.25; // s
// The position is taken from this many blocks together: single time stamps may be wrong, and the first blocks missing.
constexpr size_t kBlocksForPosition = 15;
// Time stamps that differ from the count of samples by less are rounded or late; by more, sound is missing there.
constexpr double kLeastGap = 0.05; // s
// DVDs tell exactly when each block begins, also where recordings meet.
constexpr double kLeastGapOnDvd = 0.002; // s
constexpr int64_t kLargestVorbisBlock = 4096; // samples that come out

SoundKind KindOf(const AVFrame& frame)
{
    return {static_cast<AVSampleFormat>(frame.format), frame.sample_rate, frame.ch_layout};
}

// Since FFmpeg 7 a Vorbis decoder also hands out the block that only prepares the next one.
bool OnlyPrepares(const AVFrame& frame)
{
    const AVFrameSideData* const skipped = av_frame_get_side_data(&frame, AV_FRAME_DATA_SKIP_SAMPLES);
    return skipped && AV_RL32(skipped->data) >= static_cast<uint32_t>(frame.nb_samples);
}

FrameHandle Cut(FrameHandle frame, int64_t skipped)
{
    if (skipped <= 0)
        return frame;
    int const count = frame->nb_samples - static_cast<int>(skipped);
    FrameHandle rest = NewSound(KindOf(*frame), count);
    av_samples_copy(rest->extended_data, frame->extended_data, 0, static_cast<int>(skipped), count,
        frame->ch_layout.nb_channels, static_cast<AVSampleFormat>(frame->format));
    return rest;
}

}

HRESULT SoundDecoder::Open()
{
    AVStream const& stream = input_.Stream(stream_);
    const AVCodec* const codec = avcodec_find_decoder(stream.codecpar->codec_id);
    decoder_.reset(avcodec_alloc_context3(codec));
    if (!decoder_ || avcodec_parameters_to_context(decoder_.get(), stream.codecpar) < 0)
        return E_OUTOFMEMORY;
    decoder_->pkt_timebase = stream.time_base;
    // Of a short Ogg file it would cut off too much at the end.
    if (IsOggVorbis())
        decoder_->flags2 |= AV_CODEC_FLAG2_SKIP_MANUAL;
    if (int const error = avcodec_open2(decoder_.get(), codec, nullptr); error < 0)
        return ToResult(error, kFileNotReadable);
    input_.Select({stream_});

    StartAt(0);
    if (ahead_.size() > 2 && HasCoarseStamps() && ahead_[1].frame->nb_samples == ahead_[2].frame->nb_samples)
        grid_ = Grid{ahead_[1].begin, ahead_[1].frame->nb_samples};
    return kind_.rate > 0 ? S_OK : kFileNotReadable;
}

bool SoundDecoder::IsOggVorbis() const
{
    return input_.Stream(stream_).codecpar->codec_id == AV_CODEC_ID_VORBIS &&
        input_.Context().iformat->name == std::string_view("ogg");
}

// A Vorbis file mixes blocks of two sizes.
bool SoundDecoder::HasCoarseStamps() const
{
    AVStream const& stream = input_.Stream(stream_);
    return int64_t(stream.time_base.num) * kind_.rate > stream.time_base.den &&
        stream.codecpar->codec_id != AV_CODEC_ID_VORBIS;
}

FrameHandle SoundDecoder::Decode()
{
    if (after_)
        return std::move(after_);
    while (FrameHandle frame = feed_.Decode(*decoder_)) {
        bool const is_heard = frame->nb_samples > 0 && !OnlyPrepares(*frame);
        frame = is_heard ? ConvertToTrackFormat(std::move(frame)) : nullptr;
        if (frame)
            return frame;
    }
    return nullptr;
}

// The first block says what the track is; should that change on the way, the rest is converted. Nothing while a
// conversion begins.
FrameHandle SoundDecoder::ConvertToTrackFormat(FrameHandle frame)
{
    SoundKind const kind = KindOf(*frame);
    if (kind_.rate == 0 || kind == kind_) {
        converter_.reset();
        return frame;
    }
    if (!converter_ || !(kind == converted_)) {
        converter_.emplace(kind, kind_);
        converted_ = kind;
    }
    FrameHandle converted = converter_->Convert(frame.get());
    if (converted)
        converted->best_effort_timestamp = frame->best_effort_timestamp;
    return converted;
}

int64_t SoundDecoder::NumberOf(const AVFrame& frame, int64_t otherwise) const
{
    if (frame.best_effort_timestamp == AV_NOPTS_VALUE)
        return otherwise;
    return std::llround(input_.ToMs(frame.best_effort_timestamp, stream_) * kind_.rate / 1000);
}

void SoundDecoder::StartAt(int64_t sample)
{
    input_.Seek(stream_, sample * 1000.0 / std::max(kind_.rate, 1));
    avcodec_flush_buffers(decoder_.get());
    feed_.Start(input_.ReadNext());
    converter_.reset();
    after_.reset();
    ahead_.clear();
    decoded_ = 0;

    std::vector<int64_t> ends;
    while (ahead_.size() < kBlocksForPosition) {
        FrameHandle frame = Decode();
        if (!frame)
            break;
        if (kind_.rate == 0)
            kind_ = KindOf(*frame);
        int64_t const begin = NumberOf(*frame, decoded_);
        for (int64_t& end : ends)
            end += frame->nb_samples;
        ends.push_back(begin + frame->nb_samples);
        decoded_ = begin + frame->nb_samples;
        ahead_.push_back({std::move(frame), begin});
    }
    if (ahead_.empty())
        return;

    std::ranges::nth_element(ends, ends.begin() + ends.size() / 2);
    decoded_ = ends[ends.size() / 2];
    if (grid_ && sample > 0)
        decoded_ = grid_->first + std::llround(double(decoded_ - grid_->first) / grid_->size) * grid_->size;
    int64_t begin = decoded_;
    for (auto piece = ahead_.rbegin(); piece != ahead_.rend(); ++piece)
        piece->begin = begin -= piece->frame->nb_samples;
    // A track that begins within a rounding begins at once. The time stamps of a short Ogg file, which has a single
    // page, are late by its first block.
    bool const is_rounded = sample == 0 && std::abs(begin) < kind_.rate / 1000;
    if (is_rounded || (IsOggVorbis() && begin > 0 && begin <= kLargestVorbisBlock)) {
        for (auto& piece : ahead_)
            piece.begin -= begin;
        decoded_ -= begin;
    }
}

void SoundDecoder::Seek(int64_t sample)
{
    auto const warm_up = static_cast<int64_t>(kWarmUp * kind_.rate);
    int64_t const passed = next_;
    next_ = std::max<int64_t>(sample, 0);
    if (next_ >= passed && next_ < passed + 4 * warm_up)
        return;
    for (int64_t back = warm_up;; back *= 4) {
        StartAt(std::max<int64_t>(next_ - back, 0));
        if (next_ <= back || (!ahead_.empty() && ahead_.front().begin <= next_ - warm_up / 2))
            return;
    }
}

bool SoundDecoder::IsGap(int64_t sample, int64_t stamped) const
{
    double const least = input_.IsFilm() ? kLeastGapOnDvd : kLeastGap;
    return std::abs(double(stamped - sample)) > least * kind_.rate;
}

// False at the end.
bool SoundDecoder::DecodeNext()
{
    FrameHandle frame = Decode();
    if (!frame)
        return false;
    int64_t const stamped = NumberOf(*frame, decoded_);
    int64_t const stamped_end = stamped + frame->nb_samples;
    // The next block must agree: a single wrong time stamp moves nothing.
    if (IsGap(decoded_, stamped)) {
        after_ = Decode();
        if (!after_ || !IsGap(stamped_end, NumberOf(*after_, stamped_end)))
            decoded_ = stamped;
    }
    int64_t const begin = decoded_;
    decoded_ += frame->nb_samples;
    ahead_.push_back({std::move(frame), begin});
    return true;
}

FrameHandle SoundDecoder::Read()
{
    while (!ahead_.empty() || DecodeNext()) {
        Piece& piece = ahead_.front();
        if (piece.begin > next_) {
            auto const count = static_cast<int32_t>(std::min<int64_t>(piece.begin - next_, kind_.rate));
            FrameHandle silence = NewSound(kind_, count);
            av_samples_set_silence(silence->extended_data, 0, count, kind_.layout.nb_channels, kind_.format);
            next_ += count;
            return silence;
        }
        int64_t const skipped = next_ - piece.begin;
        bool const passed = piece.End() <= next_;
        FrameHandle frame = std::move(piece.frame);
        ahead_.pop_front();
        if (passed)
            continue;
        next_ += frame->nb_samples - skipped;
        return Cut(std::move(frame), skipped);
    }
    return nullptr;
}

}
