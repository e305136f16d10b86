/*
 * Paints a captioned frame in one of three ways: from the skin's pictures when there is an
 * element, else with the system theme, else flat in its own colours. SkinChanged takes the colour
 * and the font anew and then sets the bounds again, so that the new skin's least size holds. Lit()
 * chooses between the active and the plain look in each way.
 */
#include "kvzgroupbox.h"

namespace disctorch {

TKVZGroupBox::TKVZGroupBox(TComponent* owner) : SkinnedButton(owner)
{
    TabStop = false;
    Caption = "KVZGroupBox";
}

void TKVZGroupBox::SetBounds(int left, int top, int width, int height)
{
    if (auto* element = Element()) {
        const SkinPictures& frame = element->GetPictures();
        // Pictures that face each other must fit side by side, or they would overlap. Pairs of 8
        // and 10, 3 and 3, 8 and 12 make the box at least 20 wide; a larger width is kept.
        for (auto [one, other] : {std::pair(0, 1), {6, 7}, {2, 3}})
            width = std::max(width, frame[one].Width() + frame[other].Width());
        for (auto [one, other] : {std::pair(0, 2), {1, 3}, {4, 5}})
            height = std::max(height, frame[one].Height() + frame[other].Height());
    }
    SkinnedButton::SetBounds(left, top, width, height);
}

void TKVZGroupBox::SkinChanged()
{
    TakeFace();
    TakeSkinFont();
    SetBounds(Bounds());
    SkinnedButton::SkinChanged();
}

// The controls inside may take the colour over.
void TKVZGroupBox::TakeFace()
{
    auto* const element = Element();
    Color = element ? element->GetColor(0) : FaceColor;
    Invalidate();
}

// Painting.

void TKVZGroupBox::Paint()
{
    // Set before the head is measured with it: a text 13 high gives a head of 17, and the inset of
    // 2 above and below leaves 13 again.
    canvas_.Font = *Font;
    TRect const head{0, 0, Width(), canvas_.TextHeight(*Caption) + 4};
    if (auto* element = Element())
        return PaintSkin(*element);
    // When a part of the theme fails, PaintFlat fills the whole area first and so covers what was
    // already drawn.
    if (!PaintTheme(head))
        PaintFlat(head);
    canvas_.Font.color = Lit() ? ActiveTextColor : TextColor;
    canvas_.TextRect(head.Inset(4, 2), *Caption,
        {.horizontal = PositionCaption == pLeft ? taLeftJustify
                : PositionCaption == pRight     ? taRightJustify
                                                : taCenter});
}

void TKVZGroupBox::PaintSkin(const TKVZSkinElement& element)
{
    const SkinPictures& frame = element.GetPictures();
    DrawActiveFrame(canvas_, ClientRect(), frame, Lit(), element.GetColor(Lit() ? 2 : 0), FrameOf::kBox);
    TSize const text = canvas_.TextExtent(*Caption);
    // From the left edge, from the right one when it is negative, or in the middle.
    int const place = element.GetShift(0);
    // With a width of 200 and a text of 50 the room is 150: a shift of 10 starts the text at 10, 0
    // at 75, and -10 at 140, which leaves 10 at the right.
    int const room = Width() - text.width;
    canvas_.Font.color = element.GetColor(Lit() ? 3 : 1);
    canvas_.TextOut(place > 0 ? place
            : place == 0      ? room / 2
                              : room + place,
        (frame[4].Height() - text.height) / 2, *Caption);
}

bool TKVZGroupBox::PaintTheme(const TRect& head)
{
    return DrawThemeRect(canvas_, ClientRect(), "WINDOW", 29, 0) &&
        DrawThemeRect(canvas_, ClientRect(), "BUTTON", 4, Enabled() ? 1 : 2) &&
        DrawThemeRect(canvas_, head, "WINDOW", 1,
            !Enabled()  ? 3
                : Lit() ? 1
                        : 2);
}

void TKVZGroupBox::PaintFlat(const TRect& head)
{
    bool const lit = Lit();
    TRect const all = ClientRect();
    canvas_.FillRect(all, FaceColor);
    FillFace(canvas_, head, lit ? ActiveHeadColor : HeadColor, lit ? EndActiveHeadColor : EndHeadColor, Gradient);
    if (Style == sRect3D) {
        // Etched: a light frame, and a dark one up and left of it.
        canvas_.FillRect({2, head.bottom + 1, all.right - 2, head.bottom + 2}, clBtnHighlight);
        canvas_.FillRect({1, head.bottom, all.right - 2, head.bottom + 1}, clBtnShadow);
        canvas_.FrameRect({1, 1, all.right, all.bottom}, clBtnHighlight);
        // Drawn after the light frame, so that the dark one wins where the two cross.
        canvas_.FrameRect({0, 0, all.right - 1, all.bottom - 1}, clBtnShadow);
    } else {
        TColor const border = lit ? ActiveBorderColor : BorderColor;
        canvas_.FillRect({0, head.bottom, all.right, head.bottom + 1}, border);
        DrawFlatBorder(canvas_, all, Style, border);
    }
}

}
