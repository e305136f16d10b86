/*
 * Moves the two pictures as whole sheets, halves or strips. Each function draws both onto the
 * stage, and what is drawn later lies over what came before, so the order of the calls decides
 * which picture is on top. Directions are template arguments, -1, 0 or 1 to the right and down,
 * and Ease gives the movements a gentle start and end.
 */
#include "recipe.h"

#include "platform/graphics/mix.h"

namespace images {
namespace {

// A little more than the picture: its edge goes on under its neighbour, so that no seam shows between them.
constexpr Part kBeyond{-0.01, -0.01, 1.01, 1.01};

// The way to a neighbouring screen.
Vector Way(const Stage& stage, int right, int down)
{
    // The screen is 1 high and as wide as its shape, so this is exactly one screen.
    return {right * stage.Shape(), double(down), 0};
}

template <int right, int down>
void Push(const Stage& stage, const Texture& from, const Texture& to, double t)
{
    Vector const way = Way(stage, right, down);
    stage.Draw(from, stage.Screen().Moved(way * Ease(t)), {}, kBeyond);
    // Starts one screen behind the old picture and ends at rest: to the left with a shape of 2, it
    // goes from 2 to 0.
    stage.Draw(to, stage.Screen().Moved(way * (Ease(t) - 1)));
}

template <int right, int down>
void Cover(const Stage& stage, const Texture& from, const Texture& to, double t)
{
    stage.Draw(from, stage.Screen(), {1, 1 - 0.5 * Ease(t)});
    // Drawn second, so that it slides over the old picture, which stays where it is.
    stage.Draw(to, stage.Screen().Moved(Way(stage, right, down) * (Ease(t) - 1)));
}

template <int right, int down>
void Uncover(const Stage& stage, const Texture& from, const Texture& to, double t)
{
    // The second number rises from 0.5 to 1, while Cover lowers it from 1 to 0.5 for the picture
    // that disappears.
    stage.Draw(to, stage.Screen(), {1, 0.5 + 0.5 * Ease(t)});
    stage.Draw(from, stage.Screen().Moved(Way(stage, right, down) * Ease(t)));
}

// The old picture breaks in the middle and leaves to both sides.
template <int right, int down>
void Split(const Stage& stage, const Texture& from, const Texture& to, double t)
{
    stage.Draw(to, stage.Screen(), {1, 0.5 + 0.5 * Ease(t)});
    // Half a screen is enough, as each half of the picture starts at the middle.
    Vector const way = Way(stage, right, down) * (Ease(t) / 2);
    // For the doors this is the right half, from 0.5 to 1, going right; the next line sends the
    // left half, 0 to 0.5, to the left. With 0, 1 they are the lower and the upper half.
    stage.Draw(from, stage.Screen().Moved(way), {}, {0.5 * right, 0.5 * down, 1, 1});
    stage.Draw(from, stage.Screen().Moved(way * -1), {}, {0, 0, 1 - 0.5 * right, 1 - 0.5 * down});
}

// Every other strip goes the other way.
void Strips(const Stage& stage, const Texture& from, const Texture& to, double t)
{
    constexpr int kStrips = 8;
    stage.Draw(to, stage.Screen());
    for (int i = 0; i < kStrips; i++) {
        Vector const way = Way(stage, i % 2 ? -1 : 1, 0) * Ease(t);
        // The eight strips join without gaps: the first takes 0 to 0.125 of the height, the next
        // 0.125 to 0.25.
        Part const strip{0, double(i) / kStrips, 1, double(i + 1) / kStrips};
        stage.Draw(from, stage.Screen().Moved(way), {}, strip);
    }
}

constexpr const char* kSlides = "Slides";

const Recipe kRecipes[] = {
    {80, "Push to the left", kSlides, Scene{&Push<-1, 0>}},
    {81, "Push to the right", kSlides, Scene{&Push<1, 0>}},
    {82, "Push up", kSlides, Scene{&Push<0, -1>}},
    {83, "Push down", kSlides, Scene{&Push<0, 1>}},
    {84, "Cover to the left", kSlides, Scene{&Cover<-1, 0>}},
    {85, "Cover to the right", kSlides, Scene{&Cover<1, 0>}},
    {86, "Cover up", kSlides, Scene{&Cover<0, -1>}},
    {87, "Cover down", kSlides, Scene{&Cover<0, 1>}},
    {88, "Pull away to the left", kSlides, Scene{&Uncover<-1, 0>}},
    {89, "Pull away to the right", kSlides, Scene{&Uncover<1, 0>}},
    {90, "Pull away up", kSlides, Scene{&Uncover<0, -1>}},
    {91, "Pull away down", kSlides, Scene{&Uncover<0, 1>}},
    {92, "Sliding doors", kSlides, Scene{&Split<1, 0>}},
    {93, "Lift and floor", kSlides, Scene{&Split<0, 1>}},
    {94, "Strips", kSlides, Scene{&Strips}},
};

}

std::span<const Recipe> Slides()
{
    return kRecipes;
}

}
