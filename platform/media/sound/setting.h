#pragma once

#include "platform/xml/document.h"

namespace media {

// A number that an element may set.
struct Setting {
    const char* attribute;
    double standard;
    double least;
    double most;
};

double Read(const Setting& setting, const xml::Node& element);

}
