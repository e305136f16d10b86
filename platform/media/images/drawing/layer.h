#pragma once
// Drawing on video frames with platform/graphics, which needs premultiplied alpha; frames have straight alpha.

#include "platform/graphics/sheet.h"
#include "platform/media/frames.h"

#include <functional>

namespace images {

// Effects and transitions use the names of platform/graphics everywhere.
using namespace graphics;

using Frame = ComPtr<IKIVUncompressedVideoFrame>;

// A frame as a texture. The work is done once for as long as the frame's content is the same; the frame must live as
// long as the texture is used.
class Layer {
public:
    void Set(const Frame& frame) { Set(frame, frame->Width(), frame->Height()); }
    void Set(const Frame& frame, int32_t width, int32_t height);
    const Texture& Picture() const { return texture_; }
    bool IsOpaque() const { return opaque_; }

private:
    Frame changed_;
    uint64_t content_id_ = 0;
    bool opaque_ = true;
    Texture texture_;
};

// A new frame like the picture, with something drawn on it or on an empty screen of its size.
Frame PaintOnCopy(const Frame& picture, const std::function<void(const Stage&)>& paint);
Frame PaintNewFrame(const Frame& picture, bool opaque, const std::function<void(const Stage&)>& paint);
// The same on the picture itself.
void PaintOnto(IKIVUncompressedVideoFrame& picture, const std::function<void(const Stage&)>& paint);

}
