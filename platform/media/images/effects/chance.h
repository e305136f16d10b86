#pragma once
// Chance that depends on nothing but a place: a picture comes out the same in whatever order pictures are made.

#include <cstdint>

namespace images {

inline uint32_t Scatter(uint32_t x, uint32_t y, uint32_t seed)
{
    uint32_t mixed = x * 0x9E3779B1u ^ y * 0x85EBCA77u ^ seed * 0xC2B2AE3Du;
    mixed = (mixed ^ mixed >> 15) * 0x2C1B3C6Du;
    mixed = (mixed ^ mixed >> 12) * 0x297A2D39u;
    return mixed ^ mixed >> 15;
}

// From 0 to 1.
inline double Chance(int32_t x, int32_t y, uint32_t seed)
{
    return Scatter(x, y, seed) / 4294967296.0;
}

// From 0 to 1 without a sudden beginning or end.
double Smooth(double way);
// Soft hills, about 1 wide and between 0 and 1 high.
double Hills(double x, double y, uint32_t seed);

}
