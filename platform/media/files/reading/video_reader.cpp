#include "video_reader.h"

#include "platform/media/files/ffmpeg/versions.h"

#include <algorithm>
#include <cmath>
#include <thread>

extern "C" {
#include <libavutil/pixdesc.h>
}

namespace media::files {
namespace {

// Times that differ by less are equal.
constexpr double kSame = 0.5; // ms
// Within this distance decoding on is quicker than seeking to a key frame.
constexpr double kNearAhead = 1000; // ms
constexpr double kMostMissing = 500; // ms
constexpr int64_t kMostPixels = int64_t(1) << 27;
constexpr int kMostThreads = 8;

// Old versions of x264 wrote pictures whose colours are as fine as their light in a way of their own. A decoder has to
// know the version, and only the first packet names it.
bool NeedsFirstPacket(const AVCodecParameters& pictures)
{
    const AVPixFmtDescriptor* const format = av_pix_fmt_desc_get(AVPixelFormat(pictures.format));
    return pictures.codec_id == AV_CODEC_ID_H264 && format && format->nb_components > 1 && format->log2_chroma_w == 0;
}

}

VideoReader::VideoReader(Input& input, int stream)
    : input_(input)
    , stream_(stream)
    , usual_length_(input.UsualLength(stream))
    , key_frames_(input, stream)
    , converter_(input.Context(), input.Stream(stream))
{
}

// Gives an error of FFmpeg's.
int VideoReader::OpenDecoder(int threads)
{
    AVStream const& stream = input_.Stream(stream_);
    const AVCodec* const codec = avcodec_find_decoder(stream.codecpar->codec_id);
    decoder_.reset(avcodec_alloc_context3(codec));
    if (!decoder_ || avcodec_parameters_to_context(decoder_.get(), stream.codecpar) < 0)
        return AVERROR(ENOMEM);
    decoder_->pkt_timebase = stream.time_base;
    decoder_->thread_count = threads;
    decoder_->max_pixels = kMostPixels;
    picture_memory_.ServeTo(*decoder_);
    return avcodec_open2(decoder_.get(), codec, nullptr);
}

HRESULT VideoReader::Open(int threads)
{
    int error =
        OpenDecoder(std::clamp<int>(threads > 0 ? threads : std::thread::hardware_concurrency(), 1, kMostThreads));
    if (error == AVERROR(EAGAIN)) // the system has no more threads
        error = OpenDecoder(1);
    if (error < 0)
        return ToResult(error, kFileNotReadable);
    if (HRESULT const result = key_frames_.Open(); Failed(result))
        return result;
    input_.Select({stream_});
    if (input_.HasTimeStamps() && !NeedsFirstPacket(*input_.Stream(stream_).codecpar))
        return S_OK;
    StartAt(0);
    // Pictures that only say when they are decoded come out late by what the decoder is ahead.
    if (next_ && next_->frame->pts == AV_NOPTS_VALUE && next_->begin > 0) {
        delay_ = std::min(next_->begin, Ahead());
        StartAt(delay_);
    }
    return S_OK;
}

// How much later than it is decoded a picture is shown, unless others lie between.
double VideoReader::Ahead() const
{
    return input_.Stream(stream_).codecpar->video_delay * usual_length_;
}

// Decodes the next picture, whatever its time; false at the end.
bool VideoReader::Decode(Picture& picture)
{
    FrameHandle frame = feed_.Decode(*decoder_);
    picture_memory_.Check();
    if (picture_memory_.TakeConcealed())
        input_.NoteDamage();
    if (!frame)
        return false;
    // A single missing stamp is better made up from the picture before than guessed from the order of decoding.
    has_stamps_ = has_stamps_ || frame->pts != AV_NOPTS_VALUE;
    int64_t const stamp = has_stamps_ && next_ ? frame->pts : frame->best_effort_timestamp;
    double const length =
        DurationOf(*frame) > 0 ? DurationOf(*frame) * av_q2d(input_.Stream(stream_).time_base) * 1000 : usual_length_;
    double const earliest = next_ ? next_->begin + kSame : -HUGE_VAL;
    picture.begin = stamp == AV_NOPTS_VALUE ? end_ : std::max(input_.ToMs(stamp, stream_) - delay_, earliest);
    picture.end = picture.begin + length;
    end_ = picture.end;
    // The last picture of a recording that stopped amid it is left out.
    bool const is_last = PictureMemory::MayBeUnfinished(*frame);
    if (is_last && next_ && (feed_.EndsUnfinished() || picture_memory_.HasUnfinished()))
        return Decode(picture);
    picture.frame = std::move(frame);
    return true;
}

// The last picture also stays for those that the track counts, but of which too little was recorded.
double VideoReader::EndOfLast() const
{
    double const end = next_->end + input_.StillAtEnd();
    auto const track = std::ranges::find(input_.Video(), stream_, &Track::stream);
    double const missing = track == input_.Video().end() ? 0 : track->end - end;
    return missing > 0 && missing < kMostMissing ? track->end : end;
}

void VideoReader::Advance()
{
    before_ = next_ && after_ && IsInterlaced(*after_->frame) ? std::move(next_->frame) : nullptr;
    next_ = std::move(after_);
    after_.reset();
    Picture picture;
    if (!Decode(picture)) {
        if (next_)
            next_->end = EndOfLast();
        return;
    }
    if (next_)
        next_->end = picture.begin;
    after_ = std::move(picture);
}

// Starts afresh at a place from which decoding works, found by the time stamps of the file.
void VideoReader::StartAt(double stamp)
{
    avcodec_flush_buffers(decoder_.get());
    key_frames_.Seek(stamp);
    PacketHandle first = NewPacket();
    feed_.Start(key_frames_.ReadKeyFrame(*first) ? std::move(first) : nullptr);
    next_.reset();
    after_.reset();
    end_ = 0;
    Advance();
    Advance();
}

void VideoReader::Seek(double ms, SeekMode mode)
{
    bool const near = mode == SeekMode::Exact && next_ && next_->begin <= ms + kSame && ms < next_->begin + kNearAhead;
    if (!near)
        StartBefore(ms);
    if (mode == SeekMode::Exact)
        SkipTo(ms);
    if (mode == SeekMode::NearestKeyFrame && next_ && next_->begin < ms)
        GoToNearerKeyFrame(ms);
}

void VideoReader::StartBefore(double ms)
{
    key_frames_.StartBefore(ms + delay_, [this](double stamp) {
        StartAt(stamp);
        // Of a track without presentation times the last pictures come out without a right one. Counted on from the key
        // frame before they get it.
        bool const is_timed = next_ && (next_->frame->pts != AV_NOPTS_VALUE || !feed_.HasEnded());
        return is_timed ? next_->begin + delay_ : HUGE_VAL;
    });
}

// From the key frame before that time on to the one behind it, if that is nearer.
void VideoReader::GoToNearerKeyFrame(double ms)
{
    double const before = next_->begin;
    double const limit = ms + (ms - before);
    SkipTo(ms);
    while (next_ && next_->begin < limit && !(IsKeyFrame(*next_->frame) && next_->begin > before))
        Advance();
    if (!next_ || next_->begin >= limit)
        StartBefore(before);
}

void VideoReader::SkipTo(double ms)
{
    while (next_ && next_->end <= ms + kSame)
        Advance();
}

void VideoReader::Pass(const std::function<bool(double begin, double end)>& is_over)
{
    while (next_ && after_ && is_over(next_->begin, next_->end))
        Advance();
}

HRESULT VideoReader::Read(IKIVVideoFrameTransform* format, bool keeps_fields, ComPtr<IKIVUncompressedVideoFrame>& frame)
{
    frame.Reset();
    if (!next_)
        return S_OK;
    const AVFrame& decoded = *next_->frame;
    FrameHandle whole;
    if (IsInterlaced(decoded) && !keeps_fields)
        whole = deinterlacer_.Convert(before_.get(), decoded, after_ ? after_->frame.get() : nullptr);
    const AVFrame& picture = whole ? *whole : decoded;
    frame = format ? converter_.ConvertInto(*format, picture) : converter_.Convert(picture);
    if (!frame)
        return kFormatNotSupported;
    frame->SetTimeStamp(next_->begin);
    frame->SetDuration(next_->end - next_->begin);
    Advance();
    return S_OK;
}

}
