#pragma once

#include "effect.h"

#include "platform/xml/document.h"

namespace media {

// Everything sounds once more, "Delay" milliseconds later and at the volume "Level".
EffectSettings Echo(const xml::Node& element, double length);

}
