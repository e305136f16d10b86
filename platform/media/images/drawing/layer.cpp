/*
 * Carries pictures between video frames, whose alpha is straight, and drawing code that needs it
 * multiplied in. Layer::Set prepares a frame as something to draw from; the painting functions
 * open a Stage on a frame, let the caller draw, and divide the alpha out again. Opaque pictures
 * skip both conversions, since multiplying by full alpha changes nothing.
 */
#include "layer.h"

#include "platform/graphics/resample.h"

#include <new>

namespace images {

void Layer::Set(const Frame& frame, int32_t width, int32_t height)
{
    bool const same_size = texture_.Whole().width == width && texture_.Whole().height == height;
    // Content and size together decide whether the prepared copy still holds; a match on both
    // skips the scan for alpha and the resampling.
    if (frame->ContentId() != content_id_ || !same_size) {
        changed_ = nullptr;
        content_id_ = frame->ContentId();
        PixelView const old = media::View(*frame);
        opaque_ = graphics::IsOpaque(old);
        bool const fits = old.width == width && old.height == height;
        if (!fits || !opaque_) {
            changed_ = media::MakeFrame(width, height, 0, 0);
            if (!changed_)
                throw std::bad_alloc();
            PixelTarget const target = media::Target(*changed_);
            if (fits)
                Copy(old, target);
            else
                Resample(old, {0, 0, double(old.width), double(old.height)}, target, Filter::Linear);
            if (!opaque_)
                Premultiply(target);
        }
    }
    // Without a changed copy the texture is given the frame's own pixels, so it is set again even
    // when the content id is the same.
    texture_.Set(media::View(changed_ ? *changed_ : *frame), content_id_);
}

Frame PaintOnCopy(const Frame& picture, const std::function<void(const Stage&)>& paint)
{
    bool const opaque = IsOpaque(media::View(*picture));
    return PaintNewFrame(picture, opaque, [&](const Stage& stage) {
        Copy(media::View(*picture), stage.Target());
        if (!opaque)
            Premultiply(stage.Target());
        paint(stage);
    });
}

Frame PaintNewFrame(const Frame& picture, bool opaque, const std::function<void(const Stage&)>& paint)
{
    Frame const painted = media::MakeLike(*picture);
    if (!painted)
        return nullptr;
    // What paint leaves untouched ends up black in an opaque picture and fully transparent
    // otherwise.
    Stage const stage(media::Target(*painted), media::ShapeOf(*picture), opaque ? kOpaqueBlack : 0);
    paint(stage);
    if (!opaque)
        Unpremultiply(stage.Target());
    return painted;
}

void PaintOnto(IKIVUncompressedVideoFrame& picture, const std::function<void(const Stage&)>& paint)
{
    // Decided before painting, so that either both conversions happen or neither does, whatever
    // paint draws.
    bool const opaque = IsOpaque(media::View(picture));
    Stage const stage(media::Target(picture), media::ShapeOf(picture));
    if (!opaque)
        Premultiply(stage.Target());
    paint(stage);
    if (!opaque)
        Unpremultiply(stage.Target());
}

}
