/*
 * Puts frames that are already compressed into the file without encoding them again.
 * MakePassedTrack first looks for decoder headers in the first frame, or gets them from an
 * encoder, and gives no track if neither works. Write only queues a frame; on the queue's thread
 * it is copied into a packet and stamped in ticks of 1/90000 s. Times count from the first frame,
 * and decoding times rise strictly.
 */
#include "video_track.h"

#include "platform/media/files/ffmpeg/headers.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <new>

namespace media::files {
namespace {

constexpr int kTicks = 90'000; // a second
constexpr double kTicksInMs = kTicks / 1000.0;

PacketHandle ToPacket(const IVODUzuruData& data)
{
    PacketHandle packet = NewPacket();
    if (av_new_packet(packet.get(), data.DataSize()) < 0)
        throw std::bad_alloc();
    std::memcpy(packet->data, data.Data(), data.DataSize());
    return packet;
}

void SetHeaders(const std::vector<uint8_t>& headers, AVCodecParameters& parameters)
{
    // FFmpeg frees this memory, so it must come from its allocator. The zeroed padding is there
    // for readers that run past the end, and is not counted in the size.
    parameters.extradata = static_cast<uint8_t*>(av_mallocz(headers.size() + AV_INPUT_BUFFER_PADDING_SIZE));
    if (!parameters.extradata)
        throw std::bad_alloc();
    std::ranges::copy(headers, parameters.extradata);
    parameters.extradata_size = static_cast<int>(headers.size());
}

// Codecs without headers in their stream need none, or the frames are our own and the encoder tells the same again.
bool AskEncoder(const VideoCoding& coding, AVCodecParameters& parameters)
{
    if (!avcodec_find_encoder(coding.codec))
        return false;
    CodecHandle const encoder = NewVideoEncoder(coding);
    // The headers exist only once the encoder is open. Copying its parameters also replaces those
    // that the constructor set.
    return CheckMemory(avcodec_open2(encoder.get(), nullptr, nullptr)) == 0 &&
        CheckMemory(avcodec_parameters_from_context(&parameters, encoder.get())) == 0;
}

class PassedTrack final : public VideoTrack {
public:
    PassedTrack(const VideoCoding& coding, OutputQueue& queue, Deliver deliver)
        : frame_ticks_(kTicks / coding.FramesASecond())
        , queue_(queue)
        , deliver_(std::move(deliver))
        , parameters_(avcodec_parameters_alloc())
    {
        if (!parameters_)
            throw std::bad_alloc();
        parameters_->codec_type = AVMEDIA_TYPE_VIDEO;
        parameters_->codec_id = coding.codec;
        parameters_->width = coding.width;
        parameters_->height = coding.height;
        parameters_->sample_aspect_ratio = coding.pixel_shape;
        parameters_->bit_rate = coding.bitrate;
    }

    // False when nobody could decode the frames.
    bool FindHeaders(const VideoCoding& coding, const IKIVCompressedVideoFrame& first)
    {
        auto const headers = HeadersIn(*ToPacket(first), *parameters_);
        // No value sends the question on to the encoder, whereas an empty one makes the search
        // fail.
        if (!headers)
            return AskEncoder(coding, *parameters_);
        SetHeaders(*headers, *parameters_);
        return !headers->empty();
    }

    const AVCodecParameters& Parameters() const override { return *parameters_; }
    AVRational TimeBase() const override { return {1, kTicks}; }

    HRESULT Write(const ComPtr<IVODUzuruData>& frame) override
    {
        auto const picture = frame.As<IKIVCompressedVideoFrame>();
        if (!picture)
            return E_INVALIDARG;
        // The captured pointer keeps the frame alive until its turn. A failure in Pass shows up in
        // a later call to the queue.
        return queue_.Add(frame->DataSize(), [this, picture] { return Pass(*picture); });
    }
    HRESULT Finish() override { return S_OK; }

private:
    // Runs on the queue's thread, so count_, start_ and last_ need no lock.
    HRESULT Pass(IKIVCompressedVideoFrame& frame)
    {
        // A frame without a stamp gets its time from its number: frame 10 at 3003 ticks lies at
        // 30030 / 90 = 333.67 ms.
        double const stamp = frame.TimeStamp() != kNoTime ? frame.TimeStamp() : count_ * frame_ticks_ / kTicksInMs;
        if (count_ == 0)
            start_ = stamp;
        PacketHandle const packet = ToPacket(frame);
        // With a start of 1000 ms, a stamp of 1040 becomes 40 * 90 = 3600 ticks.
        packet->pts = std::llround((stamp - start_) * kTicksInMs);
        packet->dts = packet->pts - frame.DecodeLead();
        // Where streams were joined, a stamp may lie a rounding behind.
        if (count_ > 0)
            packet->dts = std::max(packet->dts, last_ + 1);
        // Nothing can be shown before it is decoded, so a raised dts takes the pts along.
        packet->pts = std::max(packet->pts, packet->dts);
        last_ = packet->dts;
        packet->duration = std::llround(frame.Duration() > 0 ? frame.Duration() * kTicksInMs : frame_ticks_);
        if (frame.KeyFrame())
            packet->flags |= AV_PKT_FLAG_KEY;
        count_++;
        return deliver_(*packet);
    }

    double const frame_ticks_;
    OutputQueue& queue_;
    Deliver const deliver_;
    Handle<AVCodecParameters> parameters_;
    int64_t count_ = 0;
    double start_ = 0;
    int64_t last_ = 0;
};

}

std::unique_ptr<VideoTrack> MakePassedTrack(
    const VideoCoding& coding, IKIVCompressedVideoFrame& first, OutputQueue& queue, VideoTrack::Deliver deliver)
{
    auto track = std::make_unique<PassedTrack>(coding, queue, std::move(deliver));
    return track->FindHeaders(coding, first) ? std::move(track) : nullptr;
}

}
