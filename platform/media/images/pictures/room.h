#pragma once

#include <cstdint>

namespace images {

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
