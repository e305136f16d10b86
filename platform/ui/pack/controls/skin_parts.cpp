#include "skin_parts.h"

namespace ui {
namespace {

constexpr Milliseconds kFirstRepeat = 400;
constexpr Milliseconds kNextRepeat = 50;

}

TspSkinPartsControl::TspSkinPartsControl(TComponent* owner) : TspSkinCustomControl(owner)
{
    repeating_.SetEnabled(false);
    repeating_.OnTimer = {this, &TspSkinPartsControl::Repeat};
}

TSkinState TspSkinPartsControl::State(int part) const
{
    if (!Enabled())
        return skDisabled;
    if (part != hot_)
        return skNormal;
    return part == pressed_ ? skDown : pressed_ == kNoPart ? skActive : skNormal;
}

void TspSkinPartsControl::Press(int part)
{
    repeating_.SetEnabled(false);
    if (std::exchange(pressed_, part) != part)
        Invalidate();
}

void TspSkinPartsControl::PointTo(TPoint place)
{
    pointer_ = place;
    SetHot(ClientRect().Has(place) ? PartAt(place) : kNoPart);
}

void TspSkinPartsControl::SetHot(int part)
{
    if (std::exchange(hot_, part) != part)
        Invalidate();
}

void TspSkinPartsControl::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    if (button == mbLeft) {
        PointTo({x, y});
        Press(hot_);
        if (pressed_ != kNoPart && Repeats(pressed_)) {
            repeating_.SetInterval(kFirstRepeat);
            repeating_.SetEnabled(true);
        }
        Ref<TControl> const self = this;
        PartPressed(pressed_);
        if (!self)
            return;
    }
    TspSkinCustomControl::MouseDown(button, shift, x, y);
}

void TspSkinPartsControl::MouseMove(TShiftState shift, int x, int y)
{
    PointTo({x, y});
    TspSkinCustomControl::MouseMove(shift, x, y);
}

void TspSkinPartsControl::MouseUp(TMouseButton button, TShiftState shift, int x, int y)
{
    if (button == mbLeft)
        Press(kNoPart);
    TspSkinCustomControl::MouseUp(button, shift, x, y);
}

void TspSkinPartsControl::MouseLeave()
{
    SetHot(kNoPart);
    TspSkinCustomControl::MouseLeave();
}

void TspSkinPartsControl::Repeat(TComponent*)
{
    repeating_.SetInterval(kNextRepeat);
    if (hot_ != kNoPart)
        PointTo(pointer_);
    if (hot_ == pressed_)
        PartPressed(pressed_);
}

void DrawPlainFace(TCanvas& canvas, const TRect& rect, TSkinState state, bool focused)
{
    constexpr int kShades[] = {0, 16, -32, 0};
    canvas.RoundRect(rect, 4, focused ? clHighlight : clBtnShadow, ColorChannelsChange(clBtnFace, kShades[state]));
}

void DrawArrow(TCanvas& canvas, const TRect& rect, TArrow arrow, TColor color)
{
    constexpr int kLength = 4;
    TPoint const centre = rect.Centre();
    for (int i = 0; i < kLength; i++) {
        // The tip is the row or column where i is 0.
        int const away = i - kLength / 2;
        switch (arrow) {
        case arUp:
            canvas.FillRect({centre.x - i, centre.y + away, centre.x + i + 1, centre.y + away + 1}, color);
            break;
        case arDown:
            canvas.FillRect({centre.x - i, centre.y - away, centre.x + i + 1, centre.y - away + 1}, color);
            break;
        case arLeft:
            canvas.FillRect({centre.x + away, centre.y - i, centre.x + away + 1, centre.y + i + 1}, color);
            break;
        case arRight:
            canvas.FillRect({centre.x - away, centre.y - i, centre.x - away + 1, centre.y + i + 1}, color);
            break;
        }
    }
}

}
