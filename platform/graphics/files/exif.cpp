#include "exif.h"

#include <cstdint>
#include <optional>

namespace graphics {
namespace {

enum Type { kText = 2, kShort = 3, kLong = 4 };

// Directories of numbers in either byte order; what lies beyond the end reads as 0.
class Exif {
public:
    explicit Exif(std::string_view block) : bytes_(block)
    {
        if (block.starts_with(std::string_view("Exif\0\0", 6)))
            bytes_.remove_prefix(6);
        big_endian_ = bytes_.starts_with("MM");
    }

    // Of the picture itself; 0 for no Exif block.
    size_t MainDirectory() const { return Number(2, 2) == 42 ? Number(4, 4) : 0; }
    // The one to which an entry leads; 0 for none.
    size_t Subdirectory(size_t directory, uint32_t tag) const
    {
        auto const place = Find(directory, tag, kLong);
        return place ? Number(*place, 4) : 0;
    }
    // Where the entry's value lies, if it is short enough to lie there.
    std::optional<size_t> Find(size_t directory, uint32_t tag, Type type) const
    {
        constexpr size_t kEntrySize = 12;
        if (directory == 0)
            return std::nullopt;
        size_t entry = directory + 2;
        for (uint32_t left = Number(directory, 2); left > 0 && entry < bytes_.size(); left--, entry += kEntrySize) {
            if (Number(entry, 2) == tag && Number(entry + 2, 2) == type)
                return entry + 8;
        }
        return std::nullopt;
    }

    uint32_t Number(size_t place, int size) const
    {
        uint32_t value = 0;
        for (int i = 0; i < size && place + size <= bytes_.size(); i++)
            value |= uint32_t(uint8_t(bytes_[place + i])) << 8 * (big_endian_ ? size - 1 - i : i);
        return value;
    }
    bool HasText(size_t place, std::string_view text) const
    {
        return place < bytes_.size() && bytes_.substr(place).starts_with(text);
    }

private:
    std::string_view bytes_;
    bool big_endian_;
};

}

Orientation ExifOrientation(std::string_view block)
{
    constexpr uint32_t kOrientation = 0x112;
    Exif const exif(block);
    auto const place = exif.Find(exif.MainDirectory(), kOrientation, kShort);
    uint32_t const orientation = place ? exif.Number(*place, 2) : 0;
    return orientation >= 1 && orientation <= 8 ? static_cast<Orientation>(orientation) : Orientation::Normal;
}

bool ExifTellsAdobeRgb(std::string_view block)
{
    constexpr uint32_t kPhoto = 0x8769, kColorSpace = 0xA001, kInteroperability = 0xA005, kIndex = 1;
    constexpr uint32_t kScreen = 1;
    Exif const exif(block);
    size_t const photo = exif.Subdirectory(exif.MainDirectory(), kPhoto);
    // Programs that convert a photo for the screen may leave the index as it was.
    auto const space = exif.Find(photo, kColorSpace, kShort);
    auto const index = exif.Find(exif.Subdirectory(photo, kInteroperability), kIndex, kText);
    return index && exif.HasText(*index, "R03") && !(space && exif.Number(*space, 2) == kScreen);
}

}
