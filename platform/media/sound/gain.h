#pragma once
// Effects that only change the volume.

#include "effect.h"

#include "platform/xml/document.h"

namespace media {

// The length in milliseconds is that of the effect.
EffectSettings Amplify(const xml::Node& element, double length);
EffectSettings Silence(const xml::Node& element, double length);
EffectSettings Invert(const xml::Node& element, double length);
EffectSettings Fade(const xml::Node& element, double length);
EffectSettings Envelope(const xml::Node& element, double length);

}
