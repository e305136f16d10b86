/*
 * Measures, reads and writes PNG pictures held in memory, through libpng's simplified interface.
 * Reading and writing both use 8-bit BGRA, so the library converts other depths and palettes on
 * the way. Each function has its own Image, which frees the library's state on every return.
 */
#include "codecs.h"

#include "platform/media/frames.h"

#include <png.h>

namespace images {
namespace {

// The library's state for one picture, freed at the end.
struct Image : png_image {
    Image() : png_image{} { version = PNG_IMAGE_VERSION; }
    ~Image() { png_image_free(this); }
};

}

bool IsPng(std::string_view file)
{
    return file.starts_with("\x89PNG\r\n\x1A\n");
}

std::optional<Size> SizeOfPng(std::string_view file)
{
    Image image;
    // Without IEND the file counts as cut and gets no size, although the header alone would tell
    // it.
    if (file.find("IEND") == file.npos || !png_image_begin_read_from_memory(&image, file.data(), file.size()))
        return std::nullopt;
    return Size{static_cast<int32_t>(image.width), static_cast<int32_t>(image.height)};
}

ComPtr<IKIVUncompressedVideoFrame> ReadPng(std::string_view file)
{
    Image image;
    if (!png_image_begin_read_from_memory(&image, file.data(), file.size()))
        return nullptr;
    // Must be set between the two calls: the first fills in the file's own format, the second
    // converts to the one it finds here.
    image.format = PNG_FORMAT_BGRA;
    auto const width = static_cast<int32_t>(image.width);
    auto const height = static_cast<int32_t>(image.height);
    auto picture = media::MakeFrame(width, height, width, height);
    if (!picture || !png_image_finish_read(&image, nullptr, picture->Buffer(), picture->Stride(), nullptr))
        return nullptr;
    return picture;
}

std::optional<std::string> WritePng(const IKIVUncompressedVideoFrame& picture)
{
    Image image;
    graphics::PixelView const pixels = media::View(picture);
    image.width = pixels.width;
    image.height = pixels.height;
    image.format = PNG_FORMAT_BGRA;
    // An upper bound; the library then puts the real length into size, to which the string is cut.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::string file(size, '\0');
    // A negative stride means here, too, that the bottom row lies first.
    auto const stride = static_cast<png_int_32>(pixels.stride);
    if (!png_image_write_to_memory(&image, file.data(), &size, 0, picture.Data(), stride, nullptr))
        return std::nullopt;
    file.resize(size);
    return file;
}

}
