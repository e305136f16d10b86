/*
 * Reads uncompressed and masked BMP files into pixels of four bytes, and writes pixels as BMP with
 * 24 bits each. Reading and measuring a file both go through one header object, which checks the
 * sizes and leaves its rows empty when it refuses the file. So the rows must be looked at before
 * anything else in it is used. The caller provides the memory for the picture once its size is
 * known.
 */
#include "files.h"

#include <array>
#include <bit>

namespace graphics {
namespace {

// Little numbers in a file; beyond its end they are 0.
uint32_t NumberAt(std::string_view file, size_t place, int bytes = 4)
{
    uint32_t number = 0;
    for (int i = 0; i < bytes && place + i < file.size(); i++)
        number |= uint32_t(static_cast<uint8_t>(file[place + i])) << 8 * i;
    return number;
}

// The header, with the picture's pixels where the file has them whole.
struct BmpHeader {
    explicit BmpHeader(std::string_view file)
    {
        constexpr uint32_t kFileHeader = 14;
        uint32_t const size = NumberAt(file, 14);
        auto const stored_height = static_cast<int32_t>(NumberAt(file, 22));
        uint32_t const compression = NumberAt(file, 30);
        width = static_cast<int32_t>(NumberAt(file, 18));
        // Widened first, since the lowest 32-bit number has no positive counterpart; the check
        // against INT32_MAX then refuses it.
        height = std::abs(int64_t(stored_height));
        top_down = stored_height < 0;
        bits = NumberAt(file, 28, 2);
        bool const masked = compression == 3 && (bits == 16 || bits == 32);
        bool const known = bits == 1 || bits == 4 || bits == 8 || bits == 16 || bits == 24 || bits == 32;
        if (size < 40 || width <= 0 || height <= 0 || height > INT32_MAX || !known || (compression != 0 && !masked))
            return;

        if (masked) {
            // The file has red, green and blue from place 54 on, while pixels begin with blue.
            // Alpha at 66 belongs to the header only if that has 56 bytes or more.
            masks = {NumberAt(file, 62), NumberAt(file, 58), NumberAt(file, 54), size >= 56 ? NumberAt(file, 66) : 0};
        } else if (bits == 16)
            masks = {0x001F, 0x03E0, 0x7C00, 0};
        palette = file.substr(std::min<size_t>(kFileHeader + size, file.size()));
        // Rows are filled up to whole groups of 4 bytes: 3 pixels of 24 bits are 72 bits and take
        // 12 bytes.
        row_size = (int64_t(width) * bits + 31) / 32 * 4;
        size_t const begin = NumberAt(file, 10);
        // Divides rather than multiplies, so that a huge height cannot overflow; past this check
        // the product fits into the file.
        if (begin < file.size() && row_size <= int64_t(file.size() - begin) / height)
            rows = file.substr(begin, row_size * height);
    }

    uint32_t PixelAt(std::string_view row, int64_t x) const
    {
        int64_t const bit = x * bits;
        if (bits > 8)
            return NumberAt(row, bit / 8, bits / 8);
        // The leftmost pixel lies in the highest bits. With 4 bits each, pixel 0 is shifted by 4
        // and pixel 1 by 0.
        uint32_t const index = NumberAt(row, bit / 8, 1) >> (8 - bits - bit % 8) & ((1 << bits) - 1);
        return NumberAt(palette, index * 4);
    }

    int32_t width;
    int64_t height;
    bool top_down;
    uint32_t bits;
    // These fit palette entries and pixels of 24 or 32 bits; without a mask for alpha, the fourth
    // byte is ignored and the picture is opaque.
    std::array<uint32_t, 4> masks{0xFF, 0xFF00, 0xFF0000, 0}; // blue, green, red, alpha
    std::string_view palette;
    int64_t row_size = 0;
    std::string_view rows; // empty when the file is no good
};

// The bits under a mask, stretched to 0..255.
uint8_t Channel(uint32_t pixel, uint32_t mask)
{
    // A missing channel counts as full. This also keeps the division below from dividing by 0.
    if (mask == 0)
        return 255;
    int const shift = std::countr_zero(mask);
    // A green of 16 under 0x03E0 is shifted by 5 and gives 16 * 255 / 31 = 131. 64 bits are needed
    // for masks as wide as the pixel.
    return static_cast<uint8_t>(uint64_t((pixel & mask) >> shift) * 255 / (mask >> shift));
}

}

bool IsBmp(std::string_view file)
{
    return file.starts_with("BM");
}

bool ReadBmp(std::string_view file, const MakePicture& make)
{
    BmpHeader const header(file);
    if (header.rows.empty())
        return false;
    PixelTarget const picture = make({header.width, static_cast<int32_t>(header.height)});
    if (!picture.pixels)
        return false;
    for (int32_t y = 0; y < picture.height; y++) {
        // Unless the height was negative, the bottom row comes first: of 3 rows, the top one is
        // stored as number 2.
        int64_t const stored = header.top_down ? y : picture.height - 1 - y;
        std::string_view const row = header.rows.substr(stored * header.row_size, header.row_size);
        uint8_t* pixel = picture.Row(y);
        for (int32_t x = 0; x < picture.width; x++, pixel += 4) {
            uint32_t const value = header.PixelAt(row, x);
            for (int channel = 0; channel < 4; channel++)
                pixel[channel] = Channel(value, header.masks[channel]);
        }
    }
    return true;
}

size_t LengthOfBmp(std::string_view file)
{
    std::string_view const rows = BmpHeader(file).rows;
    // Counts from the file's start to the end of the last row, so whatever follows is left out: 2
    // rows of 12 bytes from place 54 on give 78. A refused file gives 0.
    return rows.data() + rows.size() - (rows.empty() ? rows.data() : file.data());
}

std::string WriteBmp(const PixelView& pixels)
{
    // Must round as the reader does: 2 pixels take 6 bytes and 2 of filling.
    int32_t const row_size = (pixels.width * 3 + 3) / 4 * 4;
    int32_t const header_size = 54;
    uint32_t const size = header_size + uint32_t(row_size) * pixels.height;

    std::string file;
    file.reserve(size);
    auto const put = [&](uint32_t value, int bytes) {
        for (; bytes > 0; bytes--, value >>= 8)
            file += static_cast<char>(value);
    };
    file += "BM";
    put(size, 4);
    put(0, 4);
    put(header_size, 4);
    put(40, 4);
    put(pixels.width, 4);
    put(pixels.height, 4);
    put(1, 2); // planes
    put(24, 2); // bits of a pixel
    // Fills the rest of the header with zeros, among them the compression at place 30, which marks
    // the rows as plain.
    file.resize(header_size);

    // The height was written as a positive number, so the bottom row has to come first.
    for (int32_t y = pixels.height - 1; y >= 0; y--) {
        const uint8_t* pixel = pixels.Row(y);
        for (int32_t x = 0; x < pixels.width; x++, pixel += 4)
            file.append(reinterpret_cast<const char*>(pixel), 3);
        file.append(row_size - pixels.width * 3, '\0');
    }
    return file;
}

}
