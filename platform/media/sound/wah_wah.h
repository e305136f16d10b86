#pragma once

#include "effect.h"

#include "platform/xml/document.h"

namespace media {

// A narrow filter that opens and closes: "Speed" times a second, between "LowFrequency" and "HighFrequency".
EffectSettings WahWah(const xml::Node& element, double length);

}
