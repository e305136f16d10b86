/*
 * Redraws a picture as if it were made of another material: paint, pencil, printed dots or glass.
 * Each effect reads its share from the settings once and hands Mixed a function that does the work
 * for one picture. Sizes follow from the picture's height, so that a small and a large copy look
 * alike, with lower bounds for some of them. The watercolour averages squares and the mosaic
 * gathers the colours of its pieces in a pass over the whole picture, which must be complete
 * before the first pixel is coloured.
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

// Each colour becomes the mean of the square around it; in place of alpha stands how much the brightness varies there.
Frame MeanOfSquares(const Frame& picture, int32_t reach)
{
    Frame const means = media::MakeLike(*picture);
    if (!means)
        return nullptr;
    // Blue, green, red, brightness and its square.
    using Sums = std::array<uint32_t, 5>;
    PixelView const from = media::View(*picture);
    PixelTarget const to = media::Target(*means);
    // One running sum per column over the 2 * reach + 1 rows around the current one. The squares
    // of the brightness grow largest: with a reach of 100 they come to at most 201 * 201 * 65025 =
    // 2627075025, which still fits into 32 bits. A much larger reach would need wider sums.
    std::vector<Sums> columns(from.width);
    // To take a row away, `times` is -1U: unsigned arithmetic wraps around, so the sum is exact
    // again afterwards.
    auto const add_row = [&](int32_t y, uint32_t times) {
        const uint8_t* pixel = from.Row(std::clamp(y, 0, from.height - 1));
        for (int32_t x = 0; x < from.width; x++, pixel += 4) {
            auto const light = static_cast<uint32_t>(LightOf(pixel));
            Sums const more{pixel[0], pixel[1], pixel[2], light, light * light};
            for (size_t i = 0; i < more.size(); i++)
                columns[x][i] += more[i] * times;
        }
    };
    // Leaves out the last row of the first square, because the loop below begins by adding it.
    // With a reach of 2 these are rows -2 to 1; then row 2 comes in, and row -2 goes after use.
    // Rows above the picture repeat row 0.
    for (int32_t y = -reach; y < reach; y++)
        add_row(y, 1);
    // The divisor is the same at the edges, since repeated pixels fill up the square there.
    float const share = 1.0F / static_cast<float>((2 * reach + 1) * (2 * reach + 1));
    for (int32_t y = 0; y < from.height; y++) {
        add_row(y + reach, 1);
        Sums sums{};
        auto const add_column = [&](int32_t x, uint32_t times) {
            Sums const& column = columns[std::clamp(x, 0, from.width - 1)];
            for (size_t i = 0; i < sums.size(); i++)
                sums[i] += column[i] * times;
        };
        for (int32_t x = -reach; x < reach; x++)
            add_column(x, 1);
        uint8_t* pixel = to.Row(y);
        for (int32_t x = 0; x < from.width; x++, pixel += 4) {
            // The square slides along the row as it slides down the picture: one column comes in
            // before use and one goes after it, so the cost doesn't depend on the reach.
            add_column(x + reach, 1);
            for (int i = 0; i < 3; i++)
                pixel[i] = static_cast<uint8_t>(static_cast<float>(sums[i]) * share);
            float const light = static_cast<float>(sums[3]) * share;
            // The mean of the squares less the square of the mean. For half black and half white
            // that is 32512.5 - 16256.25, whose root is 127.5, the largest there can be, so it
            // fits a byte. Rounding may bring an even square slightly below zero, hence the bound
            // before the root.
            float const varies = static_cast<float>(sums[4]) * share - light * light;
            pixel[3] = static_cast<uint8_t>(std::sqrt(std::max(varies, 0.0F)));
            add_column(x - reach, -1U);
        }
        add_row(y - reach, -1U);
    }
    return means;
}

// A plane of pieces about 1 wide, each around a point that lies a little beside its place in the row.
class Pieces {
public:
    // `to_edge` is how much farther the second nearest point is than the nearest: 0 on the border
    // between two pieces, growing towards the middle.
    struct Spot {
        uint32_t piece;
        float to_edge;
    };

    // Find looks up to two columns and rows past the whole part of a place. With three more than
    // `width`, places from 0 to just below width + 1 stay inside the vector.
    Pieces(int32_t width, int32_t height) : columns_(width + 3), pieces_(size_t(columns_) * (height + 3))
    {
        for (size_t i = 0; i < pieces_.size(); i++) {
            auto const column = static_cast<int32_t>(i % columns_), row = static_cast<int32_t>(i / columns_);
            // A point is shifted by at most 0.4 to either side while Chance stays between 0 and 1,
            // so it can't leave its own square.
            pieces_[i].x = column - 0.5 + 0.8 * (Chance(column, row, 1) - 0.5);
            pieces_[i].y = row - 0.5 + 0.8 * (Chance(column, row, 2) - 0.5);
        }
    }

    Spot Find(double x, double y) const
    {
        // Points are stored half a place back, so the three columns from the whole part on
        // surround the place: for x = 2.3 they are 2, 3 and 4, with points around 1.5, 2.5 and
        // 3.5. Neither x nor y may be negative.
        size_t const first = size_t(y) * columns_ + size_t(x);
        double nearest = 100, next = 100;
        size_t found = first;
        for (size_t i = 0; i < 9; i++) {
            size_t const index = first + i / 3 * columns_ + i % 3;
            double const across = pieces_[index].x - x, down = pieces_[index].y - y;
            double const distance = across * across + down * down;
            if (distance < nearest)
                found = index;
            // Must run before `nearest` changes, as a new nearest point pushes the old one to
            // second place. Squared distances 4, 1, 2 leave `nearest` at 4, 1, 1 and `next` at
            // 100, 4, 2.
            next = std::min(next, std::max(distance, nearest));
            nearest = std::min(nearest, distance);
        }
        return {static_cast<uint32_t>(found), static_cast<float>(std::sqrt(next) - std::sqrt(nearest))};
    }

    void Add(const Spot& spot, const uint8_t* pixel)
    {
        Piece& piece = pieces_[spot.piece];
        for (int i = 0; i < 3; i++)
            piece.sums[i] += pixel[i];
        piece.pixels++;
    }
    // The mean of what was added.
    float Color(const Spot& spot, int channel) const
    {
        // Only ask for pieces that have been given a pixel, or this divides zero by zero.
        // GlassMosaic asks just for spots it has added before.
        Piece const& piece = pieces_[spot.piece];
        return static_cast<float>(piece.sums[channel]) / static_cast<float>(piece.pixels);
    }

private:
    struct Piece {
        double x;
        double y;
        uint64_t sums[3]{};
        uint32_t pixels = 0;
    };
    int32_t columns_;
    std::vector<Piece> pieces_;
};

}

// Each pixel takes the colours of those squares beside it that are the most even: areas run together up to the edges,
// where the paint gathers.
Effect WaterColor(const Settings& settings)
{
    return Mixed([share = settings.Share(0, 0.5)](const Frame& picture) -> Frame {
        // For a share of 0.5 and a height of 1080 this is 6.48, so 6 pixels. The upper bound also
        // keeps the sums in MeanOfSquares within 32 bits.
        auto const reach = static_cast<int32_t>(std::clamp(std::lround(share * 0.012 * picture->Height()), 1L, 100L));
        Frame const means = MeanOfSquares(picture, reach);
        if (!means)
            return nullptr;
        PixelView const view = media::View(*means);
        Places const places(picture);
        return ForEachPixel(picture, [&](int32_t x, int32_t y, const uint8_t*, uint8_t* changed) {
            // A mean taken `reach` away along both sides belongs to a square that has this pixel
            // in its corner, so the four squares lie around the pixel. At the picture's edge they
            // move inwards.
            const uint8_t* const above = view.Row(std::max(y - reach, 0));
            const uint8_t* const below = view.Row(std::min(y + reach, view.height - 1));
            int32_t const left = std::max(x - reach, 0) * 4, right = std::min(x + reach, view.width - 1) * 4;
            float sums[3]{}, whole = 0;
            for (const uint8_t* square : {above + left, above + right, below + left, below + right}) {
                // The weight falls steeply with unevenness: 1 for a flat square, 1/100 for a
                // deviation of 3. Squares across an edge hardly count, which keeps the edge sharp.
                // The added 1 prevents a division by zero.
                float const even = 1.0F / static_cast<float>(1 + square[3] * square[3]);
                float const weight = even * even;
                whole += weight;
                for (int i = 0; i < 3; i++)
                    sums[i] += weight * square[i];
            }
            double const light = (sums[0] + sums[1] + sums[2]) / whole / 3;
            // Darkens by up to a quarter, reached at a deviation of 50.
            double const gathered = std::min(view.Row(y)[x * 4 + 3] / 200.0, 0.25);
            double const paper = Hills(places.X(x) * 220, places.Y(y) * 220, 1) - 0.5;
            // Going 1.25 of the way from gray to the colour makes it stronger: gray 100 and colour
            // 140 give 150.
            for (int i = 0; i < 3; i++) {
                // Thin paint on white paper.
                double const color = 255 - 0.85 * (255 - std::lerp(light, sums[i] / whole, 1.25));
                changed[i] = ToColor(color * (1 - gathered) + 16 * paper);
            }
        });
    });
}

// Lines where the picture is darker than what lies around, and hatching in the shadows.
Effect PencilSketch(const Settings& settings)
{
    return Mixed([share = settings.Share(0, 0.5)](const Frame& picture) -> Frame {
        Frame const soft = BlurFrame(picture, 0.012);
        if (!soft)
            return nullptr;
        PixelView const around = media::View(*soft);
        Places const places(picture);
        return ForEachPixel(picture, [&](int32_t x, int32_t y, const uint8_t* old, uint8_t* changed) {
            double const light = LightOf(old), near = LightOf(around.Row(y) + x * 4);
            // The different offsets leave slack: a pixel has to be more than 5 darker than its
            // surroundings to count as a line. 100 on 100 gives 113/108, cut to 1; 50 on 100 gives
            // 63/108, about 0.58. They also prevent a division by zero.
            double const line = std::min((light + 13) / (near + 8), 1.0);
            double const along = places.X(x) + places.Y(y), across = places.X(x) - places.Y(y);
            // The surface changes about 14 times faster across than along, which draws the hills
            // out into slanting strokes.
            double const stroke = Hills(across * 170, along * 12, 1);
            double const shadow = 1 - near / 255;
            double const hatched = shadow * shadow * (0.35 + 0.9 * stroke);
            // A larger share raises the exponent and so blackens the lines: at 0.5 it is 4, and
            // 0.58 becomes about 0.11. Hatching takes away at most 0.8, so lines still show in the
            // deepest shadow.
            double const paper = std::pow(line, 1 + 6 * share) * (1 - 0.8 * std::min(hatched, 1.0));
            changed[0] = ToColor(40 + 203 * paper);
            changed[1] = ToColor(38 + 212 * paper);
            changed[2] = ToColor(38 + 214 * paper);
        });
    });
}

// Black dots on grayish paper, in slanting rows; the darker, the larger.
Effect Newsprint(const Settings& settings)
{
    return Mixed([share = settings.Share(0, 0.5)](const Frame& picture) {
        // Dots closer than 2.5 pixels would blur into gray, so small pictures get relatively
        // coarser ones.
        double const between = std::max(0.018 * share, 2.5 / picture->Height());
        Places const places(picture);
        // Waves along both sides multiply to rows at half a right angle.
        auto const wave = [&](double place) {
            // The product of two waves peaks where both are 1 or both are -1. The root of two
            // makes the nearest peaks exactly `between` apart along the diagonal.
            return std::cos(place * std::numbers::pi * std::numbers::sqrt2 / between);
        };
        std::vector<double> across(picture->Width());
        for (int32_t x = 0; x < picture->Width(); x++)
            across[x] = wave(places.X(x));
        // Large dots get crisp edges, small ones soft edges that don't flicker: 9.72 pixels
        // between dots give 8.75, 2.5 pixels give 2.25.
        double const sharp = std::clamp(0.9 * between * picture->Height(), 2.0, 12.0);
        return ForEachPixel(picture, [&](int32_t x, int32_t y, const uint8_t* old, uint8_t* changed) {
            // Ink falls where the brightness lies below the wave, so a darker picture cuts it
            // lower and gets wider dots.
            double const dot = 0.5 + 0.5 * across[x] * wave(places.Y(y));
            double const paper = std::clamp(0.5 + (LightOf(old) / 255.0 - dot) * sharp, 0.0, 1.0);
            changed[0] = ToColor(34 + 180 * paper);
            changed[1] = ToColor(30 + 198 * paper);
            changed[2] = ToColor(30 + 204 * paper);
        });
    });
}

// Through a pane with an uneven surface, which also catches a little light.
Effect Glass(const Settings& settings)
{
    return Mixed([share = settings.Share(0, 0.5)](const Frame& picture) {
        Layer layer;
        layer.Set(picture);
        return PaintNewFrame(picture, layer.IsOpaque(), [&](const Stage& stage) {
            PixelTarget const& target = stage.Target();
            Places const places(picture);
            double const bumps = 1 / (0.01 + 0.02 * share);
            // One more than the width, because the slope at the last pixel needs the height to its
            // right.
            std::vector<double> upper(target.width + 1), lower(target.width + 1);
            auto const fill = [&](int32_t y, std::vector<double>& heights) {
                for (int32_t x = 0; x <= target.width; x++)
                    heights[x] =
                        Hills((places.X(x) + 0.5 * places.Y(y)) * bumps, (places.Y(y) - 0.5 * places.X(x)) * bumps, 1);
            };
            // As far as the glass is steep, in 1/256 pixel.
            double const bend = 0.22 / (bumps * bumps);
            // The division by the pixel's size happens twice: once to turn a difference of heights
            // into a slope, once to turn the shift into pixels.
            double const wide = 256 * bend / (places.wide * places.wide),
                         high = 256 * bend / (places.high * places.high);
            std::vector<int32_t> across(target.width), down(target.width);
            fill(0, upper);
            for (int32_t y = 0; y < target.height; y++) {
                fill(y + 1, lower);
                for (int32_t x = 0; x < target.width; x++) {
                    across[x] = static_cast<int32_t>(x * 256 + wide * (upper[x + 1] - upper[x]));
                    down[x] = static_cast<int32_t>(y * 256 + high * (lower[x] - upper[x]));
                }
                SampleRow(layer.Picture().Whole(), across.data(), down.data(), target.width, target.Row(y));
                uint8_t* pixel = target.Row(y);
                for (int32_t x = 0; x < target.width; x++, pixel += 4) {
                    // Divided by `bumps`, so that fine and coarse glass shine equally strongly.
                    double const slope =
                        ((upper[x + 1] - upper[x]) / places.wide + (lower[x] - upper[x]) / places.high) / bumps;
                    // A colour must not exceed its alpha in premultiplied pixels, hence the upper
                    // bound.
                    for (int i = 0; i < 3; i++)
                        pixel[i] = static_cast<uint8_t>(std::clamp<int>(pixel[i] + 14 * slope, 0, pixel[3]));
                }
                // The lower heights serve as the upper ones of the next row, so each row of
                // heights is computed once.
                std::swap(upper, lower);
            }
        });
    });
}

// Pieces of glass, each of one colour, held together by lead.
Effect GlassMosaic(const Settings& settings)
{
    return Mixed([share = settings.Share(0, 0.5)](const Frame& picture) {
        Places const places(picture);
        // A share of the height, 0.025 at a share of 0.5, but no less than four pixels either way.
        double const size = std::max({0.05 * share, 4 * places.high, 4 * places.wide});
        Pieces pieces(static_cast<int32_t>(places.shape / size), static_cast<int32_t>(1 / size));
        PixelView const view = media::View(*picture);
        // Kept row by row for the second pass, which saves searching nine points again for each
        // pixel.
        std::vector<Pieces::Spot> spots;
        spots.reserve(size_t(view.width) * view.height);
        for (int32_t y = 0; y < view.height; y++) {
            for (int32_t x = 0; x < view.width; x++) {
                spots.push_back(pieces.Find(places.X(x) / size, places.Y(y) / size));
                pieces.Add(spots.back(), view.Row(y) + x * 4);
            }
        }
        auto const pixels = static_cast<float>(size / places.high);
        float const half_lead = 0.05F * pixels;
        return ForEachPixel(picture, [&](int32_t x, int32_t y, const uint8_t* old, uint8_t* changed) {
            Pieces::Spot const& spot = spots[size_t(y) * view.width + x];
            // How much of the pixel the lead covers, which may be thinner than a pixel.
            float const away = spot.to_edge * pixels / 2;
            // The overlap of the pixel, half a pixel to either side of `away`, with the lead
            // around the border. With a half lead of 1.35 and `away` at 1.5 it is 1.35 - 1 = 0.35;
            // a half lead of 0.2 right on the border gives 0.4.
            float const lead = std::max(std::min(away + 0.5F, half_lead) - std::max(away - 0.5F, -half_lead), 0.0F);
            // From 1.05 beside the lead to 1.146 inside, so that each piece seems lit from behind.
            float const light = 1.05F + 0.12F * std::min(spot.to_edge, 0.8F);
            for (int i = 0; i < 3; i++) {
                // A little of the picture shines through, or nobody would know a face again.
                float const color = std::lerp(light * pieces.Color(spot, i), static_cast<float>(old[i]), 0.35F);
                changed[i] = ToColor(std::lerp(color, 40.0F, lead));
            }
        });
    });
}

}
