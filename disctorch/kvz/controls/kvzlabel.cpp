#include "kvzlabel.h"

#include "platform/ui/draw/picture_effects.h"

namespace disctorch {

void TKVZLabel::SkinChanged()
{
    TakeSkinFont();
    Skinned::SkinChanged();
}

void TKVZLabel::FitText()
{
    int const left = Left();
    Skinned::FitText();
    SetLeft(left);
}

void TKVZLabel::Paint()
{
    if (!Transparent)
        canvas_.FillRect(ClientRect(), Color);
    Skinned::Paint();
}

void TKVZShape::SkinChanged()
{
    if (auto* element = Element()) {
        ShapeBackColor = element->GetColor(0);
        BorderColor = element->GetColor(1);
    }
    Skinned::SkinChanged();
}

void TKVZShape::Paint()
{
    // The outer half of a wide line is not seen.
    int const line = (BorderWidth + 1) / 2;
    TBitmap picture(Width(), Height());
    TCanvas canvas(picture);
    canvas.RoundRect(picture.Area(), {XRound, YRound}, clNone, BorderColor);
    canvas.RoundRect(picture.Area().Inset(line), {XRound - 2 * line, YRound - 2 * line}, clNone, ShapeBackColor);
    canvas_.Draw(0, 0, WithoutColor(picture, BackColor));
}

}
