/*
 * Runs a drag from the press to the drop. Begin notes the source and the place, MoveTo starts the
 * drag once the threshold is reached and then asks the control under the pointer, and Drop and
 * Cancel both finish in End. Handlers on the way may end the drag, so source_ and target_ are read
 * again after calls out.
 */
#include "drag.h"

#include "application.h"
#include "mouse.h"

#include <cstdlib>

namespace ui {

DragDrop& DragDrop::Main()
{
    static auto* const drag = new DragDrop;
    return *drag;
}

void DragDrop::Begin(TControl& source, bool immediate, int threshold)
{
    if (started_)
        return;
    source_ = &source;
    begin_ = place_ = Mouse::Main().Place();
    threshold_ = threshold < 0 ? kDragThreshold : threshold;
    if (immediate)
        Start();
}

void DragDrop::Start()
{
    started_ = true;
    Mouse::Main().CancelPress();
    if (source_)
        source_->OnStartDrag(source_);
    if (source_)
        MoveTo(place_);
}

bool DragDrop::MoveTo(TPoint place)
{
    if (!source_)
        return false;
    place_ = place;
    if (!started_) {
        TPoint const moved = place - begin_;
        // The longer axis decides: with a threshold of 4, a move by (3, -4) starts the drag and
        // one by (3, 3) does not.
        if (std::max(std::abs(moved.x), std::abs(moved.y)) < threshold_)
            return false;
        Start();
        return true;
    }
    Ref<TControl> const under = Screen().ControlAt(place);
    if (under != target_) {
        LeaveTarget();
        target_ = source_ ? static_cast<TControl*>(under) : nullptr;
        Ask(target_, dsDragEnter);
    }
    Ask(target_, dsDragMove);
    Mouse::Main().ShowCursor();
    return true;
}

void DragDrop::Ask(TControl* target, TDragState state)
{
    accepted_ = false;
    if (!target)
        return;
    TPoint const own = target->ScreenToClient(place_);
    bool accept = false;
    target->DragOver(source_, own.x, own.y, state, accept);
    // LeaveTarget has cleared target_ by now, so an answer to dsDragLeave doesn't count as
    // acceptance.
    accepted_ = accept && target_;
}

// Once, even if the target ends the drag in answer, or throws.
void DragDrop::LeaveTarget()
{
    Application().Guard([this] { Ask(std::exchange(target_, nullptr), dsDragLeave); });
}

void DragDrop::Drop()
{
    End(accepted_);
}

void DragDrop::Cancel()
{
    End(false);
}

// The drag is over before anyone hears of it: a handler may open a dialog.
void DragDrop::End(bool dropped)
{
    if (started_ && !dropped)
        LeaveTarget();
    // Source() is empty for a drag that never passed the threshold, so its source hears no
    // DoEndDrag. It has to be read before started_ is reset.
    Ref<TControl> const source = Source();
    Ref<TControl> const target = dropped ? target_ : nullptr;
    source_ = target_ = nullptr;
    started_ = accepted_ = false;
    Mouse::Main().ShowCursor();

    TPoint own;
    if (target) {
        own = target->ScreenToClient(place_);
        Application().Guard([&] { target->DragDrop(source, own.x, own.y); });
    }
    if (source)
        Application().Guard([&] { source->DoEndDrag(target, own.x, own.y); });
}

void DragDrop::MoveOutOf(const TControl& control)
{
    if (Within(target_, &control))
        LeaveTarget();
}

void DragDrop::Forget(const TControl& going)
{
    if (Within(target_, &going)) {
        target_ = nullptr;
        accepted_ = false;
    }
    if (Within(source_, &going)) {
        // Cleared first, so that End finds no source and the control that goes gets no DoEndDrag.
        source_ = nullptr;
        Cancel();
    }
}

}
