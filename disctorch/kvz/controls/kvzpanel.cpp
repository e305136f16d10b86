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

void TKVZPanel::FrameChanged()
{
    Invalidate();
    Realign();
    FitControls();
}

void TKVZPanel::ChildAdded(TControl* child)
{
    child->AddHook({this, &TKVZPanel::ChildChanged});
    FitControls();
}

void TKVZPanel::ChildRemoved(TControl* child)
{
    child->RemoveHook({this, &TKVZPanel::ChildChanged});
    FitControls();
}

bool TKVZPanel::ChildChanged(TMessage& message)
{
    if (message.Msg == WM_SIZE || message.Msg == WM_MOVE)
        FitControls();
    return false;
}

void TKVZPanel::FitControls()
{
    TRect held;
    for (const TControl* child : Controls())
        if (child->Align == alNone && child->Anchors == TAnchors{akLeft, akTop})
            held = held | child->Bounds();
    if (AutoSize && !held.Empty())
        SetBounds(Left(), Top(), held.right + Width() - AlignRect().right, held.bottom + Height() - AlignRect().bottom);
}

TRect TKVZPanel::AlignRect() const
{
    int const bevels = (BevelOuter != bvNone) + (BevelInner != bvNone);
    return InsideBorder().Inset(BorderWidth + bevels * BevelWidth);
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
    TRect const all = InsideBorder();
    if (BorderStyle == bsSingle) {
        DrawSunkenFrame(canvas_, ClientRect(), clBtnShadow, clBtnHighlight);
        DrawSunkenFrame(canvas_, ClientRect().Inset(1), cl3DDkShadow, cl3DLight);
    }
    bool const framed = BevelOuter != bvNone || BevelInner != bvNone;
    if (framed && DrawThemeRect(canvas_, all, "EDIT", 11, 11)) {
        canvas_.FillRect(all.Inset(1), Color);
        return all;
    }
    canvas_.FillRect(all, Color);
    if (Style == sRect3D) {
        PaintBevel(all, BevelOuter);
        PaintBevel(AlignRect().Inset(-BevelWidth), BevelInner);
        return AlignRect();
    }
    if (framed)
        canvas_.FrameRect(all, BorderColor);
    return all;
}

void TKVZPanel::PaintBevel(const TRect& rect, TPanelBevel bevel)
{
    if (bevel == bvNone)
        return;
    bool const raised = bevel == bvRaised;
    for (int i = 0; i < BevelWidth; i++)
        canvas_.FrameRect(rect.Inset(i), raised ? clBtnHighlight : clBtnShadow, raised ? clBtnShadow : clBtnHighlight);
}

}
