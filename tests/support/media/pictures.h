/*
 * Makes frames from one colour or from a function of the position, reads single pixels back and
 * measures how far two colours lie apart. MakePicture and ColorAt use the same byte order, so a
 * colour put in by one comes out of the other unchanged. WithOrientation works on the bytes of a
 * finished JPEG instead and decodes nothing.
 */
#pragma once
// Small pictures whose colours are known.

#include "platform/media/frames.h"
#include "platform/media/images.h"

#include <cstdlib>
#include <functional>
#include <string>

using Frame = ComPtr<IKIVUncompressedVideoFrame>;

// 0xAARRGGBB, as the bytes of a pixel lie in memory.
constexpr uint32_t kRed = 0xFFFF0000;
constexpr uint32_t kGreen = 0xFF00FF00;
constexpr uint32_t kBlue = 0xFF0000FF;
constexpr uint32_t kWhite = 0xFFFFFFFF;
constexpr uint32_t kBlack = 0xFF000000;
constexpr uint32_t kGray = 0xFF808080;

inline uint32_t ColorAt(const Frame& frame, int32_t x, int32_t y)
{
    const uint8_t* const pixel = media::Row(*frame, y) + x * 4;
    // Alpha becomes unsigned before its shift, because a value above 127 moved up by 24 bits does
    // not fit a signed int.
    return pixel[0] | pixel[1] << 8 | pixel[2] << 16 | uint32_t(pixel[3]) << 24;
}

inline Frame MakePicture(int32_t width, int32_t height, const std::function<uint32_t(int32_t, int32_t)>& color)
{
    Frame const frame = media::MakeFrame(width, height, width, height);
    graphics::PixelTarget const target = media::Target(*frame);
    for (int32_t y = 0; y < height; y++) {
        for (int32_t x = 0; x < width; x++) {
            // The function is asked anew for each channel, so it must give the same colour
            // whenever it gets the same place.
            for (int channel = 0; channel < 4; channel++)
                target.Row(y)[x * 4 + channel] = static_cast<uint8_t>(color(x, y) >> channel * 8);
        }
    }
    return frame;
}

inline Frame MakePicture(int32_t width, int32_t height, uint32_t color)
{
    return MakePicture(width, height, [=](int32_t, int32_t) { return color; });
}

// The largest difference of any colour channel.
inline int Difference(uint32_t a, uint32_t b)
{
    int largest = 0;
    // Alpha counts as well. kRed against kGray gives 128, from blue and green, while red differs
    // by 127.
    for (int shift = 0; shift < 32; shift += 8)
        largest = std::max(largest, std::abs(int(a >> shift & 255) - int(b >> shift & 255)));
    return largest;
}

// A JPEG file with a note on how its camera was held.
inline std::string WithOrientation(const std::string& jpeg, char orientation)
{
    using namespace std::string_literals;
    std::string const exif =
        "Exif\0\0MM\0\x2A\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0"s + orientation + "\0\0\0\0\0\0"s;
    // The length includes its own two bytes, so the 32 bytes of the note give 34. Its high byte is
    // fixed at 0, which limits the note to 253 bytes.
    std::string const marker = "\xFF\xE1\0"s + static_cast<char>(exif.size() + 2) + exif;
    return jpeg.substr(0, 2) + marker + jpeg.substr(2);
}
