/*
 * Measures and paints a caption with the same layout, so that the size the label takes fits what
 * it later draws.
 */
#include "label.h"

namespace ui {

TTextLayout TLabel::TextLayout() const
{
    return {.horizontal = Alignment, .vertical = Layout, .wrap = WordWrap, .mnemonic = ShowAccelChar};
}

void TLabel::FitText()
{
    Invalidate();
    if (!AutoSize)
        return;
    TSize const extent = canvas_.LayoutExtent(*Caption, Width(), TextLayout());
    int const width = WordWrap ? Width() : extent.width;
    // Right-justified text keeps its right edge: from 10 to 110, a text 60 wide moves the left
    // edge to 50.
    int const left = Alignment == taRightJustify ? Bounds().right - width : Left();
    SetBounds(left, Top(), width, extent.height);
}

void TLabel::Resize()
{
    // With wrapping, a new width breaks the lines elsewhere and so changes the height needed.
    if (WordWrap)
        FitText();
    TGraphicControl::Resize();
}

void TLabel::Paint()
{
    if (!Transparent && !ParentColor)
        canvas_.FillRect(ClientRect(), Color);
    if (!Enabled())
        canvas_.Font = Font->With(clGrayText);
    canvas_.TextRect(ClientRect(), *Caption, TextLayout());
}

}
