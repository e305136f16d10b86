/*
 * Draws a push button, from its skin record or in a plain default look, and turns Enter into a
 * click. Both ways of drawing put the face down first and leave the picture and caption to
 * DrawContent.
 */
#include "skin_button.h"

namespace ui {

void TspSkinCustomButton::KeyDown(TKey& key, TShiftState shift)
{
    ButtonControl::KeyDown(key, shift);
    // Enter clicks as it goes down, while the space bar, handled by ButtonControl, clicks when it
    // is let go.
    if (key == VK_RETURN)
        Click();
}

TspSkinButton::TspSkinButton(TComponent* owner) : TspSkinCustomButton(owner)
{
    SetBounds(0, 0, 75, 25);
}

void TspSkinButton::CalcSize(int& width, int& height) const
{
    // Otherwise width and height stay as they were passed in.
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
        // In a rect from 0 to 100, a picture 16 wide and a caption of 29 make 16 + 5 + 29 = 50, so
        // the picture starts at 25 and the caption at 46. Contents that are too wide start at
        // rect.left, and the ellipsis shortens the caption.
        int const width = images->Width() + (Caption->empty() ? 0 : kGap + canvas.TextWidth(*Caption));
        int const left = std::max(rect.Centre().x - width / 2, rect.left);
        images->Draw(canvas, left, rect.Centre().y - images->Height() / 2, ImageIndex, Enabled());
        text.left = left + images->Width() + kGap;
    }
    canvas.TextRect(text, *Caption,
        {.horizontal = has_picture ? taLeftJustify : taCenter, .vertical = taVerticalCenter, .ellipsis = true});
}

}
