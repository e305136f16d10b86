#include "exif.h"

#include <algorithm>
#include <cstdint>
#include <string>

namespace graphics {
namespace {

constexpr int kWidthTag = 0x100;
constexpr int kHeightTag = 0x101;
constexpr int kOrientationTag = 0x112;
constexpr int kShort = 3;
constexpr int kLong = 4;
constexpr size_t kHeaderSize = 8;
constexpr size_t kEntrySize = 12;

// Numbers of either byte order; what lies beyond the end reads as 0.
struct Numbers {
    std::string_view bytes;
    bool big_endian;

    uint32_t At(size_t place, int size) const
    {
        uint32_t value = 0;
        for (int i = 0; i < size && place + size <= bytes.size(); i++)
            value |= uint32_t(uint8_t(bytes[place + i])) << 8 * (big_endian ? size - 1 - i : i);
        return value;
    }
};

// A number in the first directory; 0 when it is not there.
uint32_t FindNumber(std::string_view block, int tag)
{
    Numbers const numbers{block, block.starts_with("MM")};
    if (numbers.At(2, 2) != 42)
        return 0;
    size_t entry = size_t(numbers.At(4, 4)) + 2;
    for (uint32_t left = numbers.At(entry - 2, 2); left > 0 && entry < block.size(); left--, entry += kEntrySize) {
        uint32_t const kind = numbers.At(entry + 2, 2);
        if (numbers.At(entry, 2) == uint32_t(tag) && (kind == kShort || kind == kLong))
            return numbers.At(entry + 8, kind == kShort ? 2 : 4);
    }
    return 0;
}

}

Orientation ExifOrientation(std::string_view block)
{
    if (block.starts_with(std::string_view("Exif\0\0", 6)))
        block.remove_prefix(6);
    uint32_t const orientation = FindNumber(block, kOrientationTag);
    return orientation >= 1 && orientation <= 8 ? static_cast<Orientation>(orientation) : Orientation::Normal;
}

std::optional<Size> SizeOfTiff(std::istream& file)
{
    constexpr size_t kLongestDirectory = 2 + 500 * kEntrySize;
    std::string block(kHeaderSize + kLongestDirectory, '\0');
    file.read(block.data(), kHeaderSize);
    bool const big_endian = block.starts_with("MM");
    uint32_t const directory = Numbers{block, big_endian}.At(4, 4);
    file.seekg(directory);
    file.read(block.data() + kHeaderSize, kLongestDirectory);
    // It lies right behind the header now.
    std::fill_n(&block[4], 4, '\0');
    block[big_endian ? 7 : 4] = kHeaderSize;
    uint32_t const width = FindNumber(block, kWidthTag), height = FindNumber(block, kHeightTag);
    if (width == 0 || height == 0 || width > INT32_MAX || height > INT32_MAX)
        return std::nullopt;
    Size const size{static_cast<int32_t>(width), static_cast<int32_t>(height)};
    return SwapsSides(ExifOrientation(block)) ? Size{size.height, size.width} : size;
}

}
