/*
 * Draws a box with its caption to the right, and changes the state on each click. The box is 13
 * high without a skin, and as high as the skin's UnCheckRect with one; BoxRect centres it
 * vertically.
 */
#include "skin_check_box.h"

namespace ui {

TspSkinCheckBox::TspSkinCheckBox(TComponent* owner) : TspSkinCustomButton(owner)
{
    SetBounds(0, 0, 120, 18);
}

void TspSkinCheckBox::Click()
{
    // The state changes before the base's Click runs, which thus finds the new one. A grayed box
    // doesn't count as Checked, so a click checks it.
    SetChecked(!Checked());
    TspSkinCustomButton::Click();
}

TRect TspSkinCheckBox::BoxRect(int size) const
{
    // A height of 18 and a size of 13 give a top of 2.
    return TRect::At({0, (Height() - size) / 2}, {size, size});
}

void TspSkinCheckBox::DrawCaption(TCanvas& canvas, int left, const TFont& font) const
{
    canvas.Font = font;
    canvas.TextRect({left, 0, Width(), Height()}, *Caption, {.vertical = taVerticalCenter, .ellipsis = true});
}

void TspSkinCheckBox::CreateControlDefaultImage(TCanvas& canvas)
{
    constexpr int kSize = 13;
    TRect const box = BoxRect(kSize);
    TColor const color = Enabled() && CheckState != cbGrayed ? clWindowText : clGrayText;
    DrawPlainFace(canvas, box, State(), Focused());
    if (CheckState != cbUnchecked)
        DrawTick(canvas, box.TopLeft(), color);
    DrawCaption(canvas, box.right + 5, Enabled() ? *Font : Font->With(clGrayText));
}

void TspSkinCheckBox::CreateControlSkinImage(TCanvas& canvas)
{
    constexpr int kGap = 5;
    auto* const record = GetSkinData();
    // In the order of TCheckBoxState, whose value is the index.
    const SkinLooks* const looks[] = {&record->UnCheckLooks, &record->CheckLooks, &record->GrayLooks};
    const TBitmap& picture = SkinData()->Picture(*record);
    TRect const box = BoxRect(record->UnCheckRect->Height());
    canvas.Draw(box.left, box.top, picture, (*looks[CheckState])[State()]);
    if (Focused())
        canvas.Draw(box.left, box.top, picture, record->FocusRect);
    DrawCaption(canvas, box.right + kGap, record->FontIn(State()));
}

}
