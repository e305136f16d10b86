#pragma once
// How controls of any skin answer to the pointer.

#include "platform/ui/control/win_control.h"
#include "platform/ui/core/clock.h"
#include "platform/ui/pack/skin_value.h"

namespace ui {

// A control of parts that can be pointed at and pressed, such as the arrows and the thumb of a scroll bar; a button is
// one part.
template <std::derived_from<TWinControl> Base>
class PartsControl : public Base {
public:
    using Base::Base;

    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override
    {
        Ref<TControl> const self = this;
        if (Presses(button))
            PressAt({x, y});
        if (self)
            Base::MouseDown(button, shift, x, y);
    }
    void MouseMove(TShiftState shift, int x, int y) override
    {
        PointTo({x, y});
        Base::MouseMove(shift, x, y);
    }
    void MouseUp(TMouseButton button, TShiftState shift, int x, int y) override
    {
        if (Presses(button))
            Press(kNoPart);
        Base::MouseUp(button, shift, x, y);
    }
    void MouseLeave() override
    {
        SetHot(kNoPart);
        Base::MouseLeave();
    }
    void MouseCancel() override { Press(kNoPart); }

protected:
    static constexpr int kNoPart = -1;
    virtual int PartAt(TPoint) const { return 0; }
    // How the part looks now. Pressed ones look so only while the pointer is on them.
    virtual TSkinState State(int part = 0) const
    {
        if (!this->Enabled())
            return skDisabled;
        if (part != hot_)
            return skNormal;
        return part == pressed_ ? skDown : pressed_ == kNoPart ? skActive : skNormal;
    }
    int PressedPart() const { return pressed_; }
    int HotPart() const { return hot_; }
    TPoint Pointer() const { return pointer_; } // where it was last
    void PressAt(TPoint place)
    {
        PointTo(place);
        Press(hot_);
        repeats_ = 0;
        if (pressed_ != kNoPart && Repeats(pressed_)) {
            repeating_.SetInterval(RepeatTime());
            repeating_.SetEnabled(true);
        }
        PartPressed(pressed_);
    }

    virtual bool Presses(TMouseButton button) const { return button == mbLeft; }
    // Comes at the press, and again and again for a part that repeats.
    virtual void PartPressed(int) { }
    // Asked at the press, and then each time.
    virtual bool Repeats(int) const { return false; }
    int RepeatCount() const { return repeats_; } // since the press
    virtual Milliseconds RepeatTime() const { return repeats_ == 0 ? 500 : 50; } // until the next

private:
    void Press(int part)
    {
        repeating_.SetEnabled(false);
        if (std::exchange(pressed_, part) != part)
            this->Invalidate();
    }
    void PointTo(TPoint place)
    {
        pointer_ = place;
        SetHot(this->ClientRect().Has(place) ? PartAt(place) : kNoPart);
    }
    void SetHot(int part)
    {
        if (std::exchange(hot_, part) != part)
            this->Invalidate();
    }
    void Repeat(TComponent*)
    {
        repeats_++;
        repeating_.SetInterval(RepeatTime());
        if (hot_ != kNoPart)
            PointTo(pointer_);
        if (Repeats(pressed_))
            PartPressed(pressed_);
    }

    int pressed_ = kNoPart;
    int hot_ = kNoPart;
    int repeats_ = 0;
    TPoint pointer_;
    TTimer repeating_{0, {this, &PartsControl::Repeat}};
};

// What is clicked with the pointer, or with a key while it has the focus.
template <std::derived_from<TWinControl> Base>
class ButtonControl : public PartsControl<Base> {
public:
    explicit ButtonControl(TComponent* owner) : PartsControl<Base>(owner)
    {
        this->TabStop = true;
        this->ControlStyle = {csClickEvents, csCaptureMouse};
    }

    bool CanFocused = true; // a click takes the focus, where the Tab key does

    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override
    {
        if (this->Presses(button) && this->TabStop && CanFocused)
            this->SetFocus();
        PartsControl<Base>::MouseDown(button, shift, x, y);
    }
    void KeyDown(TKey& key, TShiftState shift) override
    {
        PartsControl<Base>::KeyDown(key, shift);
        if (key == HoldKey() && HoldByKey(true))
            PressedByKey();
    }
    void KeyUp(TKey& key, TShiftState shift) override
    {
        PartsControl<Base>::KeyUp(key, shift);
        if (key == HoldKey() && HoldByKey(false))
            ReleasedByKey();
    }
    void DoEnter() override
    {
        this->Invalidate();
        PartsControl<Base>::DoEnter();
    }
    void DoExit() override
    {
        held_by_key_ = false;
        this->Invalidate();
        PartsControl<Base>::DoExit();
    }

protected:
    TSkinState State(int part = 0) const override
    {
        return held_by_key_ && this->Enabled() ? skDown : PartsControl<Base>::State(part);
    }
    // Looks pressed while it is down; letting it go is a click.
    virtual TKey HoldKey() const { return VK_SPACE; }
    virtual void PressedByKey() { }
    virtual void ReleasedByKey() { this->Click(); }

private:
    // True when that changes something.
    bool HoldByKey(bool held)
    {
        bool const changes = std::exchange(held_by_key_, held) != held;
        if (changes)
            this->Invalidate();
        return changes;
    }

    bool held_by_key_ = false;
};

}
