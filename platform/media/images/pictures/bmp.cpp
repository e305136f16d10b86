/*
 * Writes a frame as an uncompressed BMP of 24 bits a pixel, dropping the fourth byte of each
 * pixel.
 */
#include "codecs.h"

#include "platform/media/frames.h"

namespace images {

std::string WriteBmp(const IKIVUncompressedVideoFrame& picture)
{
    graphics::PixelView const pixels = media::View(picture);
    // Rows are filled up to a multiple of four bytes: 3 pixels take 9 bytes and become 12.
    int32_t const row_size = (pixels.width * 3 + 3) / 4 * 4;
    int32_t const header_size = 54;
    uint32_t const size = header_size + uint32_t(row_size) * pixels.height;

    std::string file;
    file.reserve(size);
    auto const put = [&](uint32_t value, int bytes) {
        // Lowest byte first, as BMP wants its numbers.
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
    // The 24 header bytes not put above become zero.
    file.resize(header_size);

    // A positive height in the header means that the bottom row comes first.
    for (int32_t y = pixels.height - 1; y >= 0; y--) {
        const uint8_t* pixel = pixels.Row(y);
        for (int32_t x = 0; x < pixels.width; x++, pixel += 4)
            file.append(reinterpret_cast<const char*>(pixel), 3);
        file.append(row_size - pixels.width * 3, '\0');
    }
    return file;
}

}
