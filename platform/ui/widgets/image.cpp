#include "image.h"

namespace ui {

TRect TImage::PictureRect() const
{
    TSize size = Picture->Size();
    bool const too_large = size.width > Width() || size.height > Height();
    if (Proportional && !Picture->Empty() && (Stretch || too_large)) {
        bool const wide = int64_t{size.width} * Height() > int64_t{size.height} * Width();
        size = wide ? TSize{Width(), MulDiv(size.height, Width(), size.width)}
                    : TSize{MulDiv(size.width, Height(), size.height), Height()};
    } else if (Stretch && !Proportional) {
        size = {Width(), Height()};
    }
    return TRect::At(Center ? TPoint{(Width() - size.width) / 2, (Height() - size.height) / 2} : TPoint(), size);
}

void TImage::Paint()
{
    PaintPicture(Picture);
}

void TImage::PaintPicture(const TBitmap& picture)
{
    TRect const place = PictureRect();
    if (place.Size() == picture.Size())
        canvas_.Draw(place.left, place.top, picture);
    else
        canvas_.SmoothDraw(place, picture, picture.Area());
}

}
