#pragma once

#include <stdexcept>
#include <string>
#include <vector>

namespace slideshow {

// Why there is no slideshow, told to the user as it stands.
struct Failure : std::runtime_error {
    using std::runtime_error::runtime_error;
    // Several reasons, each on a line of its own.
    explicit Failure(const std::vector<std::string>& reasons) : runtime_error(Lines(reasons)) { }

private:
    static std::string Lines(const std::vector<std::string>& reasons)
    {
        std::string lines;
        for (auto& reason : reasons)
            lines += (lines.empty() ? "" : "\n") + reason;
        return lines;
    }
};

// No room is left on the disk where the slideshow's folder lies.
struct DiskFull : Failure {
    explicit DiskFull(const std::string& folder)
        : Failure("The disk is full: there is no room for the slideshow in '" + folder + "'")
    {
    }
};

}
