/*
 * Describes wipes by functions that give each place a number; the lowest numbers change first.
 * MakeOrder calls them with x and y between 0 and 1, counted from the upper left, and rescales the
 * results, so a minus sign is enough to reverse a wipe.
 */
#include "recipe.h"

#include <cmath>

namespace images {
namespace {

constexpr const char* kWipes = "Wipes";
// Share of the whole range of orders that is changing at once. A pixel takes 0.12 / 1.12, or about
// 11%, of the transition to change.
constexpr double kSoft = 0.12;

const Recipe kRecipes[] = {
    {20, "To the right", kWipes, Wipe{[](double x, double, double) { return x; }, kSoft}},
    {21, "To the left", kWipes, Wipe{[](double x, double, double) { return -x; }, kSoft}},
    {22, "Down", kWipes, Wipe{[](double, double y, double) { return y; }, kSoft}},
    {23, "Up", kWipes, Wipe{[](double, double y, double) { return -y; }, kSoft}},
    {24, "From the upper left", kWipes, Wipe{[](double x, double y, double) { return x + y; }, kSoft}},
    {25, "From the upper right", kWipes, Wipe{[](double x, double y, double) { return y - x; }, kSoft}},
    {26, "From the lower left", kWipes, Wipe{[](double x, double y, double) { return x - y; }, kSoft}},
    {27, "From the lower right", kWipes, Wipe{[](double x, double y, double) { return -x - y; }, kSoft}},
    {28, "Curtain opens", kWipes, Wipe{[](double x, double, double) { return std::abs(x - 0.5); }, kSoft}},
    {29, "Curtain closes", kWipes, Wipe{[](double x, double, double) { return -std::abs(x - 0.5); }, kSoft}},
    {30, "From the middle line", kWipes, Wipe{[](double, double y, double) { return std::abs(y - 0.5); }, kSoft}},
    {31, "To the middle line", kWipes, Wipe{[](double, double y, double) { return -std::abs(y - 0.5); }, kSoft}},
};

}

std::span<const Recipe> Wipes()
{
    return kRecipes;
}

}
