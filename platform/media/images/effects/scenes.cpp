/*
 * Makes four picture effects, each a function built from its Settings and then called for a frame:
 * falling snow, streaks of wind, an old television and a cinema look. Each reads one share from
 * the settings and scales its amounts by it. Nothing is kept from one call to the next: what moves
 * is worked out anew from the time in Strength, so frames can be made in any order. Snow paints
 * flakes on a copy, while the others go through the picture with ForEachPixel.
 */
#include "chance.h"
#include "change_picture.h"
#include "effects.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <vector>

namespace images {
namespace {

struct Flake {
    double x; // from the left, as a share of the height
    // Shares of the height as well, so 0 is the top edge and 1 the bottom one.
    double y;
    double radius;
    double opacity;
};

// A flake has no stored state; its number and the time give all of it. The whole part of way tells
// which fall this is, the rest how far down it has come. At 0.09 a second a far flake takes about
// 11 seconds to fall, at 0.3 a near one about 3.
Flake FlakeAt(int32_t number, double seconds, double width)
{
    // Near flakes are few, large, fast and out of focus.
    double const near = std::pow(Chance(number, 0, 1), 4);
    double const radius = std::lerp(0.0025, 0.014, near);
    double const way = Chance(number, 0, 2) + seconds * std::lerp(0.09, 0.3, near);
    // Each time it comes from the top it falls somewhere else.
    double const falls = std::floor(way);
    double const sway = std::sin(seconds * std::lerp(0.7, 1.6, Chance(number, 0, 3)) + number);
    // The range reaches 0.05 beyond both sides, more than the largest sway and radius together, so
    // flakes also drift in over the edges.
    double const x = Chance(number, static_cast<int32_t>(falls), 4) * (width + 0.1) - 0.05;
    // The way runs from just above the picture to just below it, so the jump to the next fall is
    // out of sight.
    return {x + std::lerp(0.006, 0.02, near) * sway, std::lerp(-radius, 1 + radius, way - falls), radius,
        std::lerp(0.85, 0.55, near)};
}

void DrawFlake(const Flake& flake, const Places& places, const PixelTarget& picture)
{
    // A flake smaller than a pixel could slip between pixel centres and flicker as it moves. A
    // centre is at most 0.71 of a square pixel away, so 0.9 always reaches one.
    double const radius = std::max(flake.radius, 0.9 * places.high);
    auto const at = [](double place, double pixel, int32_t end) {
        // Clamped before the cast, so the loops stay inside the picture and a flake far outside
        // gives an empty range.
        return static_cast<int32_t>(std::clamp(place / pixel, 0.0, double(end)));
    };
    int32_t const left = at(flake.x - radius, places.wide, picture.width);
    int32_t const right = at(flake.x + radius + places.wide, places.wide, picture.width);
    int32_t const bottom = at(flake.y + radius + places.high, places.high, picture.height);
    for (int32_t y = at(flake.y - radius, places.high, picture.height); y < bottom; y++) {
        for (int32_t x = left; x < right; x++) {
            double const distance = std::hypot(places.X(x) - flake.x, places.Y(y) - flake.y);
            // The argument reaches 1 at 2/7 of the radius, which leaves a full core and a soft
            // rim.
            double const white = flake.opacity * Smooth(1.4 * (1 - distance / radius));
            uint8_t* const pixel = picture.Row(y) + x * 4;
            for (int i = 0; i < 3; i++)
                pixel[i] = static_cast<uint8_t>(std::lround(std::lerp(double(pixel[i]), 250.0, white)));
        }
    }
}

}

Effect Snow(const Settings& settings)
{
    return [share = settings.Share(0, 0.5)](const Frame& picture, const Strength& strength) -> Frame {
        Frame const snowy = media::Copy(picture);
        if (!snowy)
            return nullptr;
        Places const places(picture);
        PixelTarget const target = media::Target(*snowy);
        // The number follows the shape, so wide pictures are snowed on as densely as narrow ones:
        // share 0.5 at 16:9 gives 888 flakes.
        auto const flakes = static_cast<int32_t>(1000 * share * places.shape);
        for (int32_t i = 0; i < flakes; i++) {
            Flake flake = FlakeAt(i, strength.ms / 1000, places.shape);
            // The flakes themselves fade in and out, as this effect does not go through Mixed.
            flake.opacity *= strength.Now();
            DrawFlake(flake, places, target);
        }
        return snowy;
    };
}

// What is bright is blown to the right, in thin streaks.
Effect Wind(const Settings& settings)
{
    return Mixed([share = settings.Share(0, 0.5)](const Frame& picture) {
        Places const places(picture);
        // Carried from pixel to pixel, so the pixels have to come from left to right, row after
        // row.
        float trail[3]{};
        int light = 0;
        return ForEachPixel(picture, [&](int32_t x, int32_t y, const uint8_t* old, uint8_t* changed) {
            // With light at 0 the first pixel of a row counts as bright enough and replaces the
            // trail, so nothing runs over from the row above.
            if (x == 0)
                light = 0;
            // The noise changes far faster down than across, which makes the streaks thin and
            // long.
            double const gust = Hills(places.X(x) * 6, places.Y(y) * 260, 1);
            double const length = 0.13 * share * gust * gust + 1e-4;
            // The part of the trail that lasts one pixel further. A length of 0.065 at a pixel
            // width of 1/1080 keeps 0.986, so a darker pixel adds only 1.4 percent of its own.
            auto const kept = static_cast<float>(length / (length + places.wide));
            float const own = LightOf(old) >= light ? 1 : 1 - kept;
            for (int i = 0; i < 3; i++) {
                trail[i] = std::lerp(trail[i], static_cast<float>(old[i]), own);
                changed[i] = static_cast<uint8_t>(trail[i]);
            }
            // The next pixel is measured against the trail, not against its old neighbour; once
            // the trail has faded below it, the pixel shows again in full.
            light = LightOf(changed);
        });
    });
}

// An old set: lines, grain, colours that miss each other a little, and a bright band that wanders up.
Effect TVSimulation(const Settings& settings)
{
    return [share = settings.Share(0, 0.5)](const Frame& picture, const Strength& strength) -> Frame {
        double const seconds = strength.ms / 1000;
        // The grain changes 25 times a second; no usual frame rate has a frame just at a change.
        auto const moment = static_cast<uint32_t>(static_cast<int64_t>(std::floor(seconds * 25 + 0.3001)));
        double const flicker = 1 + 0.05 * share * (Chance(0, 0, moment) - 0.5);
        // Goes from 1.2 to -0.2 in 7 seconds and is at 0.5 after 3.5. Both ends lie outside the
        // picture, so the jump back is hardly seen.
        double const band = 1.2 - 1.4 * (seconds / 7 - std::floor(seconds / 7));
        Places const places(picture);
        std::vector<float> bright(picture->Height());
        for (int32_t y = 0; y < picture->Height(); y++) {
            double const down = places.Y(y);
            // 144 dark lines over the height, whatever its pixels. At share 0.5 the factor swings
            // between 0.7 and 1.
            double const line = 1 - 0.3 * share * (1 + std::cos(down * 144 * 2 * std::numbers::pi));
            double const in_band = std::exp(-std::pow((down - band) / 0.08, 2));
            bright[y] = static_cast<float>(line * flicker * (1.12 + 0.2 * share * in_band));
        }
        auto const apart = static_cast<int32_t>(std::lround(0.006 * share / places.wide));
        auto const grain = static_cast<float>(60 * share);
        // The result of Mixed is called at once, while the locals taken by reference still live.
        return Mixed([&](const Frame& picture) {
            return ForEachPixel(picture, [&](int32_t x, int32_t y, const uint8_t* old, uint8_t* changed) {
                float const more = grain * (static_cast<float>(Chance(x, y, moment)) - 0.5F);
                // The shift shrinks near the sides, so neither colour is read from beyond its row.
                const uint8_t* const blue = old - 4 * std::min(x, apart);
                const uint8_t* const red = old + 4 * std::min(picture->Width() - 1 - x, apart);
                changed[0] = ToColor((static_cast<float>(blue[0]) + more) * bright[y]);
                changed[1] = ToColor((static_cast<float>(old[1]) + more) * bright[y]);
                changed[2] = ToColor((static_cast<float>(red[2]) + more) * bright[y]);
            });
        })(picture, strength);
    };
}

// The wide picture and the colours of the big screen: cool shadows, warm lights, dim corners.
Effect Cinema(const Settings& settings)
{
    return Mixed([share = settings.Share(0, 0.5)](const Frame& picture) {
        int32_t const width = picture->Width(), height = picture->Height();
        double const bar = 0.2 * share * height;
        std::array<float, 256> steep;
        // A table for the 256 values of a byte, so the curve is not worked out for each pixel.
        for (int i = 0; i < 256; i++)
            steep[i] = static_cast<float>(std::lerp(i, 255 * Smooth(i / 255.0), 0.6));
        return ForEachPixel(picture, [&](int32_t x, int32_t y, const uint8_t* old, uint8_t* changed) {
            // A bar that ends within a row darkens it in part: at height 725 and share 0.5 the bar
            // is 72.5 rows, and row 72 gets 0.5.
            double const inside = std::clamp(std::min(y + 1 - bar, height - bar - y), 0.0, 1.0);
            double const across = 2 * (x + 0.5) / width - 1, down = 2 * (y + 0.5) / height - 1;
            auto const light = static_cast<float>((1 - 0.12 * (across * across + down * down)) * inside);
            auto const warm = static_cast<float>(LightOf(old)) / 255;
            // Blue gains 14 in black and loses 20 in white; red does the reverse, from -12 to +14.
            changed[0] = ToColor((steep[old[0]] + 14 - 34 * warm) * light);
            changed[1] = ToColor((steep[old[1]] + 2 + 2 * warm) * light);
            changed[2] = ToColor((steep[old[2]] - 12 + 26 * warm) * light);
        });
    });
}

}
