/*
 * Turns the pointer input of a form into enter and leave, press, click, wheel and cursor changes
 * for single controls. Move, Press and Release look for a running drag first; without one, Arrive
 * updates which controls the pointer is in, and Target picks the receiver. pressed_, capture_ and
 * buttons_ describe the press under way and are updated before controls hear of a press or its
 * end, since handlers may cancel it, take the capture or delete controls. They hold plain
 * pointers, so a control that goes must be passed to Forget.
 */
#include "mouse.h"

#include "application.h"
#include "drag.h"

#include <cstdlib>

namespace ui {
namespace {

constexpr int kDoubleClickDistance = 4;

}

Mouse& Mouse::Main()
{
    // Never deleted, so static objects that are destroyed at the end of the program can still use
    // it.
    static auto* const mouse = new Mouse;
    return *mouse;
}

// While a control keeps the pointer, only that one is entered and left. False when the form has gone.
bool Mouse::Arrive(TForm& form, TPoint place)
{
    if (form.departed_)
        return false;
    place_ = form.ClientToScreen(place);
    TControl* const under = form.Visible() ? form.ControlUnder(place, true) : nullptr;
    // A press or release goes on also when a handler throws.
    Application().Guard([&] {
        if (!capture_ || Within(under, capture_))
            inside_.MoveTo(under);
        else
            MoveOutOf(*capture_);
    });
    ShowCursor();
    return !form.departed_;
}

TControl* Mouse::Target(TForm& form, TPoint place) const
{
    TControl* const under = capture_ ? capture_ : form.ControlUnder(place, false);
    return under ? under : &form;
}

void Mouse::MoveAway()
{
    if (capture_)
        MoveOutOf(*capture_);
    else
        inside_.MoveTo(nullptr);
}

void Mouse::MoveOutOf(const TControl& control)
{
    DragDrop::Main().MoveOutOf(control);
    // It may be on its way out already.
    inside_.MoveTo(Within(inside_.End(), &control) ? control.Parent() : inside_.End());
}

void Mouse::Move(TForm& form, TPoint place, TShiftState shift)
{
    if (DragDrop::Main().MoveTo(form.ClientToScreen(place))) {
        place_ = form.ClientToScreen(place);
        return;
    }
    if (!Arrive(form, place))
        return;
    TControl* const target = Target(form, place);
    TPoint const own = target->ScreenToClient(place_);
    target->MouseMove(WithButtons(shift), own.x, own.y);
}

void Mouse::NoteButtons(TShiftState down)
{
    // With ssLeft in buttons_ and nothing in down, the difference is ssLeft and the press ends. A
    // button that is only in down changes nothing.
    if (!(buttons_ - down).Empty())
        CancelAll();
}

TShiftState Mouse::WithButtons(TShiftState shift) const
{
    // Only presses accepted here count as buttons; the button and double flags that came with the
    // input are dropped, the other keys stay.
    return (shift - TShiftState{ssLeft, ssRight, ssMiddle, ssDouble}) | buttons_;
}

bool Mouse::IsSecond(const PressRecord& press) const
{
    // Each axis is measured by itself and the limit is included: after a press at 100,100 one at
    // 104,96 can be the second, one at 105,100 can't.
    TPoint const moved = press.place - last_press_.place;
    return press.control == last_press_.control && press.button == last_press_.button &&
        press.time - last_press_.time <= kDoubleClickTime && std::abs(moved.x) <= kDoubleClickDistance &&
        std::abs(moved.y) <= kDoubleClickDistance;
}

void Mouse::Press(TForm& form, TMouseButton button, TPoint place, TShiftState shift)
{
    if (DragDrop::Main().Source())
        return;
    // A release that got lost.
    if (buttons_.Has(kButtonKeys[button]))
        CancelAll();
    if (!Arrive(form, place))
        return;

    TControl* const target = Target(form, place);
    PressRecord const press{target, button, place_, Clock::Main().Now()};
    bool const second = button == mbLeft && IsSecond(press);
    // After a second press the record is empty and its null control matches no target, so a third
    // quick press starts a new pair.
    last_press_ = second ? PressRecord() : press;

    buttons_.Put(kButtonKeys[button], true);
    pressed_ = target;
    if (!capture_ && target->ControlStyle.Has(csCaptureMouse)) {
        capture_ = target;
        capture_ends_with_press_ = true;
    }
    shift = WithButtons(shift);
    bool const double_click = second && target->ControlStyle.Has(csDoubleClicks);
    click_ = button == mbLeft && !double_click;
    if (double_click) {
        shift.Put(ssDouble, true);
        if (target->ControlStyle.Has(csClickEvents))
            target->DblClick();
    }
    // DblClick may have cancelled the press or deleted the target. Forget clears pressed_ then,
    // and comparing the pointers does not touch the target.
    if (pressed_ != target)
        return;
    TPoint const own = target->ScreenToClient(place_);
    target->MouseDown(button, shift, own.x, own.y);
    if (pressed_ == target && button == mbLeft && target->DragMode == dmAutomatic)
        target->BeginDrag(false);
}

void Mouse::Release(TForm& form, TMouseButton button, TPoint place, TShiftState shift)
{
    Ref<TForm> const still_there = &form;
    if (DragDrop::Main().Source()) {
        DragDrop::Main().Drop();
        if (still_there)
            Move(form, place, shift); // over what has come there
        return;
    }
    // A press that was cancelled has no release.
    if (!Arrive(form, place) || !buttons_.Has(kButtonKeys[button]))
        return;
    buttons_.Put(kButtonKeys[button], false);
    DragDrop::Main().Cancel();

    TControl* const target = Target(form, place);
    TControl* const pressed = pressed_;
    // With left and right down, letting go of left keeps pressed_ and the capture for right; only
    // the last release ends them.
    if (buttons_.Empty()) {
        pressed_ = nullptr;
        if (std::exchange(capture_ends_with_press_, false))
            capture_ = nullptr;
    }
    if (target == pressed)
        EndPress(target, button, shift);
    else if (pressed)
        pressed->MouseCancel();
    if (still_there)
        Arrive(form, place);
}

void Mouse::EndPress(Ref<TControl> target, TMouseButton button, TShiftState shift)
{
    // Worked out before the handlers run, as these may delete the target. The Ref is null then,
    // and MouseUp is left out. A captured control released outside its area gets MouseUp without
    // Click, because Has(own) is false.
    TPoint const own = target->ScreenToClient(place_);
    // The press ends also when a handler throws.
    Application().Guard([&] {
        if (button == mbLeft && click_ && target->Has(own) && target->ControlStyle.Has(csClickEvents))
            target->Click();
        if (button == mbRight)
            OpenContextMenu(target);
    });
    if (target)
        target->MouseUp(button, WithButtons(shift), own.x, own.y);
}

void Mouse::OpenContextMenu(TControl* control)
{
    while (control && !control->ContextMenu(control->ScreenToClient(place_)))
        control = control->Parent();
}

void Mouse::Wheel(TForm& form, int delta, TPoint place, TShiftState shift)
{
    place_ = form.ClientToScreen(place);
    // Turning back starts anew.
    wheel_ = (static_cast<int64_t>(wheel_) * delta < 0 ? 0 : wheel_) + delta;
    // Whole notches are sent and the rest is kept. If a notch were 120, two turns of 80 would send
    // 120 and keep 40; a turn of -30 would then drop the 40 and leave -30.
    int const notches = wheel_ / kWheelNotch * kWheelNotch;
    wheel_ -= notches;
    if (notches == 0)
        return;
    Ref<TForm> const still_there = &form;
    TurnWheel(Target(form, place), notches, shift);
    if (still_there)
        Move(form, place, shift); // over what has been scrolled there
}

void Mouse::TurnWheel(TControl* control, int delta, TShiftState shift) const
{
    while (control && !control->MouseWheel(WithButtons(shift), delta, control->ScreenToClient(place_)))
        control = control->Parent();
}

void Mouse::SetCapture(TControl& control, bool capture)
{
    if (!capture) {
        // Only the holder can give the capture back; a control that has lost it can't end that of
        // its successor.
        if (capture_ == &control)
            capture_ = nullptr;
        return;
    }
    if (capture_ == &control)
        return;
    TControl* const previous = capture_ ? capture_ : pressed_;
    capture_ = &control;
    // A capture by the pressed control ends with the release. One taken by another control
    // outlasts it.
    capture_ends_with_press_ = pressed_ == &control;
    if (pressed_ && pressed_ != &control) {
        pressed_ = &control;
        click_ = false;
    }
    // Told last, when the new state is complete, since its handler may call back into this class.
    if (previous && previous != &control)
        previous->MouseCancel();
}

void Mouse::Cancel(const TControl& within)
{
    if (Within(capture_, &within) || Within(pressed_, &within))
        CancelAll();
}

void Mouse::CancelAll()
{
    DragDrop::Main().Cancel();
    CancelPress();
}

void Mouse::CancelPress()
{
    TControl* const holder = capture_ ? capture_ : pressed_;
    // Cleared before MouseCancel, so a handler that cancels again finds nothing held. Release
    // later ignores the button, which is no longer in buttons_.
    capture_ = pressed_ = nullptr;
    capture_ends_with_press_ = false;
    buttons_ = {};
    // Whoever ends the press goes on also when a handler throws.
    if (holder)
        Application().Guard([=] { holder->MouseCancel(); });
}

void Mouse::Forget(const TControl& going)
{
    DragDrop::Main().Forget(going);
    inside_.Forget(going);
    // Otherwise a new control at the same address could take its first press for a second one.
    if (last_press_.control == &going)
        last_press_ = {};
    if (!Within(capture_, &going) && !Within(pressed_, &going))
        return;
    capture_ = pressed_ = nullptr;
    capture_ends_with_press_ = false;
    buttons_ = {};
}

void Mouse::ShowCursor()
{
    const TControl* control = capture_ ? capture_ : inside_.End();
    TCursor cursor = Screen().Cursor();
    if (const TControl* const dragged = DragDrop::Main().Source()) {
        control = dragged;
        cursor = DragDrop::Main().Accepted() ? dragged->DragCursor : crNoDrop;
    }
    TForm* const form = control ? control->Form() : nullptr;
    if (!form || !form->Window())
        return;
    // A drag sets the cursor before the screen's own does. While the choice is crDefault, the
    // parents are asked from the inside out.
    for (; cursor == crDefault && control; control = control->Parent())
        cursor = control->Cursor;
    form->Window()->SetCursor(cursor);
}

}
