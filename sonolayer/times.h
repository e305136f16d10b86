#pragma once

#include "platform/xml/document.h"

namespace NSAudioOverlay {

// Durations up to this many milliseconds count as empty.
inline constexpr double kShortest = 0.99;

// A number of a document, or the standard value where there is none. However large it is written, times stay countable
// in samples.
double ReadNumber(const xml::Node& element, const char* name, double standard = 0);

}
