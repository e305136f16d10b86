#pragma once

#include "win_control.h"

namespace ui {

// The control itself, or anything above it. Nothing is within nothing.
bool Within(const TControl* inner, const TControl* outer);

// The controls from a form down to one of them: where the pointer is, or the focus. When the end moves, those that are
// left hear it first, the innermost before the others, then those that are entered, from outside in. What they do about
// it may move the end again; then the last wish counts, and each still hears of its leaving once for each entering,
// whatever handlers throw.
class ControlPath {
public:
    using Told = void (TControl::*)();
    ControlPath(Told entered, Told left) : entered_(entered), left_(left) { }

    TControl* End() const { return end_; }
    void MoveTo(TControl* end);
    // The control goes, with all below it, without hearing of it; the path ends above.
    void Forget(const TControl& going);

private:
    Told const entered_;
    Told const left_;
    TControl* end_ = nullptr;
    TControl* told_ = nullptr; // the innermost that was entered
};

}
