/*
 * Works out where a picture goes within its control and paints it there, scaled only if that place
 * differs in size from the picture.
 */
#include "image.h"

#include "platform/ui/draw/picture_effects.h"

namespace ui {

template <std::derived_from<TControl> Base>
TRect PictureControl<Base>::PictureRect() const
{
    TSize const room = this->Bounds().Size();
    auto [width, height] = Picture->Size();
    bool const too_large = width > room.width || height > room.height;
    if (Proportional && !Picture->Empty() && (Stretch || too_large)) {
        // Cross products compare the two shapes without rounding, in 64 bits so that they can't
        // overflow. A picture of 400 x 100 in a room of 200 x 200 gives 20000 and 80000, so it is
        // wide, and its height becomes 20000 / 400 = 50.
        int64_t const by_width = int64_t{height} * room.width, by_height = int64_t{width} * room.height;
        bool const wide = by_height > by_width;
        int const fitting = static_cast<int>(wide ? by_width / width : by_height / height);
        width = wide ? room.width : fitting;
        height = wide ? fitting : room.height;
    } else if (Stretch && !Proportional) {
        width = room.width;
        height = room.height;
    }
    // A picture larger than the room gets a negative place here, so it is cut evenly on both
    // sides.
    TPoint const place = Center ? TPoint{(room.width - width) / 2, (room.height - height) / 2} : TPoint();
    return TRect::At(place, {width, height});
}

template <std::derived_from<TControl> Base>
void PictureControl<Base>::Paint()
{
    TBitmap const picture = Transparent ? WithoutCornerColor(Picture) : *Picture;
    TRect const place = PictureRect();
    if (place.Size() == picture.Size())
        this->canvas_.Draw(place.left, place.top, picture);
    else
        this->canvas_.SmoothDraw(place, picture, picture.Area());
}

// The methods are defined only in this file, so each base in use has to be instantiated here.
template class PictureControl<TGraphicControl>;
template class PictureControl<TCustomControl>;

}
