#include "exif.h"

#include <cstdint>

namespace graphics {
namespace {

constexpr int kOrientationTag = 0x112;
constexpr int kShort = 3;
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

}

Orientation ExifOrientation(std::string_view block)
{
    if (block.starts_with(std::string_view("Exif\0\0", 6)))
        block.remove_prefix(6);
    Numbers const numbers{block, block.starts_with("MM")};
    if (numbers.At(2, 2) != 42)
        return Orientation::Normal;
    size_t entry = size_t(numbers.At(4, 4)) + 2;
    for (uint32_t left = numbers.At(entry - 2, 2); left > 0 && entry < block.size(); left--, entry += kEntrySize) {
        if (numbers.At(entry, 2) != kOrientationTag || numbers.At(entry + 2, 2) != kShort)
            continue;
        uint32_t const orientation = numbers.At(entry + 8, 2);
        return orientation >= 1 && orientation <= 8 ? static_cast<Orientation>(orientation) : Orientation::Normal;
    }
    return Orientation::Normal;
}

}
