#pragma once

#include <stdexcept>

namespace slideshow {

// Why there is no slideshow, told to the user as it stands.
struct Failure : std::runtime_error {
    using std::runtime_error::runtime_error;
};

}
