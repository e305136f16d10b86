#include "feed.h"

#include "platform/media/files/ffmpeg/picture_memory.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace media::files {

void Feed::Start(PacketHandle first)
{
    next_ = std::move(first);
    has_ended_ = ends_unfinished_ = false;
    time_ = AV_NOPTS_VALUE;
}

// Recordings and bare streams do, often amid a picture.
bool Feed::EndsAnywhere() const
{
    return input_.IsRecording() || input_.Context().iformat->flags & AVFMT_GENERIC_INDEX;
}

// Whether pictures of a recording are missing there: its clock goes on, but the file does not.
bool Feed::IsHoleBehind(const AVPacket& packet)
{
    constexpr double kLeastHole = 500; // ms
    constexpr int64_t kLeastBitrate = 32'000; // of sound
    constexpr double kMostOverhead = 1.1; // what headers may add to a packet
    if (!input_.IsRecording() || !next_ || next_->dts == AV_NOPTS_VALUE || time_ == AV_NOPTS_VALUE)
        return false;
    int const stream = packet.stream_index;
    double const begin = input_.ToMs(time_, stream) + input_.UsualLength(stream), end = input_.ToMs(next_->dts, stream);
    double const leap = end - begin;
    if (leap < kLeastHole)
        return false;
    if ((packet.flags | next_->flags) & AV_PKT_FLAG_CORRUPT)
        return true;
    if (input_.Audio().empty() || next_->pos < 0)
        return false;
    // In a pause of the pictures the sound goes on. Mostly it lies between them, but a program stream may store it
    // later.
    int64_t const bitrate = input_.Stream(input_.Audio()[0].stream).codecpar->bit_rate;
    double const sound = leap * std::max(bitrate, kLeastBitrate) / 8000;
    return double(next_->pos - position_) - packet.size * kMostOverhead < sound / 2 && !SoundGoesOn(begin, end);
}

// Whether it has no gap around these times. A missing piece takes the sound that was stored in it, which may belong to
// somewhat earlier or later pictures.
bool Feed::SoundGoesOn(double begin, double end)
{
    constexpr double kAround = 1500; // ms
    constexpr double kLeastGap = 100; // ms
    if (!sound_) {
        auto opened = std::make_unique<Input>();
        if (Failed(opened->Open(input_.Source())))
            return false;
        opened->SetClock(input_.Clock());
        sound_ = std::move(opened);
    }
    int const stream = input_.Audio()[0].stream;
    if (stream >= static_cast<int>(sound_->Context().nb_streams))
        return false;
    sound_->Select({stream});
    sound_->Seek(stream, begin - kAround);
    double const middle = std::midpoint(begin, end);
    double heard = middle; // where the next packet has to begin at the latest
    PacketHandle const packet = NewPacket();
    while (heard < end + kAround && sound_->Read(*packet) == S_OK) {
        if (packet->stream_index != stream || packet->pts == AV_NOPTS_VALUE)
            continue;
        if (sound_->ToMs(packet->pts, stream) > heard + kLeastGap)
            return false;
        heard = sound_->ToMs(packet->pts + packet->duration, stream);
    }
    return heard > middle;
}

// Gives the decoder's answer back.
int Feed::Checked(AVCodecContext& decoder, int answer)
{
    int const error = CheckMemory(answer);
    // Sound often begins amid a block. Pictures are decoded from whole ones on.
    if (error >= 0 || error == AVERROR(EAGAIN) || error == AVERROR_EOF || decoder.codec_type != AVMEDIA_TYPE_VIDEO)
        return error;
    if (!may_be_unfinished_ || std::exchange(ends_unfinished_, true))
        input_.NoteDamage();
    return error;
}

void Feed::SendNext(AVCodecContext& decoder)
{
    PacketHandle const packet = std::move(next_);
    has_ended_ = !packet;
    if (packet)
        next_ = input_.ReadNext();
    may_be_unfinished_ = !next_ && EndsAnywhere();
    if (packet && decoder.codec_type == AVMEDIA_TYPE_VIDEO) {
        PictureMemory::Expect(decoder, may_be_unfinished_);
        if (packet->dts != AV_NOPTS_VALUE && packet->pos >= 0) {
            position_ = packet->pos;
            time_ = packet->dts;
        }
        // The rest of the packet is missing, and not every decoder minds. Broadcasts are marked where recordings meet,
        // too.
        bool const is_cut = packet->flags & AV_PKT_FLAG_CORRUPT && !IsBroadcast(input_.Context());
        if (is_cut || IsHoleBehind(*packet))
            input_.NoteDamage();
    }
    Checked(decoder, avcodec_send_packet(&decoder, packet.get()));
}

FrameHandle Feed::Decode(AVCodecContext& decoder)
{
    FrameHandle frame = NewFrame();
    for (;;) {
        int const error = Checked(decoder, avcodec_receive_frame(&decoder, frame.get()));
        if (error == 0)
            return frame;
        bool const needs_more = error == AVERROR(EAGAIN);
        if (error == AVERROR_EOF || (needs_more && has_ended_))
            return nullptr;
        // Behind a damaged picture others may be ready.
        if (needs_more)
            SendNext(decoder);
    }
}

}
