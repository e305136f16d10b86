#pragma once
// The catalogue of sound effects: what each element means, and which attributes it reads.

#include "effect.h"

#include "platform/xml/document.h"

#include <optional>

namespace media {

// Nothing for an element that names no effect. The length in milliseconds is that of the effect.
std::optional<EffectSettings> ReadEffect(const xml::Node& element, double length);

}
