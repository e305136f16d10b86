/*
 * Cuts rows of pictures into pieces of one size and draws them by number. Both drawing methods
 * fetch through operator[], so a wrong index gives them an empty bitmap, and changes to the list
 * are told through OnChange.
 */
#include "image_list.h"

#include "picture_effects.h"

#include "platform/graphics/mix.h"

namespace ui {
// Listeners run while the pictures are still there, as members go after this body.
TImageList::~TImageList()
{
    OnChange();
}

void TImageList::SetSize(int width, int height)
{
    if (size_ == TSize{width, height})
        return;
    size_ = {width, height};
    Clear();
}

int TImageList::Add(const TBitmap& pictures)
{
    int const first = Count();
    if (size_.width <= 0 || size_.height <= 0)
        return -1;
    // The first piece is taken even from a narrower bitmap. With width 16, a row of 40 gives
    // pieces at 0 and 16, and the last 8 columns are dropped.
    for (int left = 0; left == 0 || left + size_.width <= pictures.Width(); left += size_.width) {
        TBitmap& picture = pictures_.emplace_back(size_.width, size_.height);
        TCanvas(picture).Copy(0, 0, pictures, {left, 0, left + size_.width, size_.height});
    }
    OnChange();
    return first;
}

int TImageList::AddMasked(const TBitmap& pictures, TColor transparent)
{
    return Add(WithoutColor(pictures, transparent));
}

void TImageList::Clear()
{
    pictures_.clear();
    OnChange();
}

// A reference into the list holds only until the next Add or Clear.
const TBitmap& TImageList::operator[](int index) const
{
    static const TBitmap none;
    return index >= 0 && index < Count() ? pictures_[index] : none;
}

void TImageList::Draw(TCanvas& canvas, int x, int y, int index, bool enabled) const
{
    const TBitmap& picture = (*this)[index];
    if (enabled)
        canvas.Draw(x, y, picture);
    else
        canvas.Draw(x, y, Greyed(picture), picture.Area(), 128);
}

void TImageList::DrawBlended(TCanvas& canvas, int x, int y, int index, TColor blend) const
{
    TBitmap picture = (*this)[index];
    auto const pixels = picture.Target();
    for (int row = 0; row < pixels.height; row++)
        graphics::TintRow(pixels.Row(row), pixels.width, ToPixel(blend), graphics::kWhole / 2);
    canvas.Draw(x, y, picture);
}

}
