#include "kvzshareimage.h"

#include "platform/ui/draw/picture_effects.h"

namespace disctorch {
namespace {

enum Side { kStart, kMiddle, kEnd };

int PlaceOnce(Side side, int room, int size, int offset)
{
    int const from_end = room - size - offset;
    return side == kStart ? offset : side == kMiddle ? (room - size) / 2 : std::max(from_end, 0);
}

// Of the first tile that is seen, when one stands at that side.
int FirstTile(Side side, int room, int size)
{
    int const place = side == kStart ? 0 : side == kMiddle ? (room - size) / 2 : room - size;
    return place > 0 ? place % size - size : place;
}

}

void TKVZShareImage::Draw(TCanvas& canvas, const TRect& rect) const
{
    if (rect.Empty() || Picture->Empty())
        return;
    TBitmap const picture = WithMask(Picture, MaskPicture);
    auto const [width, height] = picture.Size();
    Side const across = Alignmen == pLeft ? kStart : Alignmen == pCenter ? kMiddle : kEnd;
    Side const down = Layout == taAlignTop ? kStart : Layout == taVerticalCenter ? kMiddle : kEnd;

    TCanvasPart const part(canvas, rect);
    switch (ViewMode) {
    case pvmTitle:
        canvas.Draw(
            PlaceOnce(across, rect.Width(), width, XOffset), PlaceOnce(down, rect.Height(), height, YOffset), picture);
        break;
    case pvmStretch:
        canvas.SmoothDraw({0, 0, rect.Width(), rect.Height()}, picture, picture.Area());
        break;
    case pvmMosaic:
        for (int y = FirstTile(down, rect.Height(), height); y < rect.Height(); y += height)
            for (int x = FirstTile(across, rect.Width(), width); x < rect.Width(); x += width)
                canvas.Draw(x, y, picture);
        break;
    }
}

}
