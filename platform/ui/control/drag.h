#pragma once

#include "control.h"

namespace ui {

// The one drag inside the program. It begins in a press, which is cancelled as soon as the pointer has moved far
// enough.
class DragDrop {
public:
    static DragDrop& Main();

    void Begin(TControl& source, bool immediate, int threshold);
    // What is being dragged; none while the pointer has not moved far enough.
    TControl* Source() const { return started_ ? source_ : nullptr; }
    bool Accepted() const { return accepted_; }

    // On the screen. False when nothing is being dragged.
    bool MoveTo(TPoint place);
    void Drop();
    void Cancel();
    void MoveOutOf(const TControl& control);
    void Forget(const TControl& going);

private:
    void Start();
    void Ask(TControl* target, TDragState state);
    void LeaveTarget();
    void End(bool dropped);

    TControl* source_ = nullptr;
    TControl* target_ = nullptr;
    bool started_ = false;
    bool accepted_ = false;
    int threshold_ = 0;
    TPoint begin_;
    TPoint place_;
};

}
