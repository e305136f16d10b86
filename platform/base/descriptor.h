#pragma once

#include <unistd.h>
#include <utility>

namespace base {

// Owns an open file of the system.
class Descriptor {
public:
    Descriptor() = default;
    explicit Descriptor(int number) : number_(number) { }
    Descriptor(Descriptor&& other) noexcept : number_(std::exchange(other.number_, -1)) { }
    ~Descriptor() { Close(); }
    Descriptor& operator=(Descriptor other) noexcept
    {
        std::swap(number_, other.number_);
        return *this;
    }

    // False when data that was written before could not be kept.
    bool Close() { return number_ < 0 || close(std::exchange(number_, -1)) == 0; }
    int Number() const { return number_; }
    explicit operator bool() const { return number_ >= 0; }

private:
    int number_ = -1;
};

}
