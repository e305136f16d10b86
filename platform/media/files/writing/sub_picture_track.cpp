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
// How long before it is shown a picture begins to reach the player, which takes large ones in slowly. It is told in
// steps of 1024 / 90 ms.
constexpr uint8_t kLeadSteps = 45;
constexpr int64_t kLead = kLeadSteps * 1024 / 90; // ms
// A player has no room for more.
constexpr int kMostBytes = 53'220;
// The encoder wants room for half a byte of each pixel, and this much for what stands around them.
constexpr int kHeaders = 64;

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
    if (indices.empty()) {
        left = top = 0;
        width = height = 2;
        indices.assign(4, 0);
    }
    for (uint32_t i = 0; i < colors.size(); i++)
        colors[i] = i < 64 ? 0 : (i >> 6) * 85 << 24 | (i >> 4 & 3) * 85 << 16 | (i >> 2 & 3) * 85 << 8 | (i & 3) * 85;
}

// Nothing when it cannot be encoded.
PacketHandle Encode(AVCodecContext& encoder, Bitmap bitmap, uint32_t length)
{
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
    subtitle.end_display_time = length;

    PacketHandle packet = NewPacket();
    if (av_new_packet(packet.get(), kHeaders + bitmap.width * bitmap.height / 2) < 0)
        throw std::bad_alloc();
    int const size = avcodec_encode_subtitle(&encoder, packet->data, packet->size, &subtitle);
    if (size < 0)
        return nullptr;
    av_shrink_packet(packet.get(), size);
    return packet;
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
    auto const size = com::Create<CKIVVideoFormat>();
    size->SetWidth(width);
    size->SetHeight(height);
    transform_->SetFormat(size.Get());
    return ToResult(avcodec_open2(encoder_.get(), codec, nullptr), kFormatNotSupported);
}

HRESULT SubPictureTrack::Show(const ComPtr<IKIVUncompressedVideoFrame>& frame, double ms, const Deliver& deliver)
{
    if (HRESULT const result = Advance(ms, deliver); Failed(result))
        return result;
    last_ = ms;
    if (shown_ && IsSame(*shown_, *frame))
        return S_OK;
    // A player forgets the picture before when it gets the next one.
    bool const alone = !std::exchange(shown_, frame);
    auto const fitting = transform_->Transform(frame.Get());
    return fitting ? Write(fitting.Get(), ms, alone && ms > free_from_ + kLead, deliver) : E_OUTOFMEMORY;
}

HRESULT SubPictureTrack::Advance(double ms, const Deliver& deliver)
{
    if (!shown_ || ms < last_ + kPause)
        return S_OK;
    shown_.Reset();
    return Write(nullptr, last_ + kPause / 4, false, deliver);
}

// No frame takes away what is shown.
HRESULT SubPictureTrack::Write(const IKIVUncompressedVideoFrame* frame, double ms, bool early, const Deliver& deliver)
{
    constexpr uint8_t kNothing[8] = {};
    graphics::PixelView const picture = frame ? View(*frame) : graphics::PixelView{kNothing, 4, 1, 2};
    PacketHandle const packet = Encode(*encoder_, Bitmap(picture), frame ? kLongest : 1);
    if (!packet || packet->size > kMostBytes)
        return kEncodingFailed;

    packet->pts = packet->dts = std::llround(ms) - (early ? kLead : 0);
    // The place of the first command is told behind the packet's size. The time at which it is obeyed comes first.
    if (early)
        packet->data[(packet->data[2] << 8 | packet->data[3]) + 1] = kLeadSteps;
    free_from_ = ms;
    packet->flags |= AV_PKT_FLAG_KEY;
    return deliver(*packet);
}

}
