#include "mediautils.h"

#include "platform/com/server.h"
#include "platform/media/frames.h"

#include <cstring>

namespace FR3 {
namespace {

constexpr int32_t kPackSize = 2048;
constexpr int32_t kFramesPerPack = 15; // one navigation pack for so many frames
constexpr double kPackOverhead = 1024.0 / 1006;

double NavigationBytes(double frame_rate)
{
    return frame_rate * kPackSize / kFramesPerPack;
}

// Blu-ray: packets of 192 bytes carry 184, and each frame begins with a header.
constexpr double kPacket = 192;
constexpr double kPayload = 184;
constexpr double kFrameHeader = 20;
constexpr double kTables = 1.002;

double PacketBytes(double frame_size)
{
    return ((frame_size + kFrameHeader) / kPayload + 1) * kPacket;
}

double BluRayAudioBytes(int32_t bits, int32_t channels, int32_t sample_rate)
{
    constexpr int32_t kFramesPerSecond = 200;
    int64_t const stored_bits = bits == 20 ? 24 : bits;
    int64_t const frame_size = stored_bits * channels * sample_rate * 240 / 8 / 48000;
    return PacketBytes(static_cast<double>(frame_size)) * kFramesPerSecond;
}

// A number that is too large for any bitrate, or none at all, is the nearest one.
int32_t ToBitrate(double value)
{
    return value >= INT32_MAX ? INT32_MAX : value > INT32_MIN ? static_cast<int32_t>(value) : INT32_MIN;
}

}

ComPtr<Frame> CreateVideoData(int32_t width, int32_t height, int32_t aspect_x, int32_t aspect_y)
{
    auto frame = media::MakeFrame(width, height, aspect_x, aspect_y);
    if (frame)
        frame->SetColorSpace(kBgraBottomUp);
    return frame;
}

ComPtr<IKIVAudioData> CreateAudioData(int32_t sample_rate, int32_t bits, int32_t channels, double duration)
{
    double const samples = sample_rate * duration * 0.001;
    if (!(samples >= 0 && samples < INT32_MAX))
        return nullptr;
    auto audio = media::MakeAudio(sample_rate, channels, bits, static_cast<int32_t>(samples));
    if (audio)
        audio->SetDuration(duration);
    return audio;
}

bool SetTimeData(IUnknown* data, double time, double duration)
{
    auto const media_data = com::Query<IVODUzuruData>(data);
    if (!media_data)
        return false;
    media_data->SetTimeStamp(time);
    if (duration >= 0)
        media_data->SetDuration(duration);
    return true;
}

ComPtr<Frame> TransformVideoData(int32_t width, int32_t height, int32_t aspect_x, int32_t aspect_y, int32_t color_space,
    IKIVVideoFrameTransform* transform, IUnknown* source)
{
    auto const frame = com::Query<Frame>(source);
    auto const format = com::Create<CKIVVideoFormat>();
    if (!frame || !format || !transform)
        return nullptr;
    format->SetWidth(width);
    format->SetHeight(height);
    format->SetAspectRatioX(aspect_x);
    format->SetAspectRatioY(aspect_y);
    format->SetColorSpace(color_space);
    transform->SetFormat(format.Get());
    return transform->Transform(frame.Get());
}

ComPtr<Frame> TransformVideoData(int32_t width, int32_t height, IUnknown* source)
{
    auto const transform = com::Create<CKIVVideoFrameTransform>();
    if (transform)
        transform->SetResizeMode(static_cast<int32_t>(ResizeMode::Fit) | kBestFilter);
    return TransformVideoData(width, height, 0, 0, kBgra, transform.Get(), source);
}

ComPtr<Frame> VideoDataToBGRAVideoData(IUnknown* source)
{
    auto const frame = com::Query<Frame>(source);
    if (!media::HasPixels(frame.Get()))
        return nullptr;
    if (frame->ColorSpace() == kBgraBottomUp)
        return media::Copy(frame);

    auto flipped = CreateVideoData(frame->Width(), frame->Height(), frame->AspectRatioX(), frame->AspectRatioY());
    if (!flipped)
        return nullptr;
    SetTimeData(flipped.Get(), frame->TimeStamp(), frame->Duration());
    uint8_t* row = flipped->Buffer();
    for (int32_t y = frame->Height() - 1; y >= 0; y--, row += flipped->Stride())
        std::memcpy(row, media::Row(*frame, y), flipped->Stride());
    return flipped;
}

bool VideoDataToByteArray(
    IUnknown* source, ComPtr<Frame>& holder, const uint8_t*& bytes, int32_t& width, int32_t& height)
{
    auto const converted = VideoDataToBGRAVideoData(source);
    if (!converted)
        return false;
    holder = converted;
    bytes = converted->Data();
    width = converted->Width();
    height = converted->Height();
    return true;
}

ComPtr<Frame> ByteArrayToVideoData(const uint8_t* bytes, int32_t width, int32_t height, bool flipped)
{
    auto frame = media::MakeFrame(width, height, width, height);
    if (!frame)
        return nullptr;
    frame->SetColorSpace(flipped ? kBgraBottomUp : kBgra);
    if (bytes)
        std::memcpy(frame->Buffer(), bytes, frame->DataSize());
    return frame;
}

ComPtr<Frame> FillMediaDataByColor(int32_t color, IUnknown* source)
{
    auto const like = com::Query<Frame>(source);
    if (!like)
        return nullptr;
    auto filled = CreateVideoData(like->Width(), like->Height(), like->AspectRatioX(), like->AspectRatioY());
    if (!filled)
        return nullptr;
    SetTimeData(filled.Get(), like->TimeStamp(), like->Duration());
    uint8_t* pixel = filled->Buffer();
    for (uint8_t* const end = pixel + filled->DataSize(); pixel < end; pixel += 4) {
        pixel[0] = static_cast<uint8_t>(color >> 16);
        pixel[1] = static_cast<uint8_t>(color >> 8);
        pixel[2] = static_cast<uint8_t>(color);
        pixel[3] = 0;
    }
    return filled;
}

double EstimateDVDSize(int32_t video_bitrate, int32_t audio_bitrate, double frame_rate, double duration)
{
    double const stream = (double(video_bitrate) + audio_bitrate) / 8 * kPackOverhead;
    return duration / 1000 * (stream + NavigationBytes(frame_rate));
}

int32_t EstimateDVDVideoBitrate(double size, double frame_rate, double duration, int32_t audio_bitrate)
{
    double const stream = size * 1000 / duration - NavigationBytes(frame_rate);
    return ToBitrate(stream * 8 / kPackOverhead - audio_bitrate);
}

double EstimateBluRaySize(
    int32_t video_bitrate, double frame_rate, int32_t bits, int32_t channels, int32_t sample_rate, double duration)
{
    double const video = PacketBytes(video_bitrate / frame_rate / 8) * frame_rate;
    return (BluRayAudioBytes(bits, channels, sample_rate) + video) * kTables * duration / 1000;
}

int32_t EstimateBluRayVideoBitrate(
    double size, double duration, double frame_rate, int32_t bits, int32_t channels, int32_t sample_rate)
{
    double const video = size * 1000 / duration / kTables - BluRayAudioBytes(bits, channels, sample_rate);
    return ToBitrate(((video / kPacket / frame_rate - 1) * kPayload - kFrameHeader) * frame_rate * 8);
}

}
