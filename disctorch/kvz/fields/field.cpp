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

TRect InsideOfFrame(const TRect& rect, const SkinPictures& frame)
{
    return {rect.left + frame[0].Width(), rect.top + frame[0].Height(), rect.right - frame[1].Width(),
        rect.bottom - frame[2].Height()};
}

}
