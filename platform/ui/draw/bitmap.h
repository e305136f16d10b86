#pragma once

#include "geometry.h"

#include "platform/graphics/pixels.h"

#include <cstdint>
#include <span>
#include <string>
#include <utility>
#include <vector>

namespace ui {

// A picture of 32-bit pixels 0xAARRGGBB from the top row down, the colours multiplied by their alpha. It may be 0 wide
// or high. Whatever is drawn on it is noted, so that a form shows only what changed.
class TBitmap {
public:
    TBitmap() = default;
    // See-through at first.
    TBitmap(int width, int height) { SetSize(width, height); }
    // PNG, JPEG or BMP, by content. An empty bitmap when the data are damaged or claim an absurd size.
    static TBitmap Decode(std::span<const uint8_t> file);
    static TBitmap Load(const std::string& path);
    std::vector<uint8_t> EncodePng() const;

    int Width() const { return size_.width; }
    int Height() const { return size_.height; }
    TSize Size() const { return size_; }
    TRect Area() const { return {0, 0, size_.width, size_.height}; }
    bool Empty() const { return pixels_.empty(); }
    // Keeps what is there at the top left; new area is see-through. Negative sizes count as 0.
    void SetSize(int width, int height);

    const uint32_t* Row(int y) const { return pixels_.data() + static_cast<size_t>(y) * size_.width; }
    // For writing; the row counts as changed.
    uint32_t* Row(int y);
    // 0 outside.
    uint32_t Pixel(int x, int y) const { return Area().Has({x, y}) ? Row(y)[x] : 0; }

    // The picture or a part inside it, for the functions of platform/graphics. A target counts as changed.
    graphics::PixelView View() const { return View(Area()); }
    graphics::PixelView View(const TRect& part) const;
    graphics::PixelTarget Target() { return Target(Area()); }
    graphics::PixelTarget Target(const TRect& part);

    // What has been drawn on since the last call.
    TRect TakeChanges() { return std::exchange(changed_, {}); }
    void NoteChange(const TRect& area) { changed_ = changed_ | (area & Area()); }

    bool operator==(const TBitmap& other) const { return size_ == other.size_ && pixels_ == other.pixels_; }

private:
    TSize size_;
    std::vector<uint32_t> pixels_;
    TRect changed_;
};

}
