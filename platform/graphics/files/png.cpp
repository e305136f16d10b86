#include "files.h"

#include <png.h>

namespace graphics {
namespace {

// The library's state for one picture, freed at the end.
struct Image : png_image {
    Image() : png_image{} { version = PNG_IMAGE_VERSION; }
    ~Image() { png_image_free(this); }
};

// The library asks for the row that lies first in memory; a negative stride says that this is the bottom one.
template <class Picture>
auto* FirstInMemory(const Picture& picture)
{
    return picture.stride < 0 ? picture.Row(picture.height - 1) : picture.pixels;
}

}

bool IsPng(std::string_view file)
{
    return file.starts_with("\x89PNG\r\n\x1A\n");
}

std::optional<Size> SizeOfPng(std::string_view file)
{
    Image image;
    if (file.find("IEND") == file.npos || !png_image_begin_read_from_memory(&image, file.data(), file.size()))
        return std::nullopt;
    return Size{static_cast<int32_t>(image.width), static_cast<int32_t>(image.height)};
}

bool ReadPng(std::string_view file, const MakePicture& make)
{
    Image image;
    if (!png_image_begin_read_from_memory(&image, file.data(), file.size()))
        return false;
    image.format = PNG_FORMAT_BGRA;
    PixelTarget const picture = make({static_cast<int32_t>(image.width), static_cast<int32_t>(image.height)});
    auto const stride = static_cast<png_int_32>(picture.stride);
    return picture.pixels && png_image_finish_read(&image, nullptr, FirstInMemory(picture), stride, nullptr);
}

std::optional<std::string> WritePng(const PixelView& picture)
{
    Image image;
    image.width = picture.width;
    image.height = picture.height;
    image.format = PNG_FORMAT_BGRA;
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::string file(size, '\0');
    auto const stride = static_cast<png_int_32>(picture.stride);
    if (!png_image_write_to_memory(&image, file.data(), &size, 0, FirstInMemory(picture), stride, nullptr))
        return std::nullopt;
    file.resize(size);
    return file;
}

}
