/*
 * Draws the faces, part borders and text of controls that have no skin.
 */
#include "styles.h"

namespace disctorch {

void FillFace(TCanvas& canvas, const TRect& rect, TColor from, TColor to, bool gradient)
{
    if (gradient)
        canvas.GradientDown(rect, from, to);
    else
        canvas.FillRect(rect, from);
}

void DrawPartBorder(
    TCanvas& canvas, const TRect& rect, TKVZBorderStyle style, bool active, bool down, TColor border, TColor inside)
{
    if (style != sRect3D)
        return canvas.FrameRect(rect, border);
    if (down)
        return canvas.FrameRect(rect, clBtnShadow);
    // At rest the second colour is that of the inside, so that side does not show. A gradient has
    // no single colour to blend with.
    if (inside != clNone)
        canvas.FrameRect(rect.Inset(1), clBtnHighlight, active ? clBtnShadow : inside);
    canvas.FrameRect(rect, clBtnFace, active ? cl3DDkShadow : clBtnShadow);
}

void DrawEmbossed(TCanvas& canvas, const TRect& rect, std::string_view text, const TTextLayout& layout, TColor color,
    TColor embossing)
{
    // The shifted copy goes first, so that the text itself lies on top.
    if (embossing != clNone) {
        canvas.Font.color = embossing;
        canvas.TextRect(rect.Moved(1, 1), text, layout);
    }
    canvas.Font.color = color;
    canvas.TextRect(rect, text, layout);
}

}
