#pragma once

#include "platform/graphics/files/files.h"

#include <cstdint>

namespace images {

constexpr int64_t kMostPixels = int64_t(1) << 28;
// Scans of white paper are the emptiest pictures there are.
constexpr int64_t kMostPixelsPerByte = 20000;
// Whether a file of so many bytes may hold a picture of that size. Small pictures may be as empty as they like.
bool IsPlausible(graphics::Size size, int64_t bytes, int64_t most_pixels_per_byte = kMostPixelsPerByte);

// The smallest whole part of a picture's size that still fills the wanted one; 0 is as large as it is.
graphics::Size SizeToKeep(graphics::Size whole, graphics::Size wanted);

// Memory for a picture that is being read. Where several threads read large pictures, each waits until there is room
// for its own; one that needs more than there ever is is read alone.
class Room {
public:
    explicit Room(int64_t bytes);
    Room(const Room&) = delete;
    ~Room();

private:
    int64_t const bytes_;
};

}
