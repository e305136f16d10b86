#pragma once

#include "platform/graphics/files/files.h"

#include <cstdint>

namespace images {

// Pictures of so many pixels are read however empty their files are.
constexpr int64_t kFewPixels = int64_t(1) << 25;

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
