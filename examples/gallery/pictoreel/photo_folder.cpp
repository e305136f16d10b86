/*
 * Makes a temporary folder with a thousand JPEG names in it when it is first asked for, and hands
 * out the same folder from then on. Only the first 24 pictures are drawn and encoded; the other
 * names are hard links to them, which costs little time and space.
 */
#include "photo_folder.h"

#include "common/windows/kivgraphics.h"
#include "platform/ui/draw/smooth.h"

#include <array>
#include <random>

namespace gallery {
namespace {

using namespace ui;

constexpr int kPhotos = 1000;
constexpr int kLandscapes = 24;

// The number is the seed, so a number gives the same picture again with the same standard library.
TBitmap DrawLandscape(int number, TSize size)
{
    constexpr std::array<std::array<uint32_t, 4>, 4> kTimes{
        {{0x7db9e8, 0xf4f9fd, 0x5b7f95, 0x2f5d50}, {0xf4a259, 0xfde8c9, 0x8c5e58, 0x3c3744},
            {0x1f2a44, 0x6a4c93, 0x2b2d42, 0x11131f}, {0x9ad1d4, 0xfefae0, 0x6a994e, 0x386641}}};
    auto const [sky, horizon, far, near] = kTimes[number % kTimes.size()];
    std::mt19937 random(number);
    auto const between = [&](int least, int most) { return std::uniform_int_distribution(least, most)(random); };

    TBitmap photo(size.width, size.height);
    TCanvas canvas(photo);
    canvas.GradientDown(photo.Area(), Hex(sky), Hex(horizon));
    // Scaled so that the picture is 100 units high, whatever its size. A picture of 1200 by 800 is
    // then 150 units wide.
    TSmoothCanvas drawing(canvas, size.height / 100.0);
    double const right = 100.0 * size.width / size.height;
    // The picture has to be at least 0.3 times as wide as it is high, or the range for the sun
    // would end before it begins.
    double const sun = between(10, static_cast<int>(right) - 20), high = between(8, 30);
    drawing.Ellipse({sun, high, sun + 9, high + 9}).Fill(clWhite, 220).NewPath();
    // From back to front: each range lies 14 units lower and covers part of the one before. The
    // first is half transparent, and the last has the near colour.
    for (int range = 0; range < 3; range++) {
        drawing.MoveTo({0, 100});
        for (double x = 0; x < right + 15; x += between(8, 20))
            drawing.LineTo({x, between(35, 60) + 14.0 * range});
        drawing.LineTo({right + 20, 100}).Close().Fill(Hex(range < 2 ? far : near), range ? 255 : 150).NewPath();
    }
    return photo;
}

void DrawPhotos(const base::Path& folder)
{
    for (int i = 0; i < kPhotos; i++) {
        // Pads to four digits: 7 becomes 10007, and without its first digit 0007.
        std::string const number = std::to_string(10'000 + i).substr(1);
        base::Path const photo = folder / ("IMG_" + number + ".jpg");
        if (i >= kLandscapes) {
            // The drawn photos come first in the loop, so the target exists. Photo 25 links to 25
            // * 7 % 24 = 7. As 7 and 24 share no factor, any 24 links in a row reach all 24
            // pictures.
            std::filesystem::create_hard_link(
                folder / ("IMG_" + std::to_string(10'000 + i * 7 % kLandscapes).substr(1) + ".jpg"), photo);
            continue;
        }
        auto const file = KIVUTILS::BitmapToJpeg(DrawLandscape(i, i % 5 == 3 ? TSize{800, 1200} : TSize{1200, 800}));
        base::ReplaceFile(photo, {reinterpret_cast<const char*>(file.data()), file.size()});
    }
}

}

const base::Path& PhotoFolder()
{
    static base::TempFolder const folder;
    // Runs the drawing once, after the folder above has been made; the comma only turns it into a
    // value for the static.
    static bool const drawn = (DrawPhotos(folder.Location()), true);
    static_cast<void>(drawn);
    return folder.Location();
}

}
