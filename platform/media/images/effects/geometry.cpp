/*
 * Turns, moves, zooms and bends pictures by drawing them into new frames. Effects that keep the
 * picture a flat sheet tell DrawSheet where it lies, and those that bend it give SeenThroughGlass
 * a function from a place on the screen to the place in the picture that is seen there. Zooms
 * resample a window of the picture, while steady quarter turns and completed flips go through
 * TurnUpright. Places are counted from the middle of the screen in units of its height, so the
 * sides lie at half its shape and the top and bottom at 0.5.
 */
#include "effects.h"

#include "platform/com/server.h"
#include "platform/graphics/resample.h"
#include "platform/media/frame_transform.h"
#include "platform/media/images/drawing/layer.h"
#include "platform/media/images/drawing/upright.h"
#include "platform/media/images/drawing/warp.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace images {
namespace {

// The picture as a sheet on an empty screen; `place` says how it lies.
template <class Place>
Frame DrawSheet(const Frame& picture, const Place& place)
{
    Layer layer;
    layer.Set(picture);
    return PaintNewFrame(picture, layer.IsOpaque(), [&](const Stage& stage) {
        // The sheet may leave parts of the screen uncovered, so these are emptied before it is
        // drawn.
        stage.Clear();
        stage.Draw(layer.Picture(), place(stage.Screen()));
    });
}

Frame DrawRotated(const Frame& picture, Axis axis, double degrees)
{
    return DrawSheet(picture, [=](const Sheet& screen) { return screen.Turned(axis, degrees); });
}

// `bend` gets a place, the effect's value and the screen's shape.
Effect SeenThroughGlass(const Settings& settings, Point (*bend)(Point at, double value, double shape))
{
    return [value = settings.Share(-1, 0.5), bend](const Frame& picture, const Strength& strength) {
        Layer layer;
        layer.Set(picture);
        return PaintNewFrame(picture, layer.IsOpaque(), [&](const Stage& stage) {
            // The strength scales the value before `bend` gets it. Every bend here leaves places
            // where they are at 0, so the picture eases into its new form without mixing.
            Warp(layer.Picture().Whole(), stage,
                [&](Point at) { return bend(at, value * strength.Now(), stage.Shape()); });
        });
    };
}

// Along one way from the middle to an edge: the middle swells, or shrinks below 0, and the edge stays.
double Swollen(double distance, double edge, double value)
{
    double const share = std::abs(distance) / edge, bulge = 1.5 * std::abs(value);
    // Without a bulge the formula below would divide 0 by 0. From the edge on, places stay as they
    // are.
    if (share >= 1 || bulge < 1e-6)
        return distance;
    // The two formulas are inverse to each other. Halfway to the edge, a value of 1 shows what
    // lies at 0.36 of the way, so the middle looks larger; -1 shows what lies at 0.65, so it looks
    // smaller.
    double const seen =
        value > 0 ? std::tan(share * std::atan(bulge)) / bulge : std::atan(share * bulge) / std::atan(bulge);
    return std::copysign(edge * seen, distance);
}

// 1 in the middle and 0 at the edges, beyond which there is nothing to be seen.
double WithinEdges(double distance, double edge)
{
    // The square makes both sides of the middle alike; halfway to an edge the result is 0.75.
    double const share = distance / edge;
    return std::max(0.0, 1 - share * share);
}

// Turns over by half a circle; on the way the sheet is seen from the side.
Effect TurnedOver(Axis axis, Orientation end)
{
    return [=](const Frame& picture, const Strength& strength) {
        double const way = strength.Now();
        // Halfway the sheet stands at 90 degrees to the screen. At full strength the pixels are
        // rearranged by orientation instead of drawn as a turned sheet.
        return way >= 1 ? TurnUpright(picture, end) : DrawRotated(picture, axis, 180 * way);
    };
}

Effect ZoomTo(const Part& end, bool linear)
{
    return [end, linear](const Frame& picture, const Strength& strength) {
        Frame const changed = media::MakeLike(*picture);
        if (!changed)
            return changed;
        // The size changes by equal shares in equal times, which looks even; the place follows so that one point of the
        // picture stays where it is.
        double const way = strength.Now();
        // Each direction is worked out alone, so the window may change its shape on the way.
        // Towards a length of 0.25, half the way gives an extent of 0.5, or 0.625 if linear.
        auto const along = [&](double begin, double length, double& window, double& extent) {
            extent = linear ? std::lerp(1.0, length, way) : std::pow(length, way);
            // Keeps one point still: with begin 0.3, length 0.25 and extent 0.5, two thirds of the
            // move are done and the window starts at 0.2. The point at 0.4 of the picture then
            // stays at 0.4 of the window from start to end. Near a length of 1 this would divide
            // by almost nothing, so the plain way serves there.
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

}

Effect Rotation(const Settings& settings)
{
    double const angle = std::remainder(settings.Number("angle"), 360);
    // The remainder lies from -180 to 180, so 270 arrives here as -90. A half turn may come as 180
    // or -180, which is why it is the last case and not compared.
    if (settings.IsSteady() && std::remainder(angle, 90) == 0) {
        Orientation const orientation = angle == 0 ? Orientation::Normal
            : angle == 90                          ? Orientation::Rotate90
            : angle == -90                         ? Orientation::Rotate270
                                                   : Orientation::Rotate180;
        return [orientation](const Frame& picture, const Strength&) { return TurnUpright(picture, orientation); };
    }
    // The full angle is used here and not the remainder, so that 720 turns twice while the
    // strength grows.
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
    return ZoomTo(settings.Area(), false);
}

Effect LinearZoom(const Settings& settings)
{
    return ZoomTo(settings.Area(), true);
}

Effect Perspective(const Settings& settings)
{
    // The largest angle is 70 degrees, which stays clear of 90, where the sheet would be seen edge
    // on and vanish.
    return [degrees = 70 * settings.Share(-1, 0.5)](const Frame& picture, const Strength& strength) {
        return DrawRotated(picture, Axis::Y, degrees * strength.Now());
    };
}

Effect Skew(const Settings& settings)
{
    return [share = settings.Share(-1, 0.5)](const Frame& picture, const Strength& strength) {
        return DrawSheet(picture, [slant = share * strength.Now()](Sheet sheet) {
            // The upper edge goes right by half the slant and the lower one left by half, so the
            // middle stays: at 0.5 each moves by 0.25 of the height.
            sheet.corner.x += slant / 2;
            sheet.down.x -= slant;
            return sheet;
        });
    };
}

Effect Shift(const Settings& settings)
{
    return [x = settings.Number("x"), y = settings.Number("y")](const Frame& picture, const Strength& strength) {
        return DrawSheet(picture, [&](const Sheet& screen) {
            // `across` and `down` span the whole screen, so an "x" of 1 at full strength moves the
            // sheet out by exactly its width.
            return screen.Moved(screen.across * (x * strength.Now()) + screen.down * (y * strength.Now()));
        });
    };
}

Effect FillingRotation(const Settings& settings)
{
    return [angle = settings.Number("angle")](const Frame& picture, const Strength& strength) {
        double const degrees = angle * strength.Now(), radians = degrees * std::numbers::pi / 180;
        return DrawSheet(picture, [&](const Sheet& screen) {
            // The turned sheet must still cover the screen's corners, and the shorter side needs
            // the most growth. At 16:9 and 30 degrees the factor is 0.866 + 1.778 * 0.5, about
            // 1.76. The longer side is compared both ways so that upright pictures work too.
            double const shape = screen.across.x, longer = std::max(shape, 1 / shape);
            double const factor = std::abs(std::cos(radians)) + longer * std::abs(std::sin(radians));
            return screen.Scaled(factor).Turned(Axis::Z, degrees);
        });
    };
}

Effect Twirl(const Settings& settings)
{
    return SeenThroughGlass(settings, [](Point at, double value, double) -> Point {
        // Falls from 1 in the middle to 0 at half the height, and its square lets the twist fade
        // out gently. A value of 0.5 turns the middle by 180 degrees and a place at 0.25 by 45.
        double const near = std::max(0.0, 1 - std::hypot(at.x, at.y) / 0.5);
        double const angle = 2 * std::numbers::pi * value * near * near;
        double const cosine = std::cos(angle), sine = std::sin(angle);
        return {at.x * cosine - at.y * sine, at.x * sine + at.y * cosine};
    });
}

Effect Sphere(const Settings& settings)
{
    return SeenThroughGlass(settings, [](Point at, double value, double) -> Point {
        // The lower bound avoids a division by 0 in the very middle, which stays in place whatever
        // the factor is.
        double const distance = std::max(std::hypot(at.x, at.y), 1e-6);
        double const factor = Swollen(distance, 0.5, value) / distance;
        return {at.x * factor, at.y * factor};
    });
}

Effect Cylinder(const Settings& settings)
{
    return SeenThroughGlass(settings,
        [](Point at, double value, double shape) -> Point { return {Swollen(at.x, shape / 2, value), at.y}; });
}

Effect Wave(const Settings& settings)
{
    return SeenThroughGlass(settings, [](Point at, double value, double shape) -> Point {
        // Rows slide sideways by at most 0.08 of the height, in about three waves from top to
        // bottom. WithinEdges holds the left and right sides still, so no gap opens there.
        return {at.x + 0.08 * value * WithinEdges(at.x, shape / 2) * std::sin(at.y * 20), at.y};
    });
}

Effect Ripple(const Settings& settings)
{
    return SeenThroughGlass(settings, [](Point at, double value, double shape) -> Point {
        double const distance = std::max(std::hypot(at.x, at.y), 0.02);
        // Higher or closer waves would show parts of the picture twice.
        double const height = 0.016 * value * WithinEdges(at.x, shape / 2) * WithinEdges(at.y, 0.5);
        // Moves the place along its line from the middle by at most 0.016 of the height. The slope
        // of such a wave is about 0.016 * 40 = 0.64; at 1 or more, places farther out could show
        // what was already seen nearer in.
        double const factor = 1 + height * std::sin(distance * 40) / distance;
        return {at.x * factor, at.y * factor};
    });
}

Effect Resize(const Settings& settings)
{
    int32_t const width = settings.Int("width"), height = settings.Int("height"), type = settings.Int("type");
    return [=](const Frame& picture, const Strength&) -> Frame {
        // Absent attributes read as 0, so a missing size gives no frame at all, not the unchanged
        // picture.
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
