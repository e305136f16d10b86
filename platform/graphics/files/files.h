#pragma once
// Picture files in memory, turned into pixels with straight alpha and back. A damaged or cut photo is shown as far as
// it can be read; what gives nothing or claims an absurd size is refused.

#include "platform/graphics/pixels.h"

#include <cstdio>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace graphics {

struct Size {
    int32_t width = 0;
    int32_t height = 0;
};

// Gives a reader the picture to write to; one without pixels refuses the size.
using MakePicture = std::function<PixelTarget(Size)>;

// What a file says about its colours.
struct Colors {
    enum class Kind { Rgb, Gray, Inks };
    enum class Space { Screen, AdobeRgb, DisplayP3, CinemaP3 };
    static constexpr size_t kLargestProfile = 1 << 24;

    Kind kind = Kind::Rgb;
    std::string profile; // an ICC profile; empty when the file has none, or one that is absurdly large
    Space space = Space::Screen; // counts where there is no profile

    bool operator==(const Colors&) const = default;
};

// A picture of inks holds how much light its cyan, magenta, yellow and black let through. This gives it the colours
// that ideal inks would have.
void MixInks(const PixelTarget& picture);

bool IsJpeg(std::string_view file);
// Photos come upright.
bool ReadJpeg(std::string_view file, const MakePicture& make);
// The same from a file that is `size` bytes long and open at its beginning; it is never held in memory as a whole. The
// picture is at least as large as wanted; 0 means as large as it is. Inks stay inks. `damaged` tells whether a part of
// it is missing or wrong, also where there is no picture; false without damage when the system could not read the file.
bool ReadJpeg(std::FILE* file, size_t size, const MakePicture& make, Size wanted, bool& damaged, Colors& colors);
std::optional<std::string> WriteJpeg(const PixelView& picture);

bool IsPng(std::string_view file);
Colors ColorsOfPng(std::string_view file);
// A file may also tell the curve of its light; colours that are going to be converted by their profile are left alone.
bool ReadPng(std::string_view file, const MakePicture& make, bool* damaged = nullptr, bool by_profile = false);
std::optional<std::string> WritePng(const PixelView& picture);

bool IsBmp(std::string_view file);
// All but compressed ones.
bool ReadBmp(std::string_view file, const MakePicture& make);
std::string WriteBmp(const PixelView& picture);
// Where a file ends that others follow; 0 for one that can't be read.
size_t LengthOfBmp(std::string_view file);

// As the picture is seen upright.
std::optional<Size> SizeOfJpeg(std::string_view file);
std::optional<Size> SizeOfPng(std::string_view file);

}
