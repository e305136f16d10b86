#include "kvzcheckbox.h"

namespace disctorch {

void TKVZCheckBox::Click()
{
    SetChecked(!Checked());
    TickControl::Click();
}

// Normal, pointed at, pressed or grayed, the same pointed at, disabled; then all for a checked box.
int TKVZCheckBox::PictureIndex() const
{
    bool const sunken = State == cbGrayed || Look() == skDown;
    return (Enabled() ? 2 * sunken + Hot() : 4) + 5 * Checked();
}

TickControl::BoxColors TKVZCheckBox::Colors() const
{
    BoxColors colors = TickControl::Colors();
    if (Enabled() && (State == cbGrayed || Look() == skDown)) {
        colors.face = colors.face_end = cl3DLight;
        colors.mark = GrayedCheckedColor;
    }
    return colors;
}

void TKVZCheckBox::PaintBox(const TRect& box, const BoxColors& colors)
{
    if (DrawThemeRect(canvas_, box, "BUTTON", 3, 1 + Look() + 4 * Checked()))
        return;
    if (Style == sRect3D) {
        canvas_.FillRect(box, colors.face);
        DrawSunkenFrame(canvas_, box, clBtnShadow, clBtnHighlight);
        DrawSunkenFrame(canvas_, box.Inset(1), Active() ? cl3DDkShadow : colors.face, cl3DLight);
    } else {
        PaintFlatBox(box, colors, Style == sFlatRoundRect);
    }
    if (State != cbUnchecked)
        DrawTick(canvas_, box.TopLeft(), colors.mark);
}

}
