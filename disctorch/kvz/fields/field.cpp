#include "field.h"

namespace disctorch {

void DrawField(TCanvas& canvas, const TRect& rect, const FieldLook& look)
{
    canvas.FillRect(rect, look.face);
    if (look.style != sRect3D)
        return DrawFlatBorder(canvas, rect, look.style, look.border);
    DrawSunkenFrame(canvas, rect, clBtnShadow, clBtnHighlight);
    DrawSunkenFrame(canvas, rect.Inset(1), look.active ? cl3DDkShadow : look.face, clBtnFace);
}

}
