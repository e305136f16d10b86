#pragma once
// Sound files that exist only in the test: the file reader of this program finds them by name.

#include "tests/support/media/tones.h"

#include <functional>
#include <string>

struct MadeFile {
    tones::Format format;
    double duration;
    std::function<double(double ms, int channel)> wave;
    // Later than that nothing can be read, as in a damaged file.
    double readable = 1e9;
};

void AddMadeFile(const std::string& path, MadeFile file);
// How much sound was read from all files, in milliseconds.
double ReadSoFar();
