/*
 * Turns BGRA frames into YUV pictures with memory of their own. 4:2:0 goes through the loops here,
 * two rows at a time: luma for each row, then the colour differences of both, summed and thinned
 * out to one row of each chroma plane. Other formats go through a swscale context made for the one
 * call.
 */
#include "picture.h"

#include "platform/base/vectorize.h"
#include "platform/media/frames.h"

extern "C" {
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <memory>
#include <new>
#include <vector>

namespace media::files {
namespace {

// The loops are written so that the compiler makes them work on many pixels at once.

VECTORIZED void LumaRow(const uint8_t* __restrict bgra, uint8_t* __restrict luma, int32_t width)
{
    for (int32_t x = 0; x < width; x++) {
        uint16_t const blue = bgra[4 * x], green = bgra[4 * x + 1], red = bgra[4 * x + 2];
        // The sum stays within 16 bits: white gives 220 * 255 + 128 = 56228, which becomes 219 +
        // 16 = 235. Black becomes 16.
        luma[x] = uint8_t((uint16_t(66 * red + 129 * green + 25 * blue + 128) >> 8) + 16);
    }
}

// The colour differences of two rows together, 256 times as large.
VECTORIZED void AddColors(const uint8_t* __restrict upper, const uint8_t* __restrict lower,
    int16_t* __restrict blue_difference, int16_t* __restrict red_difference, int32_t width)
{
    for (int32_t x = 0; x < width; x++) {
        auto const blue = int16_t(upper[4 * x] + lower[4 * x]);
        auto const green = int16_t(upper[4 * x + 1] + lower[4 * x + 1]);
        auto const red = int16_t(upper[4 * x + 2] + lower[4 * x + 2]);
        // The factors of each difference add up to 0, so grey gives 0. Pure blue in both rows
        // gives 56 * 510 = 28560, which still fits int16_t.
        blue_difference[x] = int16_t(56 * blue - 37 * green - 19 * red);
        red_difference[x] = int16_t(56 * red - 47 * green - 9 * blue);
    }
}

// Chroma samples lie on every other luma sample and take in half of each neighbour. The column left of the first one
// must be there too.
VECTORIZED void ChromaRow(const int16_t* __restrict difference, uint8_t* __restrict chroma, int32_t width)
{
    for (int32_t x = 0; x < width; x++) {
        int32_t const sum = difference[2 * x - 1] + 2 * difference[2 * x] + difference[2 * x + 1];
        // The column weights 1, 2, 1 make the 256 of AddColors 1024, hence the shift by 10 with
        // half of that added to round. Blue all over gives 4 * 28560 = 114240, so 112 + 128 = 240.
        chroma[x] = uint8_t(((sum + 512) >> 10) + 128);
    }
}

}

FrameHandle ToYuv420(const IKIVUncompressedVideoFrame& frame)
{
    FrameHandle picture = NewPicture(AV_PIX_FMT_YUV420P, frame.Width(), frame.Height());
    int32_t const width = frame.Width();
    // Element 0 stands for the column left of the picture, which ChromaRow reads at x = 0. It
    // repeats the first column.
    std::vector<int16_t> blue(width + 1), red(width + 1);
    for (int32_t y = 0; y < frame.Height(); y += 2) {
        const uint8_t* const upper = Row(frame, y);
        // This is why the height must be even: the last pair would otherwise reach below the
        // frame.
        const uint8_t* const lower = Row(frame, y + 1);
        uint8_t* const luma = picture->data[0] + ptrdiff_t(y) * picture->linesize[0];
        LumaRow(upper, luma, width);
        LumaRow(lower, luma + picture->linesize[0], width);

        AddColors(upper, lower, &blue[1], &red[1], width);
        blue[0] = blue[1];
        red[0] = red[1];
        ChromaRow(&blue[1], picture->data[1] + ptrdiff_t(y / 2) * picture->linesize[1], width / 2);
        ChromaRow(&red[1], picture->data[2] + ptrdiff_t(y / 2) * picture->linesize[2], width / 2);
    }
    return picture;
}

FrameHandle ToYuv(const IKIVUncompressedVideoFrame& frame, AVPixelFormat format)
{
    if (format == AV_PIX_FMT_YUV420P)
        return ToYuv420(frame);
    FrameHandle picture = NewPicture(format, frame.Width(), frame.Height());
    std::unique_ptr<SwsContext, decltype(&sws_freeContext)> const scaler(
        sws_getContext(frame.Width(), frame.Height(), AV_PIX_FMT_BGRA, frame.Width(), frame.Height(), format,
            SWS_BILINEAR | SWS_ACCURATE_RND, nullptr, nullptr, nullptr),
        &sws_freeContext);
    if (!scaler)
        throw std::bad_alloc();
    graphics::PixelView const pixels = View(frame);
    const uint8_t* const rows[4] = {pixels.pixels};
    int const strides[4] = {static_cast<int>(pixels.stride)};
    sws_scale(scaler.get(), rows, strides, 0, frame.Height(), picture->data, picture->linesize);
    return picture;
}

}
