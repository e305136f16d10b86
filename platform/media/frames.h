#pragma once
// Video frames as pictures: their pixels, their shape, and new frames like them.

#include "data.h"

#include "platform/graphics/pixels.h"

namespace media {

// Whether there is a picture, with as many bytes as its size needs.
bool HasPixels(const IKIVUncompressedVideoFrame* frame);

// The width of a whole picture to its height as it is seen; without an aspect its pixels are square.
double Shape(int32_t aspect_x, int32_t aspect_y, int32_t width, int32_t height);
double ShapeOf(const IKIVUncompressedVideoFrame& frame);
// Whether one can stand in the place of the other: as many pixels, seen in the same shape.
bool FitTheSameScreen(const IKIVUncompressedVideoFrame& a, const IKIVUncompressedVideoFrame& b);

graphics::PixelView View(const IKIVUncompressedVideoFrame& frame);
// For writing: from here on the bytes are the frame's own.
graphics::PixelTarget Target(IKIVUncompressedVideoFrame& frame);

// A new frame of the same size, shape, row order and time; the pixels are not set.
ComPtr<IKIVUncompressedVideoFrame> MakeLike(const IKIVUncompressedVideoFrame& frame);
// Time stamp, duration and discontinuity.
void CopyTime(const IVODUzuruData& from, IVODUzuruData& to);

}
