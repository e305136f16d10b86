#pragma once

#include <stdexcept>
#include <string>
#include <vector>

namespace slideshow {

struct Options {
    std::string folder;
    std::vector<std::string> photos;
    std::string music;
    bool ntsc = false;
    bool wide = false;
    double seconds = 5;
    int transition = 1;
};

// Tells what is wrong with the command line.
struct UsageError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

extern const char* const kUsage;

// Nothing in `photos` when only help was asked for.
Options ReadOptions(const std::vector<std::string>& arguments);

}
