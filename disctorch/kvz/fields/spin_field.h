/*
 * Joins an edit field with a spin button and hands presses, drags and wheel turns on to Step, Drag
 * and Turn, which a derived class gives their meaning. The button is kept at the right edge, and
 * Inside leaves its room out. Changes of look, skin or size go through PlaceButton, which moves
 * the button and then lays the field out again.
 */
#pragma once

#include "field.h"
#include "kvzspinbutton.h"

#include "platform/base/numbers.h"
#include "platform/ui/control/application.h"

namespace disctorch {

// A field with a spin button. What its text means, and how a step changes that, is told by each kind of value.
template <std::derived_from<TCustomEdit> Base>
class SpinField : public Field<Base> {
    // Stands ahead of the references below, which are bound to its members in the order of
    // declaration.
    TKVZSpinButton button_{this};

public:
    explicit SpinField(TComponent* owner) : Field<Base>(owner)
    {
        button_.SetParent(this);
        button_.SeparateButton = true;
        button_.OnStep = {this, &SpinField::ButtonPressed};
        button_.OnDrag = {this, &SpinField::Drag};
    }

    Property<bool>& Gradient = button_.Gradient;
    Property<TColor>& SBFaceColor = button_.FaceColor;
    Property<TColor>& SBActiveFaceColor = button_.ActiveFaceColor;
    Property<TColor>& SBDownFaceColor = button_.DownFaceColor;
    Property<TColor>& SBFaceColorEnd = button_.FaceColorEnd;
    Property<TColor>& SBActiveFaceColorEnd = button_.ActiveFaceColorEnd;
    Property<TColor>& SBDownFaceColorEnd = button_.DownFaceColorEnd;

    bool MouseWheel(TShiftState shift, int delta, TPoint place) override
    {
        if (Field<Base>::MouseWheel(shift, delta, place))
            return true;
        if (!this->ContainsFocus())
            return false;
        // A read-only field still uses the wheel up, without a turn. The comparisons are exact, so
        // Ctrl together with Shift isn't fast.
        if (!this->ReadOnly)
            Turn(delta / kWheelNotch, shift == ssCtrl || shift == ssLeft);
        return true;
    }
    void KeyPress(std::string& letter) override
    {
        // Looks at the letters, not at their order: 1-2 passes here one by one. A refused letter
        // goes on as an empty text.
        if (letter.find_first_not_of("0123456789.+-") != std::string::npos && letter != base::DecimalSeparator()) {
            Application().GetHost().Beep();
            letter.clear();
        }
        Field<Base>::KeyPress(letter);
    }

protected:
    // A press on an arrow, or again while it is held; 0 begins a drag.
    virtual void Step(int direction) = 0;
    // Counted from the press, not from the last call.
    virtual void Drag(int risen) = 0;
    virtual void Turn(int notches, bool fast) = 0;
    TKVZSpinButton& Button() { return button_; }

    std::string ElementName() const override { return "TKVZSpin"; }
    void DressParts() override { this->Dress(button_); }
    int LeastHeight() const override
    {
        constexpr int kLeast = 16;
        return this->Element() ? Field<Base>::LeastHeight() : kLeast;
    }
    TRect Inside() const override
    {
        TRect inside = Field<Base>::Inside();
        inside.right = std::min(inside.right, button_.Left());
        return inside;
    }
    void LookChanged() override
    {
        button_.Style = this->Style;
        button_.BorderColor = this->BorderColor;
        button_.ActiveBorderColor = this->ActiveBorderColor;
        PlaceButton();
        Field<Base>::LookChanged();
    }
    void SkinChanged() override
    {
        Field<Base>::SkinChanged();
        PlaceButton();
    }
    void Resize() override
    {
        PlaceButton();
        Field<Base>::Resize();
    }
    void EnabledChanged() override
    {
        button_.SetEnabled(this->Enabled());
        Field<Base>::EnabledChanged();
    }

private:
    void ButtonPressed(int direction)
    {
        this->SetFocus();
        // A direction of 0 goes on too, as a drag counts from what Step notes.
        if (!this->ReadOnly)
            Step(direction);
    }
    void PlaceButton()
    {
        TRect rect = this->Element() ? this->InsideFrame() : this->ClientRect().Inset(this->Style == sRect3D ? 2 : 0);
        // A skin may give the button another width, but its right edge stays. LayOut comes last
        // because Inside asks for the button's left edge.
        rect.left = rect.right - kScrollBarSize;
        button_.SetBounds(rect);
        this->LayOut();
    }
};

}
