#include "exif.h"
#include "plausible.h"

#include <algorithm>
#include <memory>
#include <png.h>
#include <vector>
#include <zlib.h>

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

bool Begin(Image& image, std::string_view file)
{
    // The best that compression does is a thousand pixels of one bit in a byte.
    constexpr int64_t kMostPixelsPerByte = 8 * 1032;
    if (!png_image_begin_read_from_memory(&image, file.data(), file.size()) ||
        !IsPlausible({int32_t(image.width), int32_t(image.height)}, int64_t(file.size()), 0, kMostPixelsPerByte))
        return false;
    image.format = PNG_FORMAT_BGRA;
    // Deep pictures that don't tell their brightness curve have that of all others.
    image.flags |= PNG_IMAGE_FLAG_16BIT_sRGB;
    return true;
}

bool ReadRows(std::string_view file, const PixelTarget& picture, bool* damaged)
{
    auto const stride = static_cast<png_int_32>(picture.stride);
    Image image;
    if (Begin(image, file) && png_image_finish_read(&image, nullptr, FirstInMemory(picture), stride, nullptr))
        return true;

    // What comes before the damage is kept, and the rest is see-through.
    if (damaged)
        *damaged = true;
    for (int32_t y = 0; y < picture.height; y++)
        std::fill_n(picture.Row(y), picture.width * 4, 0);
    Image again;
    if (Begin(again, file))
        png_image_finish_read(&again, nullptr, FirstInMemory(picture), stride, nullptr);
    for (int32_t y = 0; y < picture.height; y++) {
        if (std::any_of(picture.Row(y), picture.Row(y) + picture.width * 4, [](uint8_t byte) { return byte != 0; }))
            return true;
    }
    return false;
}

// The content of the first chunk of that name; empty when there is none.
std::string_view FindChunk(std::string_view file, std::string_view name)
{
    // Chunks: length, name, content, check sum.
    for (size_t chunk = 8; chunk + 12 <= file.size();) {
        auto const byte = [&](size_t i) { return size_t(uint8_t(file[chunk + i])); };
        size_t const length = byte(0) << 24 | byte(1) << 16 | byte(2) << 8 | byte(3);
        if (file.substr(chunk + 4, 4) == name)
            return file.substr(chunk + 8, length);
        chunk += length + 12;
    }
    return {};
}

Orientation ReadOrientation(std::string_view file)
{
    return ExifOrientation(FindChunk(file, "eXIf"));
}

}

bool IsPng(std::string_view file)
{
    return file.starts_with("\x89PNG\r\n\x1A\n");
}

std::optional<Size> SizeOfPng(std::string_view file)
{
    Image image;
    if (!Begin(image, file))
        return std::nullopt;
    Size const size{static_cast<int32_t>(image.width), static_cast<int32_t>(image.height)};
    return SwapsSides(ReadOrientation(file)) ? Size{size.height, size.width} : size;
}

Colors ColorsOfPng(std::string_view file)
{
    constexpr size_t kColorType = 25;
    Colors colors;
    if (file.size() > kColorType && !(file[kColorType] & PNG_COLOR_MASK_COLOR))
        colors.kind = Colors::Kind::Gray;

    // A name that ends with 0, the kind of compression, and the profile.
    std::string_view const chunk = FindChunk(file, "iCCP");
    size_t const packed = chunk.find('\0') + 2;
    if (packed >= chunk.size())
        return colors;
    auto const profile = std::make_unique_for_overwrite<char[]>(Colors::kLargestProfile);
    uLongf size = Colors::kLargestProfile;
    if (uncompress(reinterpret_cast<Bytef*>(profile.get()), &size,
            reinterpret_cast<const Bytef*>(chunk.data() + packed), chunk.size() - packed) == Z_OK)
        colors.profile.assign(profile.get(), size);
    return colors;
}

bool ReadPng(std::string_view file, const MakePicture& make, bool* damaged, bool by_profile)
{
    if (damaged)
        *damaged = false;
    std::string without_gamma;
    std::string_view const gamma = by_profile ? FindChunk(file, "gAMA") : std::string_view();
    if (!gamma.empty()) {
        without_gamma = file;
        without_gamma.erase(gamma.data() - file.data() - 8, gamma.size() + 12);
        file = without_gamma;
    }
    Image image;
    if (!Begin(image, file))
        return false;
    Size const size{static_cast<int32_t>(image.width), static_cast<int32_t>(image.height)};
    Orientation const orientation = ReadOrientation(file);
    PixelTarget const picture = make(SwapsSides(orientation) ? Size{size.height, size.width} : size);
    if (!picture.pixels || orientation == Orientation::Normal)
        return picture.pixels && ReadRows(file, picture, damaged);

    std::vector<uint8_t> stored(size_t(size.width) * size.height * 4);
    PixelTarget const rows{stored.data(), ptrdiff_t(size.width) * 4, size.width, size.height};
    if (!ReadRows(file, rows, damaged))
        return false;
    Reorient(rows, orientation, picture);
    return true;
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
