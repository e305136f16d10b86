#pragma once
// What the window says of the disc in a drive, and what can be done with it.

#include <cstdint>
#include <string>
#include <vector>

namespace disctorch {

// As the disc writer tells it.
struct Disc {
    int32_t type = 0;
    int32_t state = 0;
    int32_t capacity = 0; // in sectors; 0 when it is not known
    std::string id = {}; // of a used one

    bool operator==(const Disc&) const = default;
};

enum DiscUse { kNoDiscInside, kNotWritable, kWritable, kWritableOnceErased };
DiscUse UseOf(const Disc& disc);

std::string TypeText(const Disc& disc); // "DVD-RW"
std::string StateText(const Disc& disc); // "Disc Empty"

// What fits on it, in sectors; 0 when nobody knows.
int32_t CapacityOf(const Disc& disc);

// Speeds in KB/s as multiples of what the disc's family calls 1x: "2.4 x".
std::string SpeedText(const Disc& disc, int32_t speed);
std::string SpeedUnitText(const Disc& disc); // "(DVD 1x = 1350 Kb/sec)"; empty without a disc

}
