/*
 * Resizes a bitmap and hands out access to its pixels. The writable ways in note the changed area
 * first, then give a pointer that is good until the size changes.
 */
#include "bitmap.h"

namespace ui {

void TBitmap::SetSize(int width, int height)
{
    TSize const size{std::max(width, 0), std::max(height, 0)};
    if (size == size_)
        return;
    TBitmap larger;
    larger.size_ = size;
    larger.pixels_.resize(static_cast<size_t>(size.width) * size.height);
    // Only the area common to both sizes is copied; the rest stays 0.
    TRect const kept = Area() & larger.Area();
    if (!kept.Empty())
        graphics::Copy(View(kept), larger.Target(kept));
    larger.NoteChange(larger.Area());
    *this = std::move(larger);
}

uint32_t* TBitmap::Row(int y)
{
    NoteChange({0, y, size_.width, y + 1});
    return pixels_.data() + static_cast<size_t>(y) * size_.width;
}

graphics::PixelView TBitmap::View(const TRect& part) const
{
    auto* const first = reinterpret_cast<const uint8_t*>(Row(part.top) + part.left);
    // The stride is that of the whole picture, 4 bytes a pixel, even for a part.
    return {first, ptrdiff_t(size_.width) * 4, part.Width(), part.Height()};
}

graphics::PixelTarget TBitmap::Target(const TRect& part)
{
    NoteChange(part);
    // The const overload gives the address without noting a whole row as changed.
    auto const view = std::as_const(*this).View(part);
    return {const_cast<uint8_t*>(view.pixels), view.stride, view.width, view.height};
}

}
