#include "video_track.h"

#include "platform/media/video_file.h"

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

void SetHeaders(const uint8_t* headers, size_t size, AVCodecParameters& parameters)
{
    parameters.extradata = static_cast<uint8_t*>(av_mallocz(size + AV_INPUT_BUFFER_PADDING_SIZE));
    if (!parameters.extradata)
        throw std::bad_alloc();
    std::memcpy(parameters.extradata, headers, size);
    parameters.extradata_size = static_cast<int>(size);
}

// The headers that a stream repeats within itself, for files that want them in front. False for codecs that keep them
// elsewhere.
bool TakeHeaders(const AVPacket& packet, AVCodecParameters& parameters)
{
    const AVBitStreamFilter* const extract = av_bsf_get_by_name("extract_extradata");
    AVBSFContext* context = nullptr;
    if (!extract || av_bsf_alloc(extract, &context) < 0)
        return false;
    Handle<AVBSFContext> const filter(context);
    PacketHandle const passed = Share(packet);
    if (avcodec_parameters_copy(filter->par_in, &parameters) < 0 || av_bsf_init(context) < 0)
        return false;
    if (av_bsf_send_packet(context, passed.get()) < 0 || av_bsf_receive_packet(context, passed.get()) < 0)
        return true;
    size_t size = 0;
    const uint8_t* const headers = av_packet_get_side_data(passed.get(), AV_PKT_DATA_NEW_EXTRADATA, &size);
    if (headers)
        SetHeaders(headers, size, parameters);
    return true;
}

// Frames of such codecs come from our own encoder only, which makes the same headers again.
void MakeHeaders(const VideoCoding& coding, AVCodecParameters& parameters)
{
    CodecHandle const encoder = NewVideoEncoder(coding);
    if (avcodec_open2(encoder.get(), nullptr, nullptr) == 0 && encoder->extradata)
        SetHeaders(encoder->extradata, encoder->extradata_size, parameters);
}

class PassedTrack final : public VideoTrack {
public:
    PassedTrack(const VideoCoding& coding, IKIVCompressedVideoFrame& first, OutputQueue& queue, Deliver deliver)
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
        if (!TakeHeaders(*ToPacket(first), *parameters_))
            MakeHeaders(coding, *parameters_);
    }

    const AVCodecParameters& Parameters() const override { return *parameters_; }
    AVRational TimeBase() const override { return {1, kTicks}; }

    HRESULT Write(const ComPtr<IVODUzuruData>& frame) override
    {
        auto const picture = frame.As<IKIVCompressedVideoFrame>();
        if (!picture)
            return E_INVALIDARG;
        return queue_.Add(frame->DataSize(), [this, picture] { return Pass(*picture); });
    }
    HRESULT Finish() override { return S_OK; }

private:
    HRESULT Pass(IKIVCompressedVideoFrame& frame)
    {
        double const stamp = frame.TimeStamp() != kNoTime ? frame.TimeStamp() : count_ * frame_ticks_ / kTicksInMs;
        if (count_ == 0)
            start_ = stamp;
        PacketHandle const packet = ToPacket(frame);
        packet->pts = std::llround((stamp - start_) * kTicksInMs);
        packet->dts = packet->pts - frame.DecodeLead();
        // Where streams were joined, a stamp may lie a rounding behind.
        if (count_ > 0)
            packet->dts = std::max(packet->dts, last_ + 1);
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
    return std::make_unique<PassedTrack>(coding, first, queue, std::move(deliver));
}

}
