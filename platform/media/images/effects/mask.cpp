/*
 * Joins two pictures along a shape, one seen inside it and the other around it. The constructor
 * accepts the points, Join fits the inner picture to the outer one's screen, Weigh draws the shape
 * as one weight per pixel, and the rows are then mixed by these weights. The weights stay for the
 * next call and are drawn anew only for another size, so Join changes the mask it is called on.
 */
#include "mask.h"

#include "platform/base/numbers.h"
#include "platform/graphics/mix.h"

#include <algorithm>
#include <cairo.h>
#include <memory>
#include <numbers>

namespace images {
namespace {

// The whole picture in the middle of a screen like the other one.
Frame FitOnScreen(const Frame& picture, const Frame& screen)
{
    Layer layer;
    layer.Set(picture);
    return PaintNewFrame(screen, layer.IsOpaque(), [&](const Stage& stage) {
        // Heights count as 1 and widths as shapes. A picture of shape 2 on a screen of 1.6 gets a
        // height of 0.8 and a width of 1.6; a narrower one keeps the full height.
        double const shape = media::ShapeOf(*picture), height = std::min(1.0, stage.Shape() / shape);
        double const width = height * shape;
        stage.Clear();
        stage.Draw(layer.Picture(), {{-width / 2, -height / 2}, {width, 0}, {0, height}});
    });
}

}

Mask::Mask(int32_t type, std::string_view points) : points_(base::ReadDoubles(points))
{
    // A point far outside is as good as one just outside.
    for (double& place : points_)
        place = std::clamp(place, -10.0, 10.0);
    bool const framed = type == int32_t(Shape::Rectangle) || type == int32_t(Shape::Ellipse);
    // Weigh reads the first four numbers of a rectangle or an ellipse unchecked, so fewer are
    // refused here. A polygon may have any count, as Weigh takes whole pairs and leaves out an odd
    // last number.
    if ((framed && points_.size() >= 4) || type == int32_t(Shape::Polygon))
        shape_ = static_cast<Shape>(type);
}

void Mask::Weigh(int32_t width, int32_t height)
{
    if (width == width_ && height == height_)
        return;
    std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)> const surface(
        cairo_image_surface_create(CAIRO_FORMAT_A8, width, height), &cairo_surface_destroy);
    std::unique_ptr<cairo_t, decltype(&cairo_destroy)> const canvas(cairo_create(surface.get()), &cairo_destroy);
    // Points are shares of the width and height, so 0.5 lands at 320 in a width of 640.
    cairo_scale(canvas.get(), width, height);
    if (shape_ == Shape::Polygon) {
        // The first cairo_line_to only sets the start, as the path is still empty, and cairo_fill
        // closes the outline.
        for (size_t i = 0; i + 1 < points_.size(); i += 2)
            cairo_line_to(canvas.get(), points_[i], points_[i + 1]);
    } else if (shape_ == Shape::Rectangle) {
        cairo_rectangle(canvas.get(), points_[0], points_[1], points_[2] - points_[0], points_[3] - points_[1]);
    } else {
        cairo_translate(canvas.get(), (points_[0] + points_[2]) / 2, (points_[1] + points_[3]) / 2);
        // A unit circle is stretched to the frame. The corners may come in either order, and the
        // lower bound is needed because cairo fails on a scale of 0.
        cairo_scale(canvas.get(), std::max(std::abs(points_[2] - points_[0]) / 2, 1e-6),
            std::max(std::abs(points_[3] - points_[1]) / 2, 1e-6));
        cairo_arc(canvas.get(), 0, 0, 1, 0, 2 * std::numbers::pi);
    }
    cairo_fill(canvas.get());
    // Cairo must finish its drawing before the bytes are read directly.
    cairo_surface_flush(surface.get());

    weights_.assign(size_t(width) * height, 0);
    const uint8_t* const covered = cairo_image_surface_get_data(surface.get());
    int const stride = cairo_image_surface_get_stride(surface.get());
    // Rows in the surface can be longer than the width, hence the stride. If cairo has no data to
    // give, all weights stay 0.
    for (int32_t y = 0; covered && y < height; y++) {
        // Stretches 0 to 255 into 0 to 256, so that full cover counts as a whole: 255 becomes 256,
        // while 127 stays 127. That is why the weights need 16 bits.
        std::transform(covered + y * ptrdiff_t(stride), covered + y * ptrdiff_t(stride) + width,
            &weights_[size_t(y) * width], [](int share) { return static_cast<uint16_t>(share + (share >> 7)); });
    }
    width_ = width;
    height_ = height;
}

Frame Mask::Join(const Frame& inside, const Frame& outside)
{
    // An effect may have laid the picture on its side.
    Frame const shown = media::FitTheSameScreen(*inside, *outside) ? inside : FitOnScreen(inside, outside);
    Frame const joined = media::MakeLike(*outside);
    if (!shown || !joined)
        return nullptr;
    // Must come before the loop, which relies on the width_, height_ and weights_ set here.
    Weigh(outside->Width(), outside->Height());
    PixelView const within = media::View(*shown), around = media::View(*outside);
    PixelTarget const target = media::Target(*joined);
    for (int32_t y = 0; y < height_; y++)
        MixRow(around.Row(y), within.Row(y), &weights_[size_t(y) * width_], width_, target.Row(y));
    return joined;
}

}
