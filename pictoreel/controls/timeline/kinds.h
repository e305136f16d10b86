#pragma once
// The choices that the timeline offers, and what its parts tell each other apart by.

#include "common/controls/drawing.h"
#include "common/controls/scrolling.h"
#include "platform/ui/control/control.h"

namespace pictoreel {

using namespace common;

class TKIVBaseLine3;
class TKIVDrawItem3;
class TKIVEnvelope3;
class TKIVLine3;
class TKIVLineContainer3;
class TKIVLineGroup3;
class TKIVScaleSlider3;
class TKIVSelection3;
class TKIVTimeLine3;

enum TKVZMTThumbType { ttTop, ttCenter }; // where the thumb of a scale sits

// Whether clips on one track may overlap. spInsertIn lets them; with spInsertAndMove a clip that is moved along its own
// track changes places with others; else it needs a gap.
enum TKIVTLSuperposition { spNone, spBetween, spInsertIn, spInsertAndMove };

// What changes the width of the header column: the mouse, a control in a header that needs more room, or both.
enum TKIVTLLineHeadType { lhtNone, lhtMouse, lhtAuto, lhtAll };

// A change of a clip, as it is told: scBegin, then its kind for each step, then scFinish.
enum TKIVTLSelChanging { scBegin, scStart, scEnd, scFadeIn, scFadeOut, scFinish };

// What the mouse can take hold of.
enum TKIVTLTryChangeCursor {
    tccHeadWidth,
    tccLineHeight,
    tccGroupHeight,
    tccSelStart,
    tccSelEnd,
    tccFadeIn,
    tccFadeOut,
    tccEnvelopeLine,
    tccEnvelopePoint,
    tccSelMove
};

enum TKIVTLEnvelopeType {
    etLevel, // one value throughout
    etLine, // straight from the first point to the second
    etPolyline,
    etSmooth // a polyline whose corners are rounded
};

}
