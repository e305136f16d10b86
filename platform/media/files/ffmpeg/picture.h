#pragma once
// Our frames in the colours that encoders take: BT.601 luma and chroma of limited range, chroma at half size.

#include "handles.h"

#include "platform/media/data.h"

namespace media::files {

// A new picture of the frame's size, both sides of which must be even. Transparency does not count.
FrameHandle ToYuv420(const IKIVUncompressedVideoFrame& frame);
// The same for encoders that want another arrangement of BT.601 colours; full range when the format's name says so.
FrameHandle ToYuv(const IKIVUncompressedVideoFrame& frame, AVPixelFormat format);

}
