#pragma once

#include "rows.h"

namespace pictoreel {

// What lies under a place of the track area.
struct Spot {
    TKIVBaseLine3* row = nullptr;
    TKIVSelection3* clip = nullptr;
    TKIVEnvelope3* envelope = nullptr;
    TKIVEnvelope3::Hit on_envelope;
    std::optional<TKIVTLTryChangeCursor> handle; // what could be dragged there, rows aside
    bool on_header = false; // of a track
    bool on_button = false; // of a group

    bool ChangesHeight() const { return handle == tccLineHeight || handle == tccGroupHeight; }
    TKIVDrawItem3* Item() const { return clip ? static_cast<TKIVDrawItem3*>(clip) : row; }
};

Spot SpotAt(const TKIVTimeLine3& timeline, TPoint place);
TCursor CursorFor(const Spot& spot);

}
