#include "gradient_panel.h"

#include "platform/ui/draw/picture_effects.h"

namespace pictoreel {

void TKVZGradientPanel::Paint()
{
    TRect const area = ClientRect();
    auto const fill = [&](TCanvas& canvas, TColor start, TColor end) {
        if (Vertical)
            canvas.GradientDown({0, -1, area.right, area.bottom}, end, start);
        else
            canvas.GradientRight(area, start, end);
    };
    TColor start = StartColor, end = EndColor;
    if (SkinData()) {
        start = SkinData()->SkinColors.cHighLight;
        end = SkinData()->SkinColors.cWindow;
    }
    if (!Transporent)
        return fill(canvas_, start, end);
    TBitmap picture(Width(), Height()), mask(Width(), Height());
    TCanvas picture_canvas(picture), mask_canvas(mask);
    fill(picture_canvas, start, end);
    fill(mask_canvas, clWhite, clBlack);
    canvas_.Draw(0, 0, WithMask(picture, mask));
}

}
