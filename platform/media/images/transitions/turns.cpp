/*
 * Shows the two pictures as flat sheets that are scaled, moved and turned in space. The functions
 * work out the position and light of both sheets from t alone and keep nothing between calls. They
 * draw what lies behind first, so the order of the Draw calls matters. Transition::Draw clears the
 * stage before them and copies a picture itself at the ends, so they serve the time between.
 * Larger z is further from the viewer.
 */
#include "recipe.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace images {
namespace {

constexpr Part kLeftHalf{0, 0, 0.5, 1};
constexpr Part kRightHalf{0.5, 0, 1, 1};

// 0 at both ends of a movement, 1 in its middle.
double Swell(double way)
{
    return std::sin(way * std::numbers::pi);
}

// A sheet that is turned away from the viewer gets less light.
Look LightAt(double degrees)
{
    return {1, 1 - 0.6 * std::abs(std::sin(degrees * std::numbers::pi / 180))};
}

// Half way through the easing the new picture has 0.8 of its size, and the old one, drawn over it,
// has twice its size.
void FlyThrough(const Stage& stage, const Texture& from, const Texture& to, double t)
{
    double const way = Ease(t);
    stage.Draw(to, stage.Screen().Scaled(0.6 + 0.4 * way));
    stage.Draw(from, stage.Screen().Scaled(1 + 2 * way), {1 - way, 1});
}

void FlyAway(const Stage& stage, const Texture& from, const Texture& to, double t)
{
    double const way = Ease(t);
    stage.Draw(to, stage.Screen(), {1, 0.5 + 0.5 * way});
    stage.Draw(from, stage.Screen().Scaled(1 - way));
}

void FlyIn(const Stage& stage, const Texture& from, const Texture& to, double t)
{
    double const way = Ease(t);
    stage.Draw(from, stage.Screen(), {1, 1 - 0.5 * way});
    stage.Draw(to, stage.Screen().Scaled(way));
}

void SpinIn(const Stage& stage, const Texture& from, const Texture& to, double t)
{
    double const way = Ease(t);
    stage.Draw(from, stage.Screen(), {1, 1 - 0.5 * way});
    // The turn runs from -360 to 0 degrees, so the picture arrives upright just as it reaches full
    // size.
    stage.Draw(to, stage.Screen().Scaled(way).Turned(Axis::Z, 360 * (way - 1)));
}

void SpinAway(const Stage& stage, const Texture& from, const Texture& to, double t)
{
    double const way = Ease(t);
    stage.Draw(to, stage.Screen(), {1, 0.5 + 0.5 * way});
    stage.Draw(from, stage.Screen().Scaled(1 - way).Turned(Axis::Z, 360 * way));
}

// A card with one picture on each side.
template <Axis axis>
void Flip(const Stage& stage, const Texture& from, const Texture& to, double t)
{
    // The card moves back while it turns, and middle moves with it to keep the axis in the card's
    // centre. From 90 degrees on the new picture is seen, turned by 180 less: at 135 it stands at
    // -45, and at 180 it is flat and not mirrored.
    double const angle = 180 * Ease(t);
    Sheet const card = stage.Screen().Moved({0, 0, 0.8 * Swell(Ease(t))});
    Vector const middle{0, 0, 0.8 * Swell(Ease(t))};
    if (angle < 90)
        stage.Draw(from, card.Turned(axis, angle, middle), LightAt(angle));
    else
        stage.Draw(to, card.Turned(axis, angle - 180, middle), LightAt(angle));
}

// Two sides of a box. One way round the new picture comes from the right or from below.
template <Axis axis, int direction>
void Box(const Stage& stage, const Texture& from, const Texture& to, double t)
{
    double const way = Ease(t);
    // The box is as deep as the turning side is long, so that its sides meet at the edge. Half way
    // round, a box 1.78 deep would push its edge about 0.37 out of the screen; moving it back by
    // 0.5 keeps it behind.
    double const depth = axis == Axis::Y ? stage.Shape() : 1;
    double const back = 0.5 * Swell(way);
    Vector const middle{0, 0, depth / 2 + back};
    Sheet const front = stage.Screen().Moved({0, 0, back});
    auto const side = [&](const Texture& picture, double degrees) {
        stage.Draw(picture, front.Turned(axis, degrees * direction, middle), LightAt(degrees));
    };
    // The side that is turned further away may lie behind the other.
    if (way < 0.5) {
        // The two sides stay 90 degrees apart. At way 0.25 the new one is at 67.5 and the old one
        // at -22.5, so the new one is drawn first; at 0.75 it is the other way round.
        side(to, 90 - 90 * way);
        side(from, -90 * way);
    } else {
        side(from, -90 * way);
        side(to, 90 - 90 * way);
    }
}

void Doors(const Stage& stage, const Texture& from, const Texture& to, double t)
{
    double const way = Ease(t);
    double const edge = stage.Shape() / 2;
    // The new picture comes forward from 1.5 behind the screen while its light rises from 0.3 to
    // 1. The doors go over it, hinged at the screen's outer edges.
    stage.Draw(to, stage.Screen().Moved({0, 0, 1.5 * (1 - way)}), {1, 0.3 + 0.7 * way});
    stage.Draw(from, stage.Screen().Turned(Axis::Y, -95 * way, {-edge, 0, 0}), LightAt(95 * way), kLeftHalf);
    stage.Draw(from, stage.Screen().Turned(Axis::Y, 95 * way, {edge, 0, 0}), LightAt(95 * way), kRightHalf);
}

// The right half turns over the middle like a page; on its back is the new picture's left half.
void Page(const Stage& stage, const Texture& from, const Texture& to, double t)
{
    double const angle = 180 * Ease(t);
    // What lies under the turning page is in its shadow.
    double const side = std::cos(angle * std::numbers::pi / 180);
    // The shadow changes sides when the page stands upright. At 60 degrees the cosine is 0.5 and
    // the right half has 0.75 of its light; at 120 degrees the left half has.
    stage.Draw(from, stage.Screen(), {1, 1 - 0.5 * std::max(-side, 0.0)}, kLeftHalf);
    stage.Draw(to, stage.Screen(), {1, 1 - 0.5 * std::max(side, 0.0)}, kRightHalf);
    if (angle < 90)
        stage.Draw(from, stage.Screen().Turned(Axis::Y, -angle), LightAt(angle), kRightHalf);
    else
        stage.Draw(to, stage.Screen().Turned(Axis::Y, 180 - angle), LightAt(angle), kLeftHalf);
}

// Both pictures walk around each other, always facing the viewer.
void ChangePlaces(const Stage& stage, const Texture& from, const Texture& to, double t)
{
    constexpr double kRadius = 0.8;
    double const angle = std::numbers::pi * Ease(t);
    // With side 1 and depth -1 the new picture starts 1.6 away with a light of 0.2 and ends at the
    // screen with full light, passing on the right. The old one does the reverse on the left. Both
    // are 0.8 away when angle is a quarter turn, where the drawing order has to change.
    auto const draw = [&](const Texture& picture, double side, double depth) {
        Vector const place{side * kRadius * std::sin(angle), 0, kRadius * (1 - depth * std::cos(angle))};
        stage.Draw(picture, stage.Screen().Moved(place), {1, 1 - 0.4 * place.z / kRadius});
    };
    if (t < 0.5) {
        draw(to, 1, -1);
        draw(from, -1, 1);
    } else {
        draw(from, -1, 1);
        draw(to, 1, -1);
    }
}

// The hinge is the lower edge. The angle is 26 degrees at t 0.5 and passes 90 at about 0.93.
void FallOver(const Stage& stage, const Texture& from, const Texture& to, double t)
{
    // Faster and faster, as things fall, until it is seen from its edge.
    double const angle = 104 * t * t;
    stage.Draw(to, stage.Screen(), {1, 0.5 + 0.5 * t});
    stage.Draw(from, stage.Screen().Turned(Axis::X, -angle, {0, 0.5, 0}), LightAt(angle));
}

// The new picture is hinged at the left edge and ends flat over the old one, which has dimmed to
// 0.4 by then.
void SwingIn(const Stage& stage, const Texture& from, const Texture& to, double t)
{
    double const angle = 90 * (1 - Ease(t));
    stage.Draw(from, stage.Screen(), {1, 1 - 0.6 * Ease(t)});
    stage.Draw(to, stage.Screen().Turned(Axis::Y, -angle, {-stage.Shape() / 2, 0, 0}), LightAt(angle));
}

constexpr const char* kTurns = "Zooms and turns";

// Ids must differ from those in the other tables too, since the search by id stops at the first
// match.
const Recipe kRecipes[] = {
    {100, "Fly through", kTurns, Scene{&FlyThrough}},
    {101, "Fly away", kTurns, Scene{&FlyAway}},
    {102, "Fly in", kTurns, Scene{&FlyIn}},
    {103, "Spin in", kTurns, Scene{&SpinIn}},
    {104, "Spin away", kTurns, Scene{&SpinAway}},
    {105, "Card sideways", kTurns, Scene{&Flip<Axis::Y>}},
    {106, "Card head over heels", kTurns, Scene{&Flip<Axis::X>}},
    {107, "Box to the left", kTurns, Scene{&Box<Axis::Y, 1>}},
    {108, "Box to the right", kTurns, Scene{&Box<Axis::Y, -1>}},
    {109, "Box up", kTurns, Scene{&Box<Axis::X, 1>}},
    {110, "Box down", kTurns, Scene{&Box<Axis::X, -1>}},
    {111, "Doors", kTurns, Scene{&Doors}},
    {112, "Page", kTurns, Scene{&Page}},
    {113, "Change places", kTurns, Scene{&ChangePlaces}},
    {114, "Fall over", kTurns, Scene{&FallOver}},
    {115, "Swing in", kTurns, Scene{&SwingIn}},
};

}

// AllTransitions keeps pointers to these entries, so the table has to outlive every use of them.
std::span<const Recipe> Turns()
{
    return kRecipes;
}

}
