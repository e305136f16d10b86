#include "bgra.h"

#include <algorithm>
#include <new>

namespace media::files {
namespace {

// The scaler writes this many pixels at once, also where a row ends before.
constexpr int kPixelsAtOnce = 16;

}

bool BgraConverter::Convert(const AVFrame& picture, int unsaid_colors, IKIVUncompressedVideoFrame& frame)
{
    FrameHandle const converted = HdrConverter::IsHdr(picture) ? hdr_.Convert(picture) : nullptr;
    return Scale(converted ? *converted : picture, unsaid_colors, frame);
}

bool BgraConverter::Scale(const AVFrame& picture, int unsaid_colors, IKIVUncompressedVideoFrame& frame)
{
    int const width = picture.width, height = picture.height;
    scaler_.reset(sws_getCachedContext(scaler_.release(), width, height, static_cast<AVPixelFormat>(picture.format),
        width, height, AV_PIX_FMT_BGRA, flags_, nullptr, nullptr, nullptr));
    if (!scaler_)
        return false;
    bool const said = picture.colorspace != AVCOL_SPC_UNSPECIFIED && picture.colorspace != AVCOL_SPC_RGB;
    const int* const colors = sws_getCoefficients(said ? picture.colorspace : unsaid_colors);
    sws_setColorspaceDetails(
        scaler_.get(), colors, picture.color_range == AVCOL_RANGE_JPEG, colors, 1, 0, 1 << 16, 1 << 16);

    if (width % kPixelsAtOnce == 0) {
        uint8_t* const rows[4] = {frame.Buffer()};
        int const strides[4] = {frame.Stride()};
        return sws_scale(scaler_.get(), picture.data, picture.linesize, 0, height, rows, strides) == height;
    }
    FrameHandle const padded = NewFrame();
    padded->format = AV_PIX_FMT_BGRA;
    padded->width = (width / kPixelsAtOnce + 1) * kPixelsAtOnce;
    padded->height = height;
    if (av_frame_get_buffer(padded.get(), 0) < 0)
        throw std::bad_alloc();
    if (sws_scale(scaler_.get(), picture.data, picture.linesize, 0, height, padded->data, padded->linesize) != height)
        return false;
    for (int y = 0; y < height; y++)
        std::copy_n(padded->data[0] + ptrdiff_t(y) * padded->linesize[0], width * 4,
            frame.Buffer() + ptrdiff_t(y) * frame.Stride());
    return true;
}

}
