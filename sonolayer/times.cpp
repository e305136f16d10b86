/*
 * Reads a number from an attribute and clamps it to ten billion either way; a missing or empty
 * attribute gives the standard value.
 */
#include "times.h"

#include "platform/base/numbers.h"

#include <algorithm>

namespace NSAudioOverlay {

double ReadNumber(const xml::Node& element, const char* name, double standard)
{
    constexpr double kMost = 1e10;
    auto const text = element.Attribute(name);
    return text && !text->empty() ? std::clamp(base::ReadDouble(*text), -kMost, kMost) : standard;
}

}
