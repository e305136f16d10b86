#include "bgra.h"

#include "platform/media/frames.h"

#include <algorithm>
#include <cmath>

namespace media::files {
namespace {

// The scaler writes this many pixels at once, also where a row ends before.
constexpr int kPixelsAtOnce = 16;

// At its own size, only a picture's colours are resampled.
int FilterFor(const AVFrame& picture, int width, int height)
{
    return picture.width == width && picture.height == height ? SWS_BILINEAR : SWS_BICUBIC;
}

FrameHandle Cut(const AVFrame& picture, const graphics::PixelWindow& part)
{
    FrameHandle cut = Share(picture);
    auto const before = [](double edge) { return static_cast<size_t>(std::lround(std::max(edge, 0.0))); };
    cut->crop_left = before(part.left);
    cut->crop_top = before(part.top);
    cut->crop_right = before(picture.width - part.left - part.width);
    cut->crop_bottom = before(picture.height - part.top - part.height);
    return av_frame_apply_cropping(cut.get(), AV_FRAME_CROP_UNALIGNED) < 0 ? nullptr : std::move(cut);
}

}

bool BgraConverter::Convert(
    const AVFrame& picture, int unsaid_colors, const graphics::PixelWindow& part, const graphics::PixelTarget& target)
{
    FrameHandle shown = Cut(picture, part);
    if (shown && HdrConverter::IsHdr(picture)) {
        if (FrameHandle const resized = Resize(*shown, target.width, target.height)) {
            if (FrameHandle converted = hdr_.Convert(*resized))
                shown = std::move(converted);
        }
    }
    return shown && Scale(*shown, unsaid_colors, target);
}

bool BgraConverter::Convert(const AVFrame& picture, int unsaid_colors, IKIVUncompressedVideoFrame& frame)
{
    return Convert(picture, unsaid_colors, {0, 0, double(picture.width), double(picture.height)}, Target(frame));
}

// Light is converted with much arithmetic, so there should be no more pixels by then than are shown.
FrameHandle BgraConverter::Resize(const AVFrame& picture, int32_t width, int32_t height)
{
    if (picture.width == width && picture.height == height)
        return Share(picture);
    auto const format = static_cast<AVPixelFormat>(picture.format);
    resizer_.reset(sws_getCachedContext(resizer_.release(), picture.width, picture.height, format, width, height,
        format, flags_ | SWS_BICUBIC, nullptr, nullptr, nullptr));
    FrameHandle resized = NewPicture(format, width, height);
    if (!resizer_ || av_frame_copy_props(resized.get(), &picture) < 0 ||
        sws_scale(resizer_.get(), picture.data, picture.linesize, 0, picture.height, resized->data,
            resized->linesize) != height)
        return nullptr;
    return resized;
}

bool BgraConverter::Scale(const AVFrame& picture, int unsaid_colors, const graphics::PixelTarget& target)
{
    int const flags = flags_ | FilterFor(picture, target.width, target.height);
    scaler_.reset(sws_getCachedContext(scaler_.release(), picture.width, picture.height,
        static_cast<AVPixelFormat>(picture.format), target.width, target.height, AV_PIX_FMT_BGRA, flags, nullptr,
        nullptr, nullptr));
    if (!scaler_)
        return false;
    bool const said = picture.colorspace != AVCOL_SPC_UNSPECIFIED && picture.colorspace != AVCOL_SPC_RGB;
    const int* const colors = sws_getCoefficients(said ? picture.colorspace : unsaid_colors);
    sws_setColorspaceDetails(
        scaler_.get(), colors, picture.color_range == AVCOL_RANGE_JPEG, colors, 1, 0, 1 << 16, 1 << 16);

    auto const draw = [&](uint8_t* pixels, ptrdiff_t stride) {
        uint8_t* const rows[4] = {pixels};
        int const strides[4] = {static_cast<int>(stride)};
        return sws_scale(scaler_.get(), picture.data, picture.linesize, 0, picture.height, rows, strides) ==
            target.height;
    };
    if (target.width % kPixelsAtOnce == 0)
        return draw(target.pixels, target.stride);
    FrameHandle const padded =
        NewPicture(AV_PIX_FMT_BGRA, (target.width / kPixelsAtOnce + 1) * kPixelsAtOnce, target.height);
    if (!draw(padded->data[0], padded->linesize[0]))
        return false;
    graphics::Copy({padded->data[0], padded->linesize[0], target.width, target.height}, target);
    return true;
}

}
