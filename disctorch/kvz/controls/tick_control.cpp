#include "tick_control.h"

namespace disctorch {
namespace {

constexpr int kMargin = 2;
constexpr int kBoxMargin = 4; // at the sides

// The colours of the element: one for each state of the caption, then one that embosses it.
constexpr int kEmbossing = 4;

// From the top left corner to the bottom right one.
void FillDiagonally(TCanvas& canvas, const TRect& rect, TColor from, TColor to)
{
    TBitmap colors(rect.Width() + rect.Height(), 1);
    TCanvas(colors).GradientRight(colors.Area(), from, to);
    for (int y = 0; y < rect.Height(); y++)
        canvas.Draw(rect.left, rect.top + y, colors, {y, 0, y + rect.Width(), 1});
}

}

void TickControl::MouseUp(TMouseButton button, TShiftState shift, int x, int y)
{
    // The library does it for the left one.
    if (button != mbLeft && ClientRect().Has({x, y}))
        Click();
    SkinnedButton::MouseUp(button, shift, x, y);
}

bool TickControl::Accepts(const TKVZSkinElement& element) const
{
    return element.GetPictures().CountWithoutMasks() >= PictureCount();
}

void TickControl::SkinChanged()
{
    TakeSkinFont();
    SkinnedButton::SkinChanged();
}

// Layout.

TTextLayout TickControl::CaptionLayout() const
{
    return {.horizontal = AlignText == pLeft ? taLeftJustify
            : AlignText == pRight            ? taRightJustify
                                             : taCenter,
        .mnemonic = true};
}

TickControl::Places TickControl::Layout() const
{
    auto* const element = Element();
    int const size = element ? element->GetPictures().PartSize(0).height : PlainSize();
    int const line = Caption->empty() ? 0 : canvas_.TextHeight("W");
    int const text = canvas_.LayoutExtent(*Caption, Width(), CaptionLayout()).height;
    int const gap = std::max<int>(SizeSeparator, 0);
    TRect caption{kMargin, 0, Width() - kMargin, 0};
    TPoint box;
    if (PositionCaption == sTop || PositionCaption == sBottom) {
        bool const above = PositionCaption == sTop;
        caption.top = above ? kMargin : kMargin + size + gap;
        box.y = above ? kMargin + text + gap : kMargin;
        box.x = AlignCheck == pcLeftTop ? kMargin
            : AlignCheck == pcCenter    ? (Width() - size) / 2
                                        : Width() - size - kMargin;
    } else {
        bool const right = PositionCaption == sRight;
        box.x = right ? kBoxMargin : Width() - size - kBoxMargin;
        (right ? caption.left : caption.right) = right ? kBoxMargin + size + gap : box.x - gap;
        // The box stands in the middle of the first or the last line; a lower line makes room for it.
        int const room = std::max((size - line) / 2, 0);
        switch (AlignCheck) {
        case pcLeftTop:
            caption.top = kMargin + room;
            box.y = caption.top + (line - size) / 2;
            break;
        case pcBottomRight:
            caption.top = Height() - text - room;
            box.y = Height() - kMargin - size - (line - size) / 2 - room;
            break;
        case pcCenter:
            caption.top = (Height() - text) / 2;
            box.y = (Height() - size) / 2;
            break;
        }
    }
    caption.bottom = caption.top + text;
    return {TRect::At(box, {size, size}), caption};
}

// Painting.

void TickControl::Paint()
{
    if (!Transparent)
        canvas_.FillRect(ClientRect(), Color);
    auto const [box, caption] = Layout();
    if (auto* element = Element()) {
        int const index = PictureIndex();
        canvas_.Draw(box.left, box.top, element->GetPictures().Pieces(index, 1, PictureCount())[0]);
    } else {
        PaintBox(box, Colors());
    }
    PaintCaption(caption);
    if (HasFocus())
        canvas_.FocusRect(FocusRect(caption));
}

TickControl::BoxColors TickControl::Colors() const
{
    if (!Enabled())
        return {clBtnFace, clBtnFace, BorderColor, clBtnShadow};
    if (IsLit())
        return {ActiveFaceColor, ActiveFaceColorEnd, ActiveBorderColor, ActiveCheckedColor};
    return {FaceColor, FaceColorEnd, BorderColor, CheckedColor};
}

void TickControl::PaintFlatBox(const TRect& box, const BoxColors& colors, bool round)
{
    if (Gradient)
        FillDiagonally(canvas_, box.Inset(1), colors.face, colors.face_end);
    canvas_.RoundRect(box, round ? 5 : 0, colors.border, Gradient ? clNone : colors.face);
}

void TickControl::PaintCaption(const TRect& rect)
{
    auto* const element = Element();
    bool const embossed = Look() == skDisabled && Is3D();
    TColor const color = element ? element->GetColor(Look())
        : Look() != skDisabled   ? Font->color
        : embossed               ? clBtnShadow
                                 : *DisabledTextColor;
    TColor const embossing = !embossed ? clNone : element ? element->GetColor(kEmbossing) : clBtnHighlight;
    DrawEmbossed(canvas_, rect, *Caption, CaptionLayout(), color, embossing);
}

TRect TickControl::FocusRect(const TRect& caption) const
{
    TRect rect = caption;
    if (PositionCaption == sTop || PositionCaption == sBottom) {
        int const width = canvas_.LayoutExtent(*Caption, Width(), CaptionLayout()).width;
        rect.left = (Width() - width) / 2;
        rect.right = rect.left + width;
    }
    return rect.Inset(-2);
}

}
