/*
 * Shows a control in a borderless popup window beside the box it belongs to. Open places and shows
 * the window, hooks the box's form and captures the mouse; Close undoes this and then calls
 * Closed. A press outside, MouseCancel and the deactivation of the box's form all lead to Close.
 */
#pragma once

#include "platform/ui/control/application.h"

namespace ui {

// What drops down from a control, in a window of its own. While the pointer is outside it is kept, so that a press
// there closes it.
template <std::derived_from<TWinControl> Base>
class DropDown : public Base {
public:
    // The window is made first, since Base is constructed with it as owner.
    explicit DropDown(TWinControl& box) : DropDown(MakeWindow(box), box) { }

    // Below the control, or above it where there is no room below.
    virtual void Open(int width, int height)
    {
        TPoint const place = box_.ClientToScreen({0, box_.Height()});
        TForm& window = *this->Form();
        // With the box from 700 to 720, a height of 100 and a work area ending at 800, the bottom
        // would be 820, so the top moves to 720 - 20 - 100 = 600.
        window.SetBounds(place.x, place.y, width, height);
        if (window.Bounds().bottom > Screen().WorkArea(box_.ClientToScreen({})).bottom)
            window.SetTop(place.y - box_.Height() - height);
        box_.Form()->AddHook({this, &DropDown::WatchForm});
        window.Show();
        this->SetFocus();
        this->SetMouseCapture(true);
    }
    void Close()
    {
        // Closed is not called for a window that isn't showing.
        if (!this->Showing())
            return;
        if (TForm* const form = box_.Form())
            form->RemoveHook({this, &DropDown::WatchForm});
        this->SetMouseCapture(false);
        this->Form()->Hide();
        box_.Invalidate();
        Closed();
    }

    void MouseEnter() override
    {
        this->SetMouseCapture(false);
        Base::MouseEnter();
    }
    void MouseLeave() override
    {
        Base::MouseLeave();
        // Close may have hidden the window by now, and a hidden one must not take the capture
        // again.
        if (this->Showing())
            this->SetMouseCapture(true);
    }
    void MouseCancel() override { Close(); }
    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override
    {
        if (this->ClientRect().Has({x, y}))
            Base::MouseDown(button, shift, x, y);
        else
            Close();
    }
    bool WantKey(TKey, TShiftState) override { return true; }

protected:
    virtual void Closed() = 0;

private:
    DropDown(TForm* window, TWinControl& box) : Base(window), box_(box)
    {
        this->Align = alClient;
        this->SetParent(window);
    }
    static TForm* MakeWindow(TWinControl& box)
    {
        auto* const window = new TForm(&box, fkPopup);
        window->BorderStyle = bsNone;
        return window;
    }
    bool WatchForm(TMessage& message)
    {
        if (message.Msg == WM_ACTIVATE && message.WParam == 0)
            Close();
        return false;
    }

    TWinControl& box_;
};

}
