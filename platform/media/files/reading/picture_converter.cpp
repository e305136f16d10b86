/*
 * Draws decoded pictures as 32-bit frames that stand upright. The constructor settles for a stream
 * how its pictures are turned and what shape their pixels have, and ShapeOf weighs that against
 * what each picture says itself. Convert and ConvertInto both come down to Draw, which scales and
 * converts the stored pixels first and turns the result afterwards. Windows and targets are in the
 * coordinates of the seen picture until Unturned carries them back to the stored one.
 */
#include "picture_converter.h"

#include "platform/media/files/ffmpeg/versions.h"
#include "platform/media/frames.h"

extern "C" {
#include <libavutil/display.h>
#include <libavutil/pixdesc.h>
}

#include <cmath>

namespace media::files {
namespace {

constexpr int kHighDefinition = 720;

// Palettes do not count as opaque, since their entries may hold alpha, nor does a format that
// FFmpeg has no description of.
bool IsOpaque(const AVFrame& picture)
{
    const AVPixFmtDescriptor* const format = av_pix_fmt_desc_get(static_cast<AVPixelFormat>(picture.format));
    return format && !(format->flags & (AV_PIX_FMT_FLAG_ALPHA | AV_PIX_FMT_FLAG_PAL));
}

// Some containers name the size of the picture on a screen, in whole pixels.
bool IsRounded(AVRational shape, AVRational exact)
{
    constexpr double kRounding = 0.01;
    return std::abs(av_q2d(shape) / av_q2d(exact) - 1) < kRounding;
}

}

AVRational PictureShape(int32_t width, int32_t height, AVRational pixel_shape)
{
    // FFmpeg writes an unknown pixel shape with a 0, which is taken as square here.
    if (pixel_shape.num <= 0 || pixel_shape.den <= 0)
        pixel_shape = {1, 1};
    AVRational shape;
    // Multiplied in 64 bits, then reduced: 720 by 576 with pixels of 16:11 gives 11520:6336, which
    // becomes 20:11.
    av_reduce(&shape.num, &shape.den, int64_t(width) * pixel_shape.num, int64_t(height) * pixel_shape.den, 1 << 20);
    return shape;
}

PictureConverter::PictureConverter(AVFormatContext& file, AVStream& stream)
    : turn_(ReadTurn(stream))
    , coded_shape_(stream.codecpar->sample_aspect_ratio)
    , pixel_shape_(av_guess_sample_aspect_ratio(&file, &stream, nullptr))
{
}

// The matrix tells where the picture's x and y axes point on the screen.
PictureConverter::Turn PictureConverter::ReadTurn(const AVStream& stream)
{
    auto const data = SideDataOf(stream, AV_PKT_DATA_DISPLAYMATRIX);
    if (data.size() < 9 * sizeof(int32_t))
        return {};
    auto const* const matrix = reinterpret_cast<const int32_t*>(data.data());
    // In 64 bits, because the absolute value of the lowest 32-bit number does not fit into 32.
    int64_t const a = matrix[0], b = matrix[1], c = matrix[3], d = matrix[4];
    // The picture gets the nearest of the upright and quarter turns; angles between them and
    // scales are dropped. A clockwise quarter has a = d = 0, b = 65536 and c = -65536, which gives
    // swapped sides with x mirrored and y not.
    if (std::abs(b) + std::abs(c) > std::abs(a) + std::abs(d))
        return {true, c < 0, b < 0};
    return {false, a < 0, d < 0};
}

// Programs correct a clip's shape by naming another in the container, and leave the stream as it is. Only where its
// shape changes on the way, as in broadcasts, the stream knows better.
AVRational PictureConverter::ShapeOf(const AVFrame& picture) const
{
    AVRational const coded = picture.sample_aspect_ratio;
    bool const has_changed = av_cmp_q(coded, coded_shape_) != 0;
    // A coded shape of 0 says nothing. One within a hundredth of the container's is taken as the
    // exact one: 16:11 is 1.4545, a container's 1.45 is 0.3 % off, and so the coded shape counts.
    bool const counts = coded.num > 0 && (has_changed || IsRounded(pixel_shape_, coded));
    AVRational const shape = PictureShape(picture.width, picture.height, counts ? coded : pixel_shape_);
    return turn_.swaps ? av_inv_q(shape) : shape;
}

ComPtr<IKIVUncompressedVideoFrame> PictureConverter::Convert(const AVFrame& picture)
{
    AVRational const shape = ShapeOf(picture);
    int32_t const width = turn_.swaps ? picture.height : picture.width;
    int32_t const height = turn_.swaps ? picture.width : picture.height;
    auto const frame = MakeFrame(width, height, shape.num, shape.den);
    return frame && Draw(picture, {0, 0, double(width), double(height)}, Target(*frame)) ? frame : nullptr;
}

ComPtr<IKIVUncompressedVideoFrame> PictureConverter::ConvertInto(
    IKIVVideoFrameTransform& format, const AVFrame& picture)
{
    // Colours of transparent pixels must not mix with their neighbours'.
    if (!IsOpaque(picture)) {
        auto const frame = Convert(picture);
        return frame ? format.Transform(frame.Get()) : nullptr;
    }
    int32_t const width = turn_.swaps ? picture.height : picture.width;
    int32_t const height = turn_.swaps ? picture.width : picture.height;
    return format.Fit(width, height, av_q2d(ShapeOf(picture)),
        [&](const graphics::PixelWindow& part, const graphics::PixelTarget& target) {
            return Draw(picture, part, target);
        });
}

// `part` and `target` are as one sees them.
bool PictureConverter::Draw(
    const AVFrame& picture, const graphics::PixelWindow& part, const graphics::PixelTarget& target)
{
    // The stored height decides, for turned pictures too: 720 rows give BT.709, 576 give BT.601.
    int const unsaid_colors = picture.height >= kHighDefinition ? SWS_CS_ITU709 : SWS_CS_ITU601;
    if (!IsTurned())
        return converter_.Convert(picture, unsaid_colors, part, target);
    // This frame has the target's size with the sides swapped back, so no more pixels are turned
    // than are shown.
    auto const stored =
        turn_.swaps ? MakeFrame(target.height, target.width, 0, 0) : MakeFrame(target.width, target.height, 0, 0);
    if (!stored || !converter_.Convert(picture, unsaid_colors, Unturned(part, picture), Target(*stored)))
        return false;
    TurnRight(View(*stored), target);
    return true;
}

// With a clockwise quarter turn of a stored 1920 by 1080, the seen part at left 80, top 0, of 1000
// by 480, first becomes left 0, top 80, of 480 by 1000. Mirroring then puts its top at 1080 - 80 -
// 1000 = 0.
graphics::PixelWindow PictureConverter::Unturned(const graphics::PixelWindow& part, const AVFrame& picture) const
{
    graphics::PixelWindow stored = part;
    if (turn_.swaps)
        stored = {part.top, part.left, part.height, part.width};
    // Mirrors are told along the screen's axes, and after a swap the screen's y runs along the
    // stored x.
    bool const mirrors_x = turn_.swaps ? turn_.mirrors_y : turn_.mirrors_x;
    bool const mirrors_y = turn_.swaps ? turn_.mirrors_x : turn_.mirrors_y;
    if (mirrors_x)
        stored.left = picture.width - stored.left - stored.width;
    if (mirrors_y)
        stored.top = picture.height - stored.top - stored.height;
    return stored;
}

void PictureConverter::TurnRight(const graphics::PixelView& from, const graphics::PixelTarget& to) const
{
    // Steps in bytes through the stored pixels. With swapped sides, one row down the screen is the
    // next pixel of a stored row, and one pixel to the right is another stored row.
    ptrdiff_t const row = turn_.swaps ? 4 : from.stride;
    ptrdiff_t const column = turn_.swaps ? from.stride : 4;
    for (int32_t y = 0; y < to.height; y++) {
        const uint8_t* const line = from.pixels + (turn_.mirrors_y ? to.height - 1 - y : y) * row;
        auto* const pixels = reinterpret_cast<uint32_t*>(to.Row(y));
        for (int32_t x = 0; x < to.width; x++)
            pixels[x] = *reinterpret_cast<const uint32_t*>(line + (turn_.mirrors_x ? to.width - 1 - x : x) * column);
    }
}

}
