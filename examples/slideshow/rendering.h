#pragma once

#include <stdexcept>
#include <string>

namespace slideshow {

struct RenderError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Renders a converter document and shows its progress. False when the user interrupts it.
bool Render(const std::string& document);

}
