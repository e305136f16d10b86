#include "kvzmaskedimage.h"

#include "platform/ui/draw/picture_effects.h"

namespace disctorch {

TKVZMaskedImage::TKVZMaskedImage(TComponent* owner) : SkinLinked(owner)
{
    ControlStyle = {csCaptureMouse, csDoubleClicks};
    SetBounds(0, 0, 105, 105);
}

// Where the parent aligns it, only the side that is free follows the picture.
void TKVZMaskedImage::PictureChanged()
{
    Invalidate();
    if (!AutoSiz || Picture->Empty() || Align == alClient)
        return;
    bool const across = Align == alTop || Align == alBottom, down = Align == alLeft || Align == alRight;
    SetBounds(Left(), Top(), across ? Width() : Picture->Width(), down ? Height() : Picture->Height());
}

void TKVZMaskedImage::Resize()
{
    PictureChanged();
    PictureControl::Resize();
}

void TKVZMaskedImage::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    if (button == mbLeft && shift.Has(ssDouble))
        DblClick();
    PictureControl::MouseDown(button, shift, x, y);
}

void TKVZMaskedImage::MouseUp(TMouseButton button, TShiftState shift, int x, int y)
{
    PictureControl::MouseUp(button, shift, x, y);
    if (Enabled() && ClientRect().Has({x, y}))
        Click();
}

void TKVZMaskedImage::Paint()
{
    if (MaskPicture->Empty() || MaskPicture->Size() != Picture->Size())
        PictureControl::Paint();
    else
        canvas_.Draw(0, 0, WithMask(Picture, MaskPicture));
}

}
