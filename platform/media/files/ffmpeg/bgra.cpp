/*
 * Turns a part of a decoded picture into BGRA pixels of the target's size. Convert resizes or cuts
 * the part, passes HDR pictures through their own converter and leaves the colours to Scale. Scale
 * computes 8-bit 4:4:4 pictures of the target's size itself, row by row, and gives the others to
 * swscale. The swscale context is kept and replaced between calls, so one converter can't serve
 * two threads at once.
 */
#include "bgra.h"

#include "platform/base/vectorize.h"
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

// What a colour's samples add to a pixel, 65536 times as large.
struct Colors {
    int32_t black; // its luma sample
    int32_t luma;
    int32_t red_red, green_red, green_blue, blue_blue;
};

Colors ColorsOf(const int* coefficients, bool full_range)
{
    // These are meant for samples that leave room below black and above white.
    auto const scaled = [&](int coefficient) { return full_range ? coefficient * 224 / 255 : coefficient; };
    return {full_range ? 0 : 16, full_range ? 65536 : 76309, scaled(coefficients[0]), -scaled(coefficients[3]),
        -scaled(coefficients[2]), scaled(coefficients[1])};
}

VECTORIZED void BgraRow(const uint8_t* __restrict luma, const uint8_t* __restrict blue_difference,
    const uint8_t* __restrict red_difference, const Colors& colors, uint8_t* __restrict bgra, int32_t width)
{
    Colors const c = colors;
    auto const byte = [](int32_t value) { return uint32_t(std::clamp(value >> 16, 0, 255)); };
    auto* const pixels = reinterpret_cast<uint32_t*>(bgra);
    for (int32_t x = 0; x < width; x++) {
        // The 32768 is half of 65536 and makes the shift in byte round to the nearest: luma 235 in
        // limited range gives 219 * 76309 = 16711671, which alone would shift to 254 instead of
        // 255.
        int32_t const light = (luma[x] - c.black) * c.luma + 32768;
        int32_t const blue = blue_difference[x] - 128, red = red_difference[x] - 128;
        pixels[x] = 0xFF000000 | byte(light + red * c.red_red) << 16 |
            byte(light + blue * c.green_blue + red * c.green_red) << 8 | byte(light + blue * c.blue_blue);
    }
}

// Crops without copying pixels, since av_frame_apply_cropping moves the data pointers. Edges are
// rounded: of a picture 720 wide, a part from 8.4 with width 700 loses 8 pixels on the left and 12
// on the right. Edges outside the picture count as 0, as a negative one would wrap to a huge
// size_t. Null when nothing would be left.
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
    bool const scales = part.width != target.width || part.height != target.height;
    // Without a result from the resizer, the part is cut at its own size and swscale changes the
    // size in Scale.
    FrameHandle shown = scales ? resizer_.Scale(picture, part, target.width, target.height) : nullptr;
    if (!shown)
        shown = Cut(picture, part);
    // Light is converted with much arithmetic, so there should be no more pixels by then than are shown.
    if (shown && HdrConverter::IsHdr(picture)) {
        if (FrameHandle converted = hdr_.Convert(*shown))
            shown = std::move(converted);
    }
    return shown && Scale(*shown, unsaid_colors, target);
}

bool BgraConverter::Convert(const AVFrame& picture, int unsaid_colors, IKIVUncompressedVideoFrame& frame)
{
    return Convert(picture, unsaid_colors, {0, 0, double(picture.width), double(picture.height)}, Target(frame));
}

bool BgraConverter::Scale(const AVFrame& picture, int unsaid_colors, const graphics::PixelTarget& target)
{
    bool const said = picture.colorspace != AVCOL_SPC_UNSPECIFIED && picture.colorspace != AVCOL_SPC_RGB;
    const int* const coefficients = sws_getCoefficients(said ? picture.colorspace : unsaid_colors);
    bool const full_range = picture.color_range == AVCOL_RANGE_JPEG;
    if (picture.format == AV_PIX_FMT_YUV444P && picture.width == target.width && picture.height == target.height) {
        Colors const colors = ColorsOf(coefficients, full_range);
        for (int32_t y = 0; y < target.height; y++) {
            auto const row = [&](int plane) { return picture.data[plane] + y * ptrdiff_t(picture.linesize[plane]); };
            BgraRow(row(0), row(1), row(2), colors, target.Row(y), target.width);
        }
        return true;
    }

    int const flags = flags_ | FilterFor(picture, target.width, target.height);
    // sws_getCachedContext hands the old context back or frees it, so scaler_ must let go of it
    // first.
    scaler_.reset(sws_getCachedContext(scaler_.release(), picture.width, picture.height,
        static_cast<AVPixelFormat>(picture.format), target.width, target.height, AV_PIX_FMT_BGRA, flags, nullptr,
        nullptr, nullptr));
    if (!scaler_)
        return false;
    // Set for each picture, because a context is reused by sizes, formats and flags alone, and the
    // picture before may have had other colours.
    sws_setColorspaceDetails(scaler_.get(), coefficients, full_range, coefficients, 1, 0, 1 << 16, 1 << 16);

    auto const draw = [&](uint8_t* pixels, ptrdiff_t stride) {
        uint8_t* const rows[4] = {pixels};
        int const strides[4] = {static_cast<int>(stride)};
        return sws_scale(scaler_.get(), picture.data, picture.linesize, 0, picture.height, rows, strides) ==
            target.height;
    };
    if (target.width % kPixelsAtOnce == 0)
        return draw(target.pixels, target.stride);
    // The next multiple of 16: a target 100 wide gets a picture 112 wide, whose spare pixels take
    // what is written past the row's end.
    FrameHandle const padded =
        NewPicture(AV_PIX_FMT_BGRA, (target.width / kPixelsAtOnce + 1) * kPixelsAtOnce, target.height);
    if (!draw(padded->data[0], padded->linesize[0]))
        return false;
    graphics::Copy({padded->data[0], padded->linesize[0], target.width, target.height}, target);
    return true;
}

}
