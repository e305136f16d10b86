#pragma once
// Views of pictures of 32-bit pixels, from the top row to the bottom one whichever lies first in memory.

#include "data.h"

#include <cstddef>
#include <cstdint>

namespace media {

struct PixelView {
    const uint8_t* pixels;
    ptrdiff_t stride;
    int32_t width;
    int32_t height;

    const uint8_t* Row(int32_t y) const { return pixels + y * stride; }
};

struct PixelTarget {
    uint8_t* pixels;
    ptrdiff_t stride;
    int32_t width;
    int32_t height;

    uint8_t* Row(int32_t y) const { return pixels + y * stride; }
    operator PixelView() const { return {pixels, stride, width, height}; }
};

// Whether there is a picture, with as many bytes as its size needs.
bool HasPixels(const IKIVUncompressedVideoFrame* frame);

// The width of a whole picture to its height as it is seen; without an aspect its pixels are square.
double Shape(int32_t aspect_x, int32_t aspect_y, int32_t width, int32_t height);
double ShapeOf(const IKIVUncompressedVideoFrame& frame);

PixelView View(const IKIVUncompressedVideoFrame& frame);
// For writing: from here on the bytes are the frame's own.
PixelTarget Target(IKIVUncompressedVideoFrame& frame);

// A new frame of the same size, shape, row order and time; the pixels are not set.
ComPtr<IKIVUncompressedVideoFrame> MakeLike(const IKIVUncompressedVideoFrame& frame);
// Time stamp, duration and discontinuity.
void CopyTime(const IVODUzuruData& from, IVODUzuruData& to);

bool IsOpaque(const PixelView& picture);

// Colours of see-through pixels must not bleed into their neighbours: multiplied, they count as much as they are seen.
void MultiplyByAlpha(const PixelTarget& picture);
void DivideByAlpha(const PixelTarget& picture);

}
