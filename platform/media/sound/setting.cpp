/*
 * Reads a number from an attribute and clamps it; without the attribute, the standard value is
 * given unclamped.
 */
#include "setting.h"

#include "platform/base/numbers.h"

#include <algorithm>

namespace media {

double Read(const Setting& setting, const xml::Node& element)
{
    auto const text = element.Attribute(setting.attribute);
    return text ? std::clamp(base::ReadDouble(*text), setting.least, setting.most) : setting.standard;
}

}
