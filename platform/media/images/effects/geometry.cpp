#include "effects.h"

#include "platform/com/server.h"
#include "platform/graphics/resample.h"
#include "platform/media/frame_transform.h"
#include "platform/media/images/drawing/layer.h"
#include "platform/media/images/drawing/upright.h"

#include <algorithm>
#include <cmath>

namespace images {
namespace {

// The picture as a sheet that is turned on an empty screen.
Frame DrawRotated(const Frame& picture, Axis axis, double degrees)
{
    Layer layer;
    layer.Set(picture);
    return PaintNewFrame(picture, layer.IsOpaque(), [&](const Stage& stage) {
        stage.Clear();
        stage.Draw(layer.Picture(), stage.Screen().Turned(axis, degrees));
    });
}

// Turns over by half a circle; on the way the sheet is seen from the side.
Effect TurnedOver(Axis axis, Orientation end)
{
    return [=](const Frame& picture, const Strength& strength) {
        double const way = strength.Now();
        return way >= 1 ? TurnUpright(picture, end) : DrawRotated(picture, axis, 180 * way);
    };
}

}

Effect Rotation(const Settings& settings)
{
    double const angle = std::remainder(settings.Number("angle"), 360);
    if (settings.IsSteady() && std::remainder(angle, 90) == 0) {
        Orientation const orientation = angle == 0 ? Orientation::Normal
            : angle == 90                          ? Orientation::Rotate90
            : angle == -90                         ? Orientation::Rotate270
                                                   : Orientation::Rotate180;
        return [orientation](const Frame& picture, const Strength&) { return TurnUpright(picture, orientation); };
    }
    return [angle = settings.Number("angle")](const Frame& picture, const Strength& strength) {
        return DrawRotated(picture, Axis::Z, angle * strength.Now());
    };
}

Effect Flip(const Settings&)
{
    return TurnedOver(Axis::X, Orientation::FlipVertical);
}

Effect Mirror(const Settings&)
{
    return TurnedOver(Axis::Y, Orientation::FlipHorizontal);
}

Effect Zoom(const Settings& settings)
{
    Part const end = settings.Area();
    return [end](const Frame& picture, const Strength& strength) {
        Frame const changed = media::MakeLike(*picture);
        if (!changed)
            return changed;
        // The size changes by equal shares in equal times, which looks even; the place follows so that one point of the
        // picture stays where it is.
        double const way = strength.Now();
        auto const along = [way](double begin, double length, double& window, double& extent) {
            extent = std::pow(length, way);
            double const moved = length < 0.999 ? (1 - extent) / (1 - length) : way;
            window = begin * moved;
        };
        double left, top, width, height;
        along(end.left, end.right - end.left, left, width);
        along(end.top, end.bottom - end.top, top, height);
        PixelView const from = media::View(*picture);
        Resample(from, {left * from.width, top * from.height, width * from.width, height * from.height},
            media::Target(*changed), Filter::Cubic);
        return changed;
    };
}

Effect Resize(const Settings& settings)
{
    int32_t const width = settings.Int("width"), height = settings.Int("height"), type = settings.Int("type");
    return [=](const Frame& picture, const Strength&) -> Frame {
        if (width <= 0 || height <= 0)
            return nullptr;
        auto const format = com::Create<CKIVVideoFormat>();
        format->SetWidth(width);
        format->SetHeight(height);
        // The picture keeps its shape on the screen, whatever its pixels are.
        format->SetAspectRatioX(picture->AspectRatioX());
        format->SetAspectRatioY(picture->AspectRatioY());
        auto const transform = com::Create<CKIVVideoFrameTransform>();
        transform->SetFormat(format.Get());
        transform->SetResizeMode(type);
        return transform->Transform(picture.Get());
    };
}

}
