/*
 * Turns the bytes of picture files into bitmaps, and bitmaps into PNG. A bitmap keeps its colours
 * multiplied by alpha and the files keep them straight, so Decode and EncodePng convert on the
 * way. What cannot be read or written comes back empty.
 */
#include "bitmap.h"

#include "platform/base/files.h"
#include "platform/graphics/files/files.h"

namespace ui {

TBitmap TBitmap::Decode(std::span<const uint8_t> file)
{
    constexpr int64_t kMostPixels = int64_t(1) << 26;
    std::string_view const bytes(reinterpret_cast<const char*>(file.data()), file.size());
    TBitmap picture;
    auto const make = [&](graphics::Size size) {
        // Counted in 64 bits and before memory is taken: 8192 x 8192 just passes, and 65536 x
        // 65536 would overflow an int.
        if (int64_t(size.width) * size.height > kMostPixels)
            return graphics::PixelTarget{};
        picture.SetSize(size.width, size.height);
        return picture.Target();
    };
    bool const read = graphics::IsJpeg(bytes) ? graphics::ReadJpeg(bytes, make)
        : graphics::IsPng(bytes)              ? graphics::ReadPng(bytes, make)
                                              : graphics::IsBmp(bytes) && graphics::ReadBmp(bytes, make);
    // A reader can fail after make has sized the picture, so a new, empty one is returned.
    if (!read)
        return {};
    graphics::Premultiply(picture.Target());
    return picture;
}

TBitmap TBitmap::Load(const std::string& path)
{
    auto const file = base::ReadFile(path);
    return file ? Decode({reinterpret_cast<const uint8_t*>(file->data()), file->size()}) : TBitmap();
}

std::vector<uint8_t> TBitmap::EncodePng() const
{
    if (Empty())
        return {};
    TBitmap straight = *this;
    graphics::Unpremultiply(straight.Target());
    auto const file = graphics::WritePng(straight.View());
    return file ? std::vector<uint8_t>(file->begin(), file->end()) : std::vector<uint8_t>();
}

}
