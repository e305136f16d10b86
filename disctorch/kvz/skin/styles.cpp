#include "styles.h"

#include "platform/ui/draw/region.h"

namespace disctorch {

void FillFace(TCanvas& canvas, const TRect& rect, TColor from, TColor to, bool gradient)
{
    if (gradient)
        canvas.GradientDown(rect, from, to);
    else
        canvas.FillRect(rect, from);
}

void DrawFlatBorder(TCanvas& canvas, const TRect& rect, TKVZBorderStyle style, TColor color)
{
    if (style != sFlatRoundRect)
        return canvas.FrameRect(rect, color);
    TRegion const corners = TRegion(rect) - TRegion::Rounded(rect, kCorner);
    for (const TRect& corner : corners.Rects())
        canvas.Clear(corner);
    canvas.RoundRect(rect, kCorner, color, clNone);
}

void DrawPartBorder(
    TCanvas& canvas, const TRect& rect, TKVZBorderStyle style, bool active, bool down, TColor border, TColor inside)
{
    if (style != sRect3D)
        return canvas.FrameRect(rect, border);
    if (down)
        return canvas.FrameRect(rect, clBtnShadow);
    if (inside != clNone)
        canvas.FrameRect(rect.Inset(1), clBtnHighlight, active ? clBtnShadow : inside);
    canvas.FrameRect(rect, clBtnFace, active ? cl3DDkShadow : clBtnShadow);
}

void DrawEmbossed(TCanvas& canvas, const TRect& rect, std::string_view text, const TTextLayout& layout, TColor color,
    TColor embossing)
{
    if (embossing != clNone) {
        canvas.Font.color = embossing;
        canvas.TextRect(rect.Moved(1, 1), text, layout);
    }
    canvas.Font.color = color;
    canvas.TextRect(rect, text, layout);
}

}
