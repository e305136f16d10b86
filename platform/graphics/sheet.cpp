#include "sheet.h"

#include "mix.h"

#include "platform/base/vectorize.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace graphics {
namespace {

// How far the camera stands from the screen, in screen heights.
constexpr double kDistance = 2;

// a * x + b * y + c, over the pixels of the screen.
struct Plane {
    double a;
    double b;
    double c;

    double At(double x, double y) const { return a * x + b * y + c; }
    Plane operator*(double factor) const { return {a * factor, b * factor, c * factor}; }
    Plane operator-(const Plane& other) const { return {a - other.a, b - other.b, c - other.c}; }
};

using Matrix = std::array<Plane, 3>;

Plane Cross(const Plane& p, const Plane& q)
{
    return {p.b * q.c - p.c * q.b, p.c * q.a - p.a * q.c, p.a * q.b - p.b * q.a};
}

// For each pixel of the screen the place in the sheet: across / depth and down / depth, both from 0 to 1 on the sheet.
struct Projection {
    Plane across;
    Plane down;
    Plane depth;
    // How many sheets, by area, a screen pixel would cover at depth 1.
    double area;
};

// False when the sheet is seen from its edge or reaches behind the camera.
bool Project(const Sheet& sheet, double shape, const PixelTarget& target, Projection& projection)
{
    for (Vector const& corner : {sheet.corner, sheet.corner + sheet.across, sheet.corner + sheet.down,
             sheet.corner + sheet.across + sheet.down}) {
        if (corner.z < -0.9 * kDistance)
            return false;
    }
    // The columns of the matrix that leads from the sheet to the screen.
    auto const column = [&](Vector const& v, double w) {
        double const depth = v.z / kDistance + w;
        return Plane{(v.x / shape + depth / 2) * target.width, (v.y + depth / 2) * target.height, depth};
    };
    Plane const across = column(sheet.across, 0);
    Plane const down = column(sheet.down, 0);
    Plane const corner = column(sheet.corner, 1);

    Plane const inverse = Cross(across, down);
    double const determinant = inverse.a * corner.a + inverse.b * corner.b + inverse.c * corner.c;
    if (std::abs(determinant) < 1e-6)
        return false;
    projection = {Cross(down, corner) * (1 / determinant), Cross(corner, across) * (1 / determinant),
        inverse * (1 / determinant), 1 / std::abs(determinant)};
    return true;
}

// One side of the sheet: its distance from a pixel, in pixels, positive inside.
Plane Edge(const Plane& side)
{
    return side * (1 / std::max(std::hypot(side.a, side.b), 1e-12));
}

// Cuts the columns down to those where the edge's distance is more than minus half a pixel.
void Cut(const Plane& edge, double y, double& begin, double& end)
{
    double const start = edge.At(0, y) + 0.5;
    if (std::abs(edge.a) < 1e-9) {
        if (start <= 0)
            end = begin;
    } else if (edge.a > 0) {
        begin = std::max(begin, -start / edge.a);
    } else {
        end = std::min(end, -start / edge.a);
    }
}

struct Line {
    float start;
    float step;
};

Line Along(const Plane& plane, double x, double y)
{
    return {static_cast<float>(plane.At(x, y)), static_cast<float>(plane.a)};
}

// How much of each pixel lies within two pairs of opposite edges.
VECTORIZED void CoverRow(const Line* edges, float opacity, int32_t count, uint16_t* weights)
{
    Line const left = edges[0], right = edges[1], top = edges[2], bottom = edges[3];
    for (int32_t i = 0; i < count; i++) {
        auto const x = static_cast<float>(i);
        auto const inside = [x](Line edge) { return std::min(edge.start + edge.step * x + 0.5f, 1.0f); };
        float const wide = std::max(inside(left) + inside(right) - 1, 0.0f);
        float const high = std::max(inside(top) + inside(bottom) - 1, 0.0f);
        weights[i] = static_cast<uint16_t>(static_cast<int32_t>(wide * high * opacity + 0.5f));
    }
}

VECTORIZED void PlaceRow(
    Line across, Line down, Line depth, int32_t count, float width, float height, int32_t* columns, int32_t* rows)
{
    // From a pixel's corner to its middle, rounded; far outside the picture only the direction counts.
    auto const whole = [](float place) {
        return static_cast<int32_t>(std::min(std::max(place - 127.5f, -1e6f), 1e8f));
    };
    for (int32_t i = 0; i < count; i++) {
        auto const x = static_cast<float>(i);
        float const scale = 256 / (depth.start + depth.step * x);
        columns[i] = whole((across.start + across.step * x) * scale * width);
        rows[i] = whole((down.start + down.step * x) * scale * height);
    }
}

// Draws one sheet, row by row.
class Painter {
public:
    Painter(const PixelTarget& target, const Texture& picture, const Projection& place, const Part& part,
        const Look& look, bool resting)
        : target_(target)
        , picture_(picture)
        , place_(place)
        , edges_{Edge(place.across - place.depth * part.left), Edge(place.depth * part.right - place.across),
              Edge(place.down - place.depth * part.top), Edge(place.depth * part.bottom - place.down)}
        , pixels_(double(picture.Whole().width) * picture.Whole().height * place.area)
        , opacity_(static_cast<float>(std::min(look.opacity, 1.0) * kWhole))
        , darkness_(static_cast<int>(std::lround((1 - std::clamp(look.light, 0.0, 1.0)) * kWhole)))
        , resting_(resting)
        , weights_(target.width)
        , columns_(target.width)
        , rows_(target.width)
        , colors_(size_t(target.width) * 4)
        , smaller_(size_t(target.width) * 4)
    {
    }

    void Paint()
    {
        for (int32_t row = 0; row < target_.height; row++) {
            double begin = 0, end = target_.width;
            for (const Plane& edge : edges_)
                Cut(edge, row + 0.5, begin, end);
            auto const first = std::max(static_cast<int32_t>(std::floor(begin - 0.5)), 0);
            int32_t const count = std::min(static_cast<int32_t>(std::ceil(end + 0.5)), target_.width) - first;
            if (end > begin && count > 0)
                PaintRow(row, first, count);
        }
    }

private:
    void PaintRow(int32_t row, int32_t first, int32_t count)
    {
        if (resting_)
            std::copy_n(picture_.Whole().Row(row) + first * ptrdiff_t(4), count * 4, colors_.data());
        else
            SampleColors(first + 0.5, row + 0.5, count);
        if (darkness_ > 0)
            TintRow(colors_.data(), count, 0, darkness_);

        Line lines[4];
        std::ranges::transform(edges_, lines, [&](const Plane& edge) { return Along(edge, first + 0.5, row + 0.5); });
        CoverRow(lines, opacity_, count, weights_.data());
        BlendRow(colors_.data(), weights_.data(), count, target_.Row(row) + first * ptrdiff_t(4));
    }

    // A picture that is drawn smaller comes from the two copies of itself between whose sizes it lies.
    void SampleColors(double x, double y, int32_t count)
    {
        double const depth = std::max(place_.depth.At(x + count / 2, y), 1e-6);
        double const shrunk = std::log2(std::max(pixels_ / (depth * depth * depth), 1.0)) / 2;
        int const level = static_cast<int>(shrunk + 0.01);
        int const between = static_cast<int>((shrunk - level) * kWhole);
        SampleLevel(level, x, y, count, colors_);
        if (between > 4) {
            SampleLevel(level + 1, x, y, count, smaller_);
            MixBytes(colors_.data(), smaller_.data(), between, count * 4, colors_.data());
        }
    }

    void SampleLevel(int level, double x, double y, int32_t count, std::vector<uint8_t>& colors)
    {
        PixelView const copy = picture_.Level(level);
        PlaceRow(Along(place_.across, x, y), Along(place_.down, x, y), Along(place_.depth, x, y), count,
            static_cast<float>(copy.width), static_cast<float>(copy.height), columns_.data(), rows_.data());
        SampleRow(copy, columns_.data(), rows_.data(), count, colors.data());
    }

    const PixelTarget& target_;
    const Texture& picture_;
    const Projection& place_;
    Plane edges_[4];
    // Picture pixels per screen pixel, where the sheet is at the screen's depth.
    double pixels_;
    float opacity_;
    int darkness_;
    // The picture covers the screen exactly, pixel on pixel.
    bool resting_;

    std::vector<uint16_t> weights_;
    std::vector<int32_t> columns_;
    std::vector<int32_t> rows_;
    std::vector<uint8_t> colors_;
    std::vector<uint8_t> smaller_;
};

}

Sheet Sheet::Moved(Vector way) const
{
    return {corner + way, across, down};
}

Sheet Sheet::Scaled(double factor, Vector center) const
{
    return {center + (corner - center) * factor, across * factor, down * factor};
}

Sheet Sheet::Turned(Axis axis, double degrees, Vector center) const
{
    double const angle = degrees * std::numbers::pi / 180;
    double const cosine = std::cos(angle), sine = std::sin(angle);
    auto const turned = [=](Vector v) -> Vector {
        if (axis == Axis::Z)
            return {v.x * cosine - v.y * sine, v.x * sine + v.y * cosine, v.z};
        if (axis == Axis::X)
            return {v.x, v.y * cosine - v.z * sine, v.y * sine + v.z * cosine};
        return {v.x * cosine - v.z * sine, v.y, v.x * sine + v.z * cosine};
    };
    return {center + turned(corner - center), turned(across), turned(down)};
}

void Stage::Clear() const
{
    Fill(target_, ground_);
}

void Stage::Draw(const Texture& picture, const Sheet& sheet, const Look& look, const Part& part) const
{
    Projection place;
    if (look.opacity <= 0 || !Project(sheet, shape_, target_, place))
        return;
    bool const resting =
        sheet == Screen() && picture.Whole().width == target_.width && picture.Whole().height == target_.height;
    Painter(target_, picture, place, part, look, resting).Paint();
}

}
