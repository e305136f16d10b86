#include "styles.h"

namespace disctorch {

void FillFace(TCanvas& canvas, const TRect& rect, TColor from, TColor to, bool gradient)
{
    if (gradient)
        canvas.GradientDown(rect, from, to);
    else
        canvas.FillRect(rect, from);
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
