#include "key_frames.h"

#include "platform/media/video_file.h"

#include <algorithm>

namespace media::files {
namespace {

constexpr double kLookBack = 1000; // ms
// Key frames usually lie closer together.
constexpr double kLongGroup = 15'000; // ms
// Times that differ by less are equal.
constexpr double kSame = 0.5; // ms
// Less than the finest time stamp tells apart; keeps rounding from leading to the packet before.
constexpr double kTick = 0.01; // ms

// Where a picture refers to others that they never got, their decoders make those up.
bool DecodesFromAnywhere(AVCodecID codec)
{
    constexpr AVCodecID kSuch[] = {AV_CODEC_ID_HEVC, AV_CODEC_ID_MPEG4, AV_CODEC_ID_MSMPEG4V1, AV_CODEC_ID_MSMPEG4V2,
        AV_CODEC_ID_MSMPEG4V3, AV_CODEC_ID_WMV1, AV_CODEC_ID_WMV2, AV_CODEC_ID_WMV3, AV_CODEC_ID_VC1, AV_CODEC_ID_H263,
        AV_CODEC_ID_H263P, AV_CODEC_ID_FLV1, AV_CODEC_ID_RV30, AV_CODEC_ID_RV40, AV_CODEC_ID_VP9, AV_CODEC_ID_THEORA};
    return std::ranges::find(kSuch, codec) != std::end(kSuch);
}

// A decoder asks for a picture's memory once it knows that it will decode it. Without memory it leaves it at that.
int NoteKeyFrame(AVCodecContext* decoder, AVFrame*, int)
{
    *static_cast<bool*>(decoder->opaque) = true;
    return AVERROR_EXIT;
}

}

HRESULT KeyFrames::Open()
{
    AVStream const& stream = input_.Stream(stream_);
    if (!DecodesFromAnywhere(stream.codecpar->codec_id))
        return S_OK;
    const AVCodec* const codec = avcodec_find_decoder(stream.codecpar->codec_id);
    judge_.reset(avcodec_alloc_context3(codec));
    if (!judge_ || avcodec_parameters_to_context(judge_.get(), stream.codecpar) < 0)
        return E_OUTOFMEMORY;
    judge_->thread_count = 1;
    judge_->skip_frame = AVDISCARD_NONKEY;
    judge_->opaque = &is_key_frame_;
    judge_->get_buffer2 = NoteKeyFrame;
    int const error = avcodec_open2(judge_.get(), codec, nullptr);
    return error < 0 ? ToResult(error, kFileNotReadable) : S_OK;
}

void KeyFrames::Seek(double ms)
{
    from_beginning_ = ms <= 0;
    input_.Seek(stream_, ms, lacks_marks_);
    if (judge_)
        avcodec_flush_buffers(judge_.get());
}

HRESULT KeyFrames::Read(AVPacket& packet)
{
    HRESULT const result = input_.Read(packet);
    if (result != S_OK || !judge_)
        return result;
    is_key_frame_ = false;
    int const error = avcodec_send_packet(judge_.get(), &packet);
    // Where a picture's memory is refused, as it is here, some decoders say the same.
    if (!is_key_frame_)
        CheckMemory(error);
    packet.flags = is_key_frame_ ? packet.flags | AV_PKT_FLAG_KEY : packet.flags & ~AV_PKT_FLAG_KEY;
    return S_OK;
}

bool KeyFrames::ReadKeyFrame(AVPacket& packet)
{
    while (Read(packet) == S_OK) {
        if (!judge_ || packet.flags & AV_PKT_FLAG_KEY)
            return true;
    }
    if (!judge_ || !from_beginning_)
        return false;
    // A track without any key frame is better shown with its faults than not at all.
    judge_.reset();
    Seek(0);
    return Read(packet) == S_OK;
}

// Files without an index may lead to a place behind the key frame that is needed. Then the packets before show where it
// is.
void KeyFrames::StartBefore(double ms, const std::function<double(double place)>& start)
{
    double const latest = ms + kSame;
    double before = latest;
    // Ever further back where many key frames are damaged.
    double back = kSame;
    for (double place = ms;; back *= 4) {
        double const found = start(place);
        if (place <= 0)
            return;
        if (found <= latest) {
            if (lacks_marks_ || !SeemsToLackMarks(found, ms))
                return;
            lacks_marks_ = true;
        }
        place = Find(before);
        before = place - back;
    }
}

// Whether there should be a key frame nearer to that time than the one to which the container's marks have led. MP4
// files can only be sought by their marks.
bool KeyFrames::SeemsToLackMarks(double found, double ms) const
{
    return judge_ && !input_.IsMp4() && found < ms - kLongGroup;
}

// The place to which one must seek for the last key frame that is shown before that time; 0 if there is none.
double KeyFrames::Find(double before)
{
    PacketHandle const packet = NewPacket();
    for (double back = kLookBack;; back *= 4) {
        Seek(before - back);
        double found = 0, place = 0;
        while (Read(*packet) == S_OK && (packet->dts == AV_NOPTS_VALUE || input_.ToMs(packet->dts, stream_) < before)) {
            // Seeking goes by the time of decoding; the marks in MP4 files are sought by that of showing. Pictures of a
            // program stream that begin within another one's packet cannot be sought.
            if (packet->pos >= 0 && packet->dts != AV_NOPTS_VALUE)
                place = input_.ToMs(input_.IsMp4() && !judge_ ? packet->pts : packet->dts, stream_) + kTick;
            bool const shown_before = packet->pts == AV_NOPTS_VALUE || input_.ToMs(packet->pts, stream_) < before;
            if (packet->flags & AV_PKT_FLAG_KEY && shown_before)
                found = place;
        }
        if (found > 0 || before <= back)
            return std::max(found, 0.0);
    }
}

}
