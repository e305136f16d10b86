#include "kvzradiobutton.h"

#include "platform/ui/draw/smooth.h"

namespace disctorch {

TKVZRadioButton::TKVZRadioButton(TComponent* owner) : TickControl(owner)
{
    Caption = "KVZRadioButton";
    ActiveCheckedColor = cl3DDkShadow;
}

void TKVZRadioButton::CheckedChanged()
{
    Invalidate();
    if (!Checked || !Parent())
        return;
    for (TControl* control : Parent()->Controls())
        if (auto* other = dynamic_cast<TKVZRadioButton*>(control); other && other != this)
            other->Checked = false;
}

// One that is checked already stays so, and tells nobody.
void TKVZRadioButton::Click()
{
    if (Checked)
        return;
    Checked = true;
    TickControl::Click();
}

int TKVZRadioButton::PictureIndex() const
{
    return Look() + 4 * Checked;
}

void TKVZRadioButton::PaintBox(const TRect& box, const BoxColors& colors)
{
    if (DrawThemeRect(canvas_, box, "BUTTON", 2, 1 + Look() + 4 * Checked))
        return;
    switch (Style) {
    case sCircle3D:
        return Paint3DCircle(box.TopLeft(), colors);
    case sFlatCircle:
        return PaintFlatCircle(box, colors);
    case sRoundRect:
    case sRect:
        PaintFlatBox(box, colors, Style == sRoundRect);
        if (Checked)
            canvas_.FillRect(box.Inset(4), colors.mark);
    }
}

// A sunken circle, whose inner ring shows only while the control is active.
void TKVZRadioButton::Paint3DCircle(TPoint place, const BoxColors& colors)
{
    constexpr std::string_view kCircle[] = {
        "    ssss    ",
        "  ssddddss  ",
        " sddffffddw ",
        " sdfffffflw ",
        "sdfffffffflw",
        "sdfffffffflw",
        "sdfffffffflw",
        "sdfffffffflw",
        " sdfffffflw ",
        " sllffffllw ",
        "  wwllllww  ",
        "    wwww    ",
    };
    TColor const face = Look() == skDown ? clBtnFace : colors.face;
    for (int y = 0; y < 12; y++)
        for (int x = 0; x < 12; x++) {
            char const ring = kCircle[y][x];
            TColor const color = ring == 's' ? clBtnShadow
                : ring == 'w'                ? clWindow
                : ring == 'f' || !Active()   ? face
                : ring == 'd'                ? cl3DDkShadow
                                             : cl3DLight;
            if (ring != ' ')
                canvas_.SetPixel(place.x + x, place.y + y, color);
        }
    if (Checked)
        canvas_.RoundRect(TRect::At(place, {12, 12}).Inset(4), 4, clNone, colors.mark);
}

void TKVZRadioButton::PaintFlatCircle(const TRect& box, const BoxColors& colors)
{
    TRectF const circle{box.left + 0.5, box.top + 0.5, box.right - 0.5, box.bottom - 0.5};
    TSmoothCanvas shape(canvas_);
    shape.Ellipse(circle);
    if (Gradient)
        shape.FillGradient({circle.left, circle.top}, colors.face, {circle.right, circle.bottom}, colors.face_end);
    else
        shape.Fill(colors.face);
    shape.Stroke(colors.border, 1);
    if (!Checked)
        return;
    shape.NewPath();
    shape.Ellipse({circle.left + 3, circle.top + 3, circle.right - 3, circle.bottom - 3}).Fill(colors.mark);
}

}
