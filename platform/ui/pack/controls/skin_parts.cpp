#include "skin_parts.h"

namespace ui {

void DrawPlainFace(TCanvas& canvas, const TRect& rect, TSkinState state, bool focused)
{
    constexpr int kShades[] = {0, 16, -32, 0};
    canvas.RoundRect(rect, 4, focused ? clHighlight : clBtnShadow, ColorChannelsChange(clBtnFace, kShades[state]));
}

void DrawArrow(TCanvas& canvas, const TRect& rect, TArrow arrow, TColor color)
{
    constexpr int kLength = 4;
    TPoint const centre = rect.Centre();
    for (int i = 0; i < kLength; i++) {
        // The tip is the row or column where i is 0.
        int const away = i - kLength / 2;
        switch (arrow) {
        case arUp:
            canvas.FillRect({centre.x - i, centre.y + away, centre.x + i + 1, centre.y + away + 1}, color);
            break;
        case arDown:
            canvas.FillRect({centre.x - i, centre.y - away, centre.x + i + 1, centre.y - away + 1}, color);
            break;
        case arLeft:
            canvas.FillRect({centre.x + away, centre.y - i, centre.x + away + 1, centre.y + i + 1}, color);
            break;
        case arRight:
            canvas.FillRect({centre.x - away, centre.y - i, centre.x - away + 1, centre.y + i + 1}, color);
            break;
        }
    }
}

void DrawTick(TCanvas& canvas, TPoint box, TColor color)
{
    for (int i = 0; i < 7; i++) {
        int const y = box.y + (i < 3 ? 5 + i : 9 - i);
        canvas.FillRect({box.x + 3 + i, y, box.x + 4 + i, y + 3}, color);
    }
}

}
