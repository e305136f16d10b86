#include "picture_converter.h"

extern "C" {
#include <libavutil/display.h>
}

#include <cmath>

namespace media::files {
namespace {

constexpr int kHighDefinition = 720;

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
    AVRational const shape = ShapeOf(picture.width, picture.height,
        picture.sample_aspect_ratio.num > 0 ? picture.sample_aspect_ratio : pixel_shape_);
    auto frame = MakeFrame(picture.width, picture.height, shape.num, shape.den);
    int const unsaid_colors = picture.height >= kHighDefinition ? SWS_CS_ITU709 : SWS_CS_ITU601;
    if (!frame || !converter_.Convert(picture, unsaid_colors, *frame))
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
