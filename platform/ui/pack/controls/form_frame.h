#pragma once

#include "platform/ui/control/application.h"
#include "platform/ui/control/mouse.h"
#include "platform/ui/pack/controls/parts.h"

namespace ui {

// The frame of the form that owns it. The form is moved by the caption; the other parts are clicked.
template <std::derived_from<TWinControl> Base>
class FormFrame : public PartsControl<Base> {
public:
    explicit FormFrame(TForm* owner) : PartsControl<Base>(owner)
    {
        this->ControlStyle = {csCaptureMouse, csDoubleClicks};
    }

    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override
    {
        Ref<FormFrame> const self = this;
        PartsControl<Base>::MouseDown(button, shift, x, y);
        if (!self || this->PressedPart() != kCaption)
            return;
        grip_ = {x, y};
        moving_ = false;
    }
    void MouseMove(TShiftState shift, int x, int y) override
    {
        Ref<FormFrame> const self = this;
        PartsControl<Base>::MouseMove(shift, x, y);
        if (!self || this->PressedPart() != kCaption)
            return;
        TPoint way = InReach({x, y}) - grip_;
        if (!moving_) {
            if (std::max(std::abs(way.x), std::abs(way.y)) < kDragThreshold)
                return;
            moving_ = true;
            // A desktop that moves the form keeps the pointer, and with it the second press of a double click.
            if (Framed().Window() && Framed().Window()->BeginMove())
                return Mouse::Main().CancelAll();
        }
        // The whole caption of a child form stays in reach.
        if (Framed().Parent())
            way.y = std::max(way.y, -Framed().WindowBounds().top);
        Framed().SetBounds(Framed().Bounds().Moved(way));
    }
    void MouseUp(TMouseButton button, TShiftState shift, int x, int y) override
    {
        Ref<FormFrame> const self = this;
        int const clicked = this->PressedPart() == this->HotPart() ? this->PressedPart() : this->kNoPart;
        PartsControl<Base>::MouseUp(button, shift, x, y);
        if (self && clicked > kCaption)
            PartClicked(clicked);
    }

protected:
    static constexpr int kCaption = 0;
    virtual void PartClicked(int part) = 0;
    // The frame of a child form is drawn no farther than its parent can show.
    TPoint InReach(TPoint place) const
    {
        const TWinControl* const around = Framed().Parent();
        if (!around)
            return place;
        TPoint const inside = around->ScreenToClient(this->ClientToScreen(place));
        TPoint const reached{std::clamp(inside.x, 0, std::max(around->Width() - 1, 0)),
            std::clamp(inside.y, 0, std::max(around->Height() - 1, 0))};
        return place + (reached - inside);
    }
    TForm& Framed() const { return static_cast<TForm&>(*this->Owner()); }

private:
    TPoint grip_;
    bool moving_ = false; // since the press
};

}
