#include "picture_converter.h"

extern "C" {
#include <libavutil/display.h>
}

#include <cmath>

namespace media::files {
namespace {

// What files mean that do not say it.
int ColorSpaceOf(const AVFrame& picture)
{
    if (picture.colorspace != AVCOL_SPC_UNSPECIFIED && picture.colorspace != AVCOL_SPC_RGB)
        return picture.colorspace;
    return picture.height >= 720 ? SWS_CS_ITU709 : SWS_CS_ITU601;
}

}

AVRational ShapeOf(int32_t width, int32_t height, AVRational pixel_shape)
{
    if (pixel_shape.num <= 0 || pixel_shape.den <= 0)
        pixel_shape = {1, 1};
    AVRational shape;
    av_reduce(&shape.num, &shape.den, int64_t(width) * pixel_shape.num, int64_t(height) * pixel_shape.den, 1 << 20);
    return shape;
}

PictureConverter::PictureConverter(const AVStream& stream)
    : turn_(ReadTurn(stream))
    , pixel_shape_(
          stream.sample_aspect_ratio.num > 0 ? stream.sample_aspect_ratio : stream.codecpar->sample_aspect_ratio)
{
}

// The matrix tells where the picture's x and y axes point on the screen.
PictureConverter::Turn PictureConverter::ReadTurn(const AVStream& stream)
{
    size_t size = 0;
    const uint8_t* const data = av_stream_get_side_data(&stream, AV_PKT_DATA_DISPLAYMATRIX, &size);
    if (!data || size < 9 * sizeof(int32_t))
        return {};
    auto const* const matrix = reinterpret_cast<const int32_t*>(data);
    int64_t const a = matrix[0], b = matrix[1], c = matrix[3], d = matrix[4];
    if (std::abs(b) + std::abs(c) > std::abs(a) + std::abs(d))
        return {true, c < 0, b < 0};
    return {false, a < 0, d < 0};
}

ComPtr<IKIVUncompressedVideoFrame> PictureConverter::Convert(const AVFrame& picture)
{
    scaler_.reset(sws_getCachedContext(scaler_.release(), picture.width, picture.height,
        static_cast<AVPixelFormat>(picture.format), picture.width, picture.height, AV_PIX_FMT_BGRA,
        SWS_BILINEAR | SWS_ACCURATE_RND, nullptr, nullptr, nullptr));
    if (!scaler_)
        return nullptr;
    const int* const colors = sws_getCoefficients(ColorSpaceOf(picture));
    sws_setColorspaceDetails(
        scaler_.get(), colors, picture.color_range == AVCOL_RANGE_JPEG, colors, 1, 0, 1 << 16, 1 << 16);

    AVRational const shape = ShapeOf(picture.width, picture.height,
        picture.sample_aspect_ratio.num > 0 ? picture.sample_aspect_ratio : pixel_shape_);
    auto frame = MakeFrame(picture.width, picture.height, shape.num, shape.den);
    if (!frame)
        return nullptr;
    uint8_t* const rows[4] = {frame->Buffer()};
    int const strides[4] = {frame->Stride()};
    if (sws_scale(scaler_.get(), picture.data, picture.linesize, 0, picture.height, rows, strides) != picture.height)
        return nullptr;
    return IsTurned() ? TurnRight(*frame) : frame;
}

ComPtr<IKIVUncompressedVideoFrame> PictureConverter::TurnRight(IKIVUncompressedVideoFrame& frame) const
{
    int32_t const width = turn_.swaps ? frame.Height() : frame.Width();
    int32_t const height = turn_.swaps ? frame.Width() : frame.Height();
    auto turned = turn_.swaps ? MakeFrame(width, height, frame.AspectRatioY(), frame.AspectRatioX())
                              : MakeFrame(width, height, frame.AspectRatioX(), frame.AspectRatioY());
    if (!turned)
        return nullptr;
    auto const* const from = reinterpret_cast<const uint32_t*>(frame.Data());
    auto* to = reinterpret_cast<uint32_t*>(turned->Buffer());
    ptrdiff_t const row = turn_.swaps ? 1 : frame.Width();
    ptrdiff_t const column = turn_.swaps ? frame.Width() : 1;
    for (int32_t y = 0; y < height; y++) {
        const uint32_t* const line = from + (turn_.mirrors_y ? height - 1 - y : y) * row;
        for (int32_t x = 0; x < width; x++)
            *to++ = line[(turn_.mirrors_x ? width - 1 - x : x) * column];
    }
    return turned;
}

}
