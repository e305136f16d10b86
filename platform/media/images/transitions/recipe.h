#pragma once
// What a transition is made of. Every recipe is one row of a table; ids stand in albums and never change their meaning.

#include "platform/media/images/drawing/layer.h"

#include <cstdint>
#include <span>
#include <variant>

namespace images {

// The new picture appears place by place: first where the order is lowest, last where it is highest. x and y are
// shares of the screen's width and height, `shape` is its width to its height.
struct Wipe {
    double (*order)(double x, double y, double shape);
    // The width of the border between the pictures, as a share of the whole way.
    double softness;
    // Lets equal shares of the screen appear in equal times, whatever the order's numbers.
    bool even = false;
};

// Both pictures move as sheets over an empty screen.
struct Scene {
    void (*draw)(const Stage& stage, const Texture& from, const Texture& to, double completeness);
};

// Every pixel is made from the two pictures.
struct Blend {
    void (*draw)(const Stage& stage, const Texture& from, const Texture& to, double completeness);
};

struct Recipe {
    int32_t id;
    const char* name;
    const char* category;
    std::variant<Wipe, Scene, Blend> way;
};

std::span<const Recipe> Fades();
std::span<const Recipe> Wipes();
std::span<const Recipe> Shapes();
std::span<const Recipe> Tiles();
std::span<const Recipe> Slides();
std::span<const Recipe> Turns();
std::span<const Recipe> Waves();

// Starts and ends a movement gently.
constexpr double Ease(double way)
{
    return way * way * (3 - 2 * way);
}

// Pseudo-random from 0 to 1, always the same for a place.
double Noise(int32_t column, int32_t row);

}
