#include "sub_picture_track.h"

#include "platform/media/frames.h"
#include "platform/media/video_file.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <new>

namespace media::files {
namespace {

// Longer than a frame, shorter than the pause between two texts.
constexpr double kPause = 150; // ms
// How long a player shows a picture that no other replaces.
constexpr uint32_t kLongest = 700'000; // ms
constexpr size_t kLargestPacket = 1 << 16;

bool IsSame(const IKIVUncompressedVideoFrame& a, const IKIVUncompressedVideoFrame& b)
{
    return a.ContentId() == b.ContentId() ||
        (a.DataSize() == b.DataSize() && std::memcmp(a.Data(), b.Data(), a.DataSize()) == 0);
}

// The part of a picture that is not transparent, in rough colours.
struct Bitmap {
    explicit Bitmap(const graphics::PixelView& picture);

    int left, top, width = 0, height = 0;
    std::vector<uint8_t> indices;
    std::array<uint32_t, 256> colors;
};

// Two bits for each of alpha, red, green and blue.
Bitmap::Bitmap(const graphics::PixelView& picture) : left(picture.width), top(picture.height)
{
    int right = 0, bottom = 0;
    for (int y = 0; y < picture.height; y++) {
        for (int x = 0; x < picture.width; x++) {
            if (picture.Row(y)[x * 4 + 3] < 64)
                continue;
            left = std::min(left, x);
            right = std::max(right, x + 1);
            top = std::min(top, y);
            bottom = y + 1;
        }
    }
    // A field of a player's picture takes every other row.
    top &= ~1;
    width = std::max(right - left, 0);
    height = std::max(bottom - top, 0);
    for (int y = top; y < bottom; y++) {
        const uint8_t* const row = picture.Row(y);
        for (int x = left; x < right; x++) {
            const uint8_t* const pixel = row + x * 4;
            int const color = pixel[2] >> 6 << 4 | pixel[1] >> 6 << 2 | pixel[0] >> 6;
            indices.push_back(pixel[3] < 64 ? 0 : uint8_t(pixel[3] >> 6 << 6 | color));
        }
    }
    for (uint32_t i = 0; i < colors.size(); i++)
        colors[i] = i < 64 ? 0 : (i >> 6) * 85 << 24 | (i >> 4 & 3) * 85 << 16 | (i >> 2 & 3) * 85 << 8 | (i & 3) * 85;
}

}

HRESULT SubPictureTrack::Open(int32_t width, int32_t height)
{
    const AVCodec* const codec = avcodec_find_encoder(AV_CODEC_ID_DVD_SUBTITLE);
    encoder_.reset(avcodec_alloc_context3(codec));
    if (!encoder_)
        return E_OUTOFMEMORY;
    encoder_->width = width;
    encoder_->height = height;
    encoder_->time_base = kTimeBase;
    return ToResult(avcodec_open2(encoder_.get(), codec, nullptr), kFormatNotSupported);
}

HRESULT SubPictureTrack::Show(const ComPtr<IKIVUncompressedVideoFrame>& frame, double ms, const Deliver& deliver)
{
    if (HRESULT const result = Advance(ms, deliver); Failed(result))
        return result;
    last_ = ms;
    if (shown_ && IsSame(*shown_, *frame))
        return S_OK;
    shown_ = frame;
    return Write(frame.Get(), ms, deliver);
}

HRESULT SubPictureTrack::Advance(double ms, const Deliver& deliver)
{
    if (!shown_ || ms < last_ + kPause)
        return S_OK;
    shown_.Reset();
    return Write(nullptr, last_ + kPause / 4, deliver);
}

// No frame takes away what is shown.
HRESULT SubPictureTrack::Write(const IKIVUncompressedVideoFrame* frame, double ms, const Deliver& deliver)
{
    constexpr uint8_t kNothing[8] = {};
    Bitmap bitmap(frame ? View(*frame) : graphics::PixelView{kNothing, 4, 1, 2});
    if (bitmap.indices.empty()) {
        bitmap.left = bitmap.top = 0;
        bitmap.width = bitmap.height = 2;
        bitmap.indices.assign(4, 0);
    }

    AVSubtitleRect rect{};
    rect.type = SUBTITLE_BITMAP;
    rect.x = bitmap.left;
    rect.y = bitmap.top;
    rect.w = bitmap.width;
    rect.h = bitmap.height;
    rect.nb_colors = static_cast<int>(bitmap.colors.size());
    rect.data[0] = bitmap.indices.data();
    rect.linesize[0] = bitmap.width;
    rect.data[1] = reinterpret_cast<uint8_t*>(bitmap.colors.data());
    AVSubtitleRect* rects[] = {&rect};
    AVSubtitle subtitle{};
    subtitle.num_rects = 1;
    subtitle.rects = rects;
    subtitle.end_display_time = frame ? kLongest : 1;

    PacketHandle const packet = NewPacket();
    if (av_new_packet(packet.get(), kLargestPacket) < 0)
        throw std::bad_alloc();
    int const size = avcodec_encode_subtitle(encoder_.get(), packet->data, packet->size, &subtitle);
    if (size < 0)
        return ToResult(size, kEncodingFailed);
    av_shrink_packet(packet.get(), size);
    packet->pts = packet->dts = std::llround(ms);
    packet->flags |= AV_PKT_FLAG_KEY;
    return deliver(*packet);
}

}
