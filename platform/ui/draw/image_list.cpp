#include "image_list.h"

#include "platform/graphics/mix.h"

namespace ui {
namespace {

// Turns each pixel that can be seen into another one.
template <class Change>
TBitmap Changed(const TBitmap& picture, Change change)
{
    TBitmap changed = picture;
    for (int y = 0; y < changed.Height(); y++) {
        for (uint32_t& pixel : std::span(changed.Row(y), changed.Width()))
            pixel = pixel == 0 ? 0 : change(pixel);
    }
    return changed;
}

uint32_t Grey(uint32_t pixel)
{
    uint32_t const light = ((pixel >> 16 & 255) * 30 + (pixel >> 8 & 255) * 59 + (pixel & 255) * 11) / 100;
    return (pixel & 0xFF000000) | light * 0x010101;
}

}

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
    for (int left = 0; left == 0 || left + size_.width <= pictures.Width(); left += size_.width) {
        TBitmap& picture = pictures_.emplace_back(size_.width, size_.height);
        TCanvas(picture).Copy(0, 0, pictures, {left, 0, left + size_.width, size_.height});
    }
    OnChange();
    return first;
}

int TImageList::AddMasked(const TBitmap& pictures, TColor transparent)
{
    TBitmap key(1, 1);
    TCanvas(key).SetPixel(0, 0, transparent);
    uint32_t const hidden = key.Pixel(0, 0);
    return Add(Changed(pictures, [&](uint32_t pixel) { return pixel == hidden ? 0 : pixel; }));
}

void TImageList::Clear()
{
    pictures_.clear();
    OnChange();
}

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
        canvas.Draw(x, y, Changed(picture, Grey), picture.Area(), 128);
}

void TImageList::DrawBlended(TCanvas& canvas, int x, int y, int index, TColor blend) const
{
    TBitmap picture = (*this)[index];
    TColor const rgb = ColorToRGB(blend);
    uint32_t const color = RedOf(rgb) << 16 | GreenOf(rgb) << 8 | BlueOf(rgb);
    auto const pixels = picture.Target();
    for (int row = 0; row < pixels.height; row++)
        graphics::TintRow(pixels.Row(row), pixels.width, color, graphics::kWhole / 2);
    canvas.Draw(x, y, picture);
}

}
