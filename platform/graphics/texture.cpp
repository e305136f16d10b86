/*
 * Supplies pictures for drawing at reduced sizes and reads pixels from between their grid points.
 * Set stores a view and not the pixels, so the picture's memory must outlive its use here. Level
 * builds missing mipmaps on demand, each from the one before, and changes the cache although it is
 * const; it takes no lock. SampleRow then mixes four neighbours for each place asked for.
 */
#include "sheet.h"

#include "pixel_words.h"
#include "platform/base/vectorize.h"

#include <algorithm>

namespace graphics {
namespace {

VECTORIZED void HalveRow(const PixelWord* upper, const PixelWord* lower, int32_t count, PixelWord* half)
{
    auto const mean = [](uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
        // Four bytes add up to at most 1020, which fits into a 16-bit half without a carry into
        // the other.
        uint32_t const sum = (a & kHalves) + (b & kHalves) + (c & kHalves) + (d & kHalves);
        // Adds 2 to each half to round: 10, 20, 30 and 42 give 104 >> 2 = 26. The mask removes
        // bits shifted over from the upper half.
        return (sum + 0x00020002) >> 2 & kHalves;
    };
    for (int32_t x = 0; x < count; x++) {
        uint32_t const a = upper[x * 2], b = upper[x * 2 + 1], c = lower[x * 2], d = lower[x * 2 + 1];
        half[x] = mean(a, b, c, d) | mean(a >> 8, b >> 8, c >> 8, d >> 8) << 8;
    }
}

VECTORIZED void SampleWords(const PixelWord* picture, int32_t stride, int32_t width, int32_t height,
    const int32_t* across, const int32_t* down, int32_t count, PixelWord* row)
{
    // The middle of the last pixel in 1/256 pixel. The picture must have at least one pixel, or
    // this would be negative.
    int32_t const right = (width - 1) * 256;
    int32_t const bottom = (height - 1) * 256;
    // The output row never overlaps the picture.
#pragma GCC ivdep
    for (int32_t i = 0; i < count; i++) {
        int32_t const x = std::min(std::max(across[i], 0), right);
        int32_t const y = std::min(std::max(down[i], 0), bottom);
        int32_t const at = (y >> 8) * stride + (x >> 8);
        // In the last column and row the neighbour is the pixel itself; its weight is 0 there, but
        // it would still be read. A place of 640 means pixel 2 mixed half and half with pixel 3.
        int32_t const next = x < right ? 1 : 0;
        int32_t const below = at + (y < bottom ? stride : 0);
        uint32_t const upper = MixPixels(picture[at], picture[at + next], x & 255);
        uint32_t const lower = MixPixels(picture[below], picture[below + next], x & 255);
        row[i] = MixPixels(upper, lower, y & 255);
    }
}

}

void Texture::Set(const PixelView& picture, uint64_t content_id)
{
    // A known id keeps the mipmaps, yet the view is replaced below, since the same content may now
    // lie elsewhere.
    if (content_id == 0 || content_id != content_id_)
        mipmaps_.clear();
    whole_ = picture;
    content_id_ = content_id;
}

PixelView Texture::Level(int level) const
{
    auto const view = [&](int n) -> PixelView {
        if (n == 0)
            return whole_;
        const Mipmap& copy = mipmaps_[n - 1];
        return {copy.pixels.data(), copy.width * ptrdiff_t(4), copy.width, copy.height};
    };
    // Adding to the list moves the mipmaps but not their pixels, so views given out earlier stay
    // valid until Set clears the list.
    while (static_cast<int>(mipmaps_.size()) < level) {
        PixelView const old = view(static_cast<int>(mipmaps_.size()));
        // No further halving is possible, so higher levels get the smallest copy.
        if (old.width < 2 || old.height < 2)
            return old;
        // An odd last column or row is left out: 5 by 3 becomes 2 by 1.
        Mipmap half{old.width / 2, old.height / 2, {}};
        half.pixels.resize(size_t(half.width) * half.height * 4);
        for (int32_t y = 0; y < half.height; y++) {
            HalveRow(reinterpret_cast<const PixelWord*>(old.Row(y * 2)),
                reinterpret_cast<const PixelWord*>(old.Row(y * 2 + 1)), half.width,
                reinterpret_cast<PixelWord*>(&half.pixels[size_t(y) * half.width * 4]));
        }
        mipmaps_.push_back(std::move(half));
    }
    return view(level);
}

void SampleRow(const PixelView& picture, const int32_t* across, const int32_t* down, int32_t count, uint8_t* row)
{
    SampleWords(reinterpret_cast<const PixelWord*>(picture.pixels), static_cast<int32_t>(picture.stride / 4),
        picture.width, picture.height, across, down, count, reinterpret_cast<PixelWord*>(row));
}

}
