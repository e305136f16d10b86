#pragma once

#include <stdexcept>
#include <string>
#include <vector>

namespace slideshow {

struct Options {
    // Instead of a slideshow.
    bool list_transitions = false;

    std::string folder;
    // The photos and clips of each album.
    std::vector<std::vector<std::string>> albums;
    std::vector<std::string> music;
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

// No albums when only help was asked for.
Options ReadOptions(const std::vector<std::string>& arguments);

}
