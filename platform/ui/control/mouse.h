#pragma once

#include "control_path.h"

#include "platform/ui/core/clock.h"

namespace ui {

// The pointer: what it is over, which control keeps it, and how presses become clicks. Places are in a form's client
// area unless they are said to be on the screen.
class Mouse {
public:
    static Mouse& Main();

    void Move(TForm& form, TPoint place, TShiftState shift);
    void NoteButtons(TShiftState down); // ends a press whose release got lost
    void MoveAway(); // to no form of the program
    void Press(TForm& form, TMouseButton button, TPoint place, TShiftState shift);
    void Release(TForm& form, TMouseButton button, TPoint place, TShiftState shift);
    void Wheel(TForm& form, int delta, TPoint place, TShiftState shift);

    TPoint Place() const { return place_; } // on the screen
    TControl* Inside() const { return inside_.End(); } // the innermost control under the pointer
    TControl* Capture() const { return capture_; }
    void SetCapture(TControl& control, bool capture);
    void ShowCursor();

    // Ends the press or capture of a control in this one; the control hears MouseCancel.
    void Cancel(const TControl& within);
    void CancelAll(); // a drag too
    void CancelPress();
    void MoveOutOf(const TControl& control);
    // The control goes without hearing of it.
    void Forget(const TControl& going);

private:
    struct PressRecord {
        const TControl* control = nullptr;
        TMouseButton button = mbLeft;
        TPoint place;
        Milliseconds time = 0;
    };

    bool Arrive(TForm& form, TPoint place);
    TControl* Target(TForm& form, TPoint place) const; // of what the pointer does
    TShiftState WithButtons(TShiftState shift) const;
    bool IsSecond(const PressRecord& press) const;
    void EndPress(Ref<TControl> target, TMouseButton button, TShiftState shift);
    void OpenContextMenu(TControl* control);
    void TurnWheel(TControl* control, int delta, TShiftState shift) const;

    TPoint place_;
    ControlPath inside_{&TControl::MouseEnter, &TControl::MouseLeave};
    TShiftState buttons_; // that are down
    TControl* pressed_ = nullptr; // got the press and waits for the release
    TControl* capture_ = nullptr;
    bool capture_ends_with_press_ = false;
    bool click_ = false; // the release will be a click
    PressRecord last_press_;
    int wheel_ = 0; // less than a notch so far
};

}
