#include "bitmap.h"

#include "platform/base/files.h"

#include <png.h>

namespace ui {
namespace {

constexpr int64_t kMostPixels = int64_t(1) << 28;

struct PngImage : png_image {
    PngImage() : png_image{} { version = PNG_IMAGE_VERSION; }
    ~PngImage() { png_image_free(this); }
};

TBitmap DecodePng(std::span<const uint8_t> file)
{
    PngImage image;
    if (!png_image_begin_read_from_memory(&image, file.data(), file.size()) ||
        int64_t(image.width) * image.height > kMostPixels)
        return {};
    image.format = PNG_FORMAT_BGRA;
    TBitmap picture(static_cast<int>(image.width), static_cast<int>(image.height));
    if (!png_image_finish_read(&image, nullptr, picture.Target().pixels, 0, nullptr))
        return {};
    graphics::Premultiply(picture.Target());
    return picture;
}

}

TBitmap TBitmap::Decode(std::span<const uint8_t> file)
{
    return DecodePng(file);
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
    PngImage image;
    image.width = size_.width;
    image.height = size_.height;
    image.format = PNG_FORMAT_BGRA;
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::vector<uint8_t> file(size);
    if (!png_image_write_to_memory(&image, file.data(), &size, 0, straight.View().pixels, 0, nullptr))
        return {};
    file.resize(size);
    return file;
}

}
