#include "kvzpanel.h"

namespace disctorch {

void TKVZPanel::SkinChanged()
{
    if (auto* element = Element()) {
        BorderColor = element->GetColor(1);
        TakeColor(*this, *element, 0);
        TakeFont(*this, *element, 1);
        if (int const style = element->GetData(2); style >= sRect3D && style <= sFlatRoundRect)
            Style = static_cast<TKVZBorderStyle>(style);
    }
    Skinned::SkinChanged();
}

void TKVZPanel::ShareImageChanged()
{
    if (*ShareImage)
        (*ShareImage)->OnChange.Add({this, &TKVZPanel::Invalidate});
    Invalidate();
}

void TKVZPanel::Paint()
{
    TRect const inside = PaintFrame();
    if (*ShareImage && !inside.Empty()) {
        TBitmap picture(inside.Width(), inside.Height());
        TCanvas canvas(picture);
        (*ShareImage)->Draw(canvas, picture.Area());
        canvas_.StretchDraw(inside.Inset(1), picture, picture.Area());
    }
    canvas_.TextRect(inside, *Caption, {.horizontal = Alignment, .vertical = taVerticalCenter, .mnemonic = true});
}

// Answers with what is left for the picture and the caption.
TRect TKVZPanel::PaintFrame()
{
    TRect inside = ClientRect();
    bool const framed = BevelOuter != bvNone || BevelInner != bvNone;
    if (framed && DrawThemeRect(canvas_, inside, "EDIT", 11, 11)) {
        canvas_.FillRect(inside.Inset(1), Color);
        return inside;
    }
    canvas_.FillRect(inside, Color);
    if (Style == sRect3D) {
        inside = PaintBevel(inside, BevelOuter).Inset(BorderWidth);
        return PaintBevel(inside, BevelInner);
    }
    if (framed)
        canvas_.FrameRect(inside, BorderColor);
    return inside;
}

TRect TKVZPanel::PaintBevel(const TRect& rect, TPanelBevel bevel)
{
    if (bevel == bvNone)
        return rect;
    bool const raised = bevel == bvRaised;
    for (int i = 0; i < BevelWidth; i++)
        canvas_.FrameRect(rect.Inset(i), raised ? clBtnHighlight : clBtnShadow, raised ? clBtnShadow : clBtnHighlight);
    return rect.Inset(BevelWidth);
}

}
