#include "skin_button.h"

namespace ui {

TspSkinCustomButton::TspSkinCustomButton(TComponent* owner) : TspSkinPartsControl(owner)
{
    TabStop = true;
    ControlStyle = {csClickEvents, csCaptureMouse};
}

TSkinState TspSkinCustomButton::State(int part) const
{
    return held_by_key_ && Enabled() ? skDown : TspSkinPartsControl::State(part);
}

void TspSkinCustomButton::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    if (button == mbLeft && CanFocused)
        SetFocus();
    TspSkinPartsControl::MouseDown(button, shift, x, y);
}

void TspSkinCustomButton::KeyDown(TKey& key, TShiftState shift)
{
    TspSkinPartsControl::KeyDown(key, shift);
    if (key == VK_SPACE && !std::exchange(held_by_key_, true))
        Invalidate();
    if (key == VK_RETURN)
        Click();
}

void TspSkinCustomButton::KeyUp(TKey& key, TShiftState shift)
{
    TspSkinPartsControl::KeyUp(key, shift);
    if (key != VK_SPACE || !std::exchange(held_by_key_, false))
        return;
    Invalidate();
    Click();
}

void TspSkinCustomButton::DoEnter()
{
    Invalidate();
    TspSkinPartsControl::DoEnter();
}

void TspSkinCustomButton::DoExit()
{
    held_by_key_ = false;
    Invalidate();
    TspSkinPartsControl::DoExit();
}

TspSkinButton::TspSkinButton(TComponent* owner) : TspSkinCustomButton(owner)
{
    SetBounds(0, 0, 75, 25);
}

void TspSkinButton::CalcSize(int& width, int& height) const
{
    if (UseSkinSize)
        TspSkinCustomButton::CalcSize(width, height);
}

void TspSkinButton::ImageListChanged()
{
    if (*ImageList)
        (*ImageList)->OnChange.Add({this, &TspSkinButton::Invalidate});
    Invalidate();
}

void TspSkinButton::CreateControlDefaultImage(TCanvas& canvas)
{
    DrawPlainFace(canvas, ClientRect(), State(), Focused());
    DrawContent(canvas, ClientRect().Inset(2), Enabled() ? *Font : Font->With(clGrayText));
}

void TspSkinButton::CreateControlSkinImage(TCanvas& canvas)
{
    auto* const record = GetSkinData();
    const TBitmap& picture = SkinData()->Picture(*record);
    SkinPiece const face = record->Piece(record->Looks[State()]);
    DrawSkinRect(canvas, ClientRect(), picture, face);
    if (Focused())
        DrawSkinRect(canvas, ClientRect(), picture, record->Piece(record->FocusRect));
    DrawContent(canvas, face.ClientIn(ClientRect()), record->FontIn(State()));
}

void TspSkinButton::DrawContent(TCanvas& canvas, const TRect& rect, const TFont& font) const
{
    constexpr int kGap = 5;
    const TImageList* const images = *ImageList;
    bool const has_picture = images && ImageIndex >= 0 && ImageIndex < images->Count();
    TRect text = rect;
    canvas.Font = font;
    if (has_picture) {
        int const width = images->Width() + (Caption->empty() ? 0 : kGap + canvas.TextWidth(*Caption));
        int const left = std::max(rect.Centre().x - width / 2, rect.left);
        images->Draw(canvas, left, rect.Centre().y - images->Height() / 2, ImageIndex, Enabled());
        text.left = left + images->Width() + kGap;
    }
    canvas.TextRect(text, *Caption,
        {.horizontal = has_picture ? taLeftJustify : taCenter, .vertical = taVerticalCenter, .ellipsis = true});
}

}
