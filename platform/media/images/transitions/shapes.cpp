/*
 * Gives the orders for wipes in the form of figures and turning hands. Each function maps a place
 * on the screen to a number, and places with low numbers show the new picture first. Most of them
 * go through Place, which measures from the middle in units of the screen's height, so that
 * circles stay round on a wide screen. The table pairs each order with the softness of its border.
 */
#include "recipe.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace images {
namespace {

using std::numbers::pi;

// A place from the middle of the screen, which is 1 high.
struct Place {
    // With a shape of 2, x runs from -1 to 1 and y from -0.5 to 0.5.
    Place(double x, double y, double shape) : x((x - 0.5) * shape), y(y - 0.5) { }
    double Distance() const { return std::hypot(x, y); }
    // A turn from 0 to 1, clockwise from the top.
    double Turn() const { return std::atan2(-x, y) / (2 * pi) + 0.5; }
    double x;
    double y;
};

double Circle(double x, double y, double shape)
{
    return Place(x, y, shape).Distance();
}

double Diamond(double x, double y, double shape)
{
    Place const place(x, y, shape);
    return std::abs(place.x) + std::abs(place.y);
}

// Has the screen's own shape.
double Frame(double x, double y, double)
{
    // Without the shape, all four edges have the order 0.5 and are reached together.
    return std::max(std::abs(x - 0.5), std::abs(y - 0.5));
}

double Cross(double x, double y, double shape)
{
    Place const place(x, y, shape);
    // The smaller distance counts, so both bars through the middle widen at once.
    return std::min(std::abs(place.x), std::abs(place.y));
}

double Star(double x, double y, double shape)
{
    Place const place(x, y, shape);
    // From one of the five points to the dent beside it, and the straight line between the two.
    double const angle = std::abs(std::remainder(place.Turn(), 0.2)) * 2 * pi;
    constexpr double kDent = 0.45;
    double const reach = pi / 5;
    // The factor is 1 at a point, where the angle is 0, and 1 / 0.45 at a dent, 36 degrees on. A
    // dent at 0.45 of a point's distance thus has the same order.
    return place.Distance() * (kDent * std::sin(reach - angle) + std::sin(angle)) / (kDent * std::sin(reach));
}

// How far the heart's outline is from its middle, in each direction.
double HeartOutline(double turn)
{
    constexpr size_t kSteps = 720;
    static auto const outline = [] {
        // One entry more than steps, so that a full turn has an entry of its own to blend towards.
        std::array<double, kSteps + 1> distances;
        for (size_t i = 0; i <= kSteps; i++) {
            double const angle = 2 * pi * double(i) / kSteps;
            double inside = 0, outside = 2;
            // Halves the range between a place inside the curve and one outside it, 15 times until
            // it is narrow enough. y points up here, unlike on the screen, so turn 0 meets the
            // notch at the top.
            while (outside - inside > 1e-4) {
                double const middle = (inside + outside) / 2;
                double const x = middle * std::sin(angle);
                double const y = middle * std::cos(angle) + 0.1;
                double const ring = x * x + y * y - 1;
                (ring * ring * ring - x * x * y * y * y < 0 ? inside : outside) = middle;
            }
            distances[i] = inside;
        }
        return distances;
    }();
    double const step = turn * kSteps;
    // A turn of exactly 1 gives step 720; held at 719, it blends fully into the last entry.
    auto const before = std::min(static_cast<size_t>(step), kSteps - 1);
    return std::lerp(outline[before], outline[before + 1], step - double(before));
}

double Heart(double x, double y, double shape)
{
    Place const place(x, y, shape);
    return place.Distance() / HeartOutline(place.Turn());
}

template <double (*order)(double, double, double)>
double Inwards(double x, double y, double shape)
{
    // Turns the order round, so that the figure closes from the outside.
    return -order(x, y, shape);
}

double Clock(double x, double y, double shape)
{
    return Place(x, y, shape).Turn();
}

double TwoHands(double x, double y, double shape)
{
    // Opposite places get the same number, so two hands sweep half a turn each.
    return std::fmod(Place(x, y, shape).Turn(), 0.5);
}

double Fan(double x, double y, double shape)
{
    // Lowest at the top, -0.5, and 0 at the bottom: the fan opens to both sides from the top.
    return std::abs(Place(x, y, shape).Turn() - 0.5) * -1;
}

// A hand at the lower edge sweeps over the screen.
double Wiper(double x, double y, double shape)
{
    // The hinge lies slightly below the screen, so the second argument stays positive and the
    // angle grows steadily from left to right.
    return std::atan2((x - 0.5) * shape, 1.05 - y);
}

double Whirl(double x, double y, double shape)
{
    Place const place(x, y, shape);
    // Places farther out lag behind the hand, which bends it into a spiral. The 2 keeps the sum
    // from going negative, where fmod would give negative results.
    return std::fmod(place.Turn() + 2 - place.Distance() * 0.9, 1.0);
}

constexpr const char* kShapes = "Shapes";

const Recipe kRecipes[] = {
    {40, "Circle opens", kShapes, Wipe{&Circle, 0.04}},
    {41, "Circle closes", kShapes, Wipe{&Inwards<&Circle>, 0.04}},
    {42, "Diamond opens", kShapes, Wipe{&Diamond, 0.04}},
    {43, "Diamond closes", kShapes, Wipe{&Inwards<&Diamond>, 0.04}},
    {44, "Frame opens", kShapes, Wipe{&Frame, 0.04}},
    {45, "Frame closes", kShapes, Wipe{&Inwards<&Frame>, 0.04}},
    {46, "Heart", kShapes, Wipe{&Heart, 0.03}},
    {47, "Star", kShapes, Wipe{&Star, 0.03}},
    {48, "Cross", kShapes, Wipe{&Cross, 0.04}},
    {49, "Clock", kShapes, Wipe{&Clock, 0.03}},
    {50, "Two hands", kShapes, Wipe{&TwoHands, 0.03}},
    {51, "Fan", kShapes, Wipe{&Fan, 0.03}},
    {52, "Wiper", kShapes, Wipe{&Wiper, 0.05}},
    {53, "Whirl", kShapes, Wipe{&Whirl, 0.06}},
};

}

std::span<const Recipe> Shapes()
{
    return kRecipes;
}

}
