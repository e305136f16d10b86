#pragma once

#include "spot.h"

#include <memory>

namespace pictoreel {

// What the mouse changes between a press and its release. The things it works on may be deleted meanwhile.
class Edit {
public:
    virtual ~Edit() = default;
    // The pointer has moved, or the rows below it have.
    virtual void Move(TPoint place) = 0;
    virtual void Finish() { }
    virtual void Released() { } // after everybody has heard of the release
    // The press ended without a release. What has been changed already is told as finished.
    virtual void Cancel() { Finish(); }

    // The row that is dragged, or whose clip is: while there is one, the timeline scrolls when the pointer leaves it.
    virtual const TKIVBaseLine3* DraggedRow() const { return nullptr; }
    virtual void Paint(TCanvas&) { }
    virtual std::vector<int> Guides() const { return {}; } // lines across the tracks, from the headers' edge
    virtual TKIVLineGroup3* DropGroup() const { return nullptr; } // that a dragged track would join
};

// Nothing when there is nothing to take hold of.
std::shared_ptr<Edit> StartEdit(TKIVTimeLine3& timeline, const Spot& spot, TPoint place, TShiftState shift);

}
