/*
 * Softens, sharpens and lights up pictures, starting each time from BlurFrame's blurred copy.
 * Effects that need more than the blur then combine the rows of the picture with those of the copy
 * and write the result over the copy, so the blurred value must be read before it is replaced.
 * Blur, LowPass and Sharpened follow the strength themselves, while SoftFocus, Glow and HighPass
 * work at full strength and leave the coming and going to Mixed. A null frame from BlurFrame is
 * passed on before its pixels are touched.
 */
#include "change_picture.h"
#include "effects.h"

#include "platform/base/vectorize.h"
#include "platform/graphics/blur.h"
#include "platform/graphics/mix.h"
#include "platform/media/frames.h"

#include <algorithm>
#include <cmath>

namespace images {
namespace {

// Doubles what blurring took away.
VECTORIZED void SharpenRow(const uint8_t* from, int32_t strength, int32_t count, uint8_t* soft)
{
    for (int32_t i = 0; i < count; i++) {
        // `strength` counts in 256ths and 128 rounds before the shift. With 100 in the picture, 90
        // in the blur and a strength of 768, 30 is added and 130 results.
        int32_t const sharp = from[i] + (((from[i] - soft[i]) * strength + 128) >> 8);
        soft[i] = static_cast<uint8_t>(std::min(std::max(sharp, 0), 255));
    }
}

}

// `radius` is a share of the height: 0.02 makes 20 pixels at a height of 1000.
Frame BlurFrame(const Frame& picture, double radius)
{
    return PaintOnCopy(picture,
        [radius](const Stage& stage) { Blur(stage.Target(), radius * stage.Target().height, stage.Target()); });
}

Effect Blur(const Settings& settings)
{
    return [share = settings.Share(0)](const Frame& picture, const Strength& strength) {
        // The strength shortens the radius instead of mixing two pictures; the most is a twentieth
        // of the height.
        return BlurFrame(picture, 0.05 * share * strength.Now());
    };
}

Effect Sharpened(const Settings& settings)
{
    return [share = settings.Share(0)](const Frame& picture, const Strength& strength) {
        Frame const changed = BlurFrame(picture, 0.0025);
        if (!changed)
            return changed;
        // The radius above stays fixed and only the amount grows, up to three times the difference
        // at "value" 100.
        auto const more = static_cast<int32_t>(std::lround(share * strength.Now() * 3 * 256));
        PixelView const from = media::View(*picture);
        PixelTarget const to = media::Target(*changed);
        for (int32_t y = 0; y < from.height; y++)
            SharpenRow(from.Row(y), more, from.width * 4, to.Row(y));
        return changed;
    };
}

// A blurred copy shines through the picture: by half it softens, as light it glows.
Effect SoftFocus(const Settings& settings)
{
    return Mixed([share = settings.Share(0, 0.5)](const Frame& picture) {
        Frame const soft = BlurFrame(picture, 0.02);
        if (!soft)
            return soft;
        PixelView const sharp = media::View(*picture);
        PixelTarget const target = media::Target(*soft);
        // The weight belongs to the blurred row, as in Mixed: 0.35 of the whole without "value"
        // and 0.7 at most, so some sharpness remains.
        auto const weight = static_cast<int>(std::lround(0.7 * share * graphics::kWhole));
        for (int32_t y = 0; y < target.height; y++)
            graphics::MixBytes(sharp.Row(y), target.Row(y), weight, target.width * 4, target.Row(y));
        return soft;
    });
}

Effect Glow(const Settings& settings)
{
    return Mixed([share = settings.Share(0, 0.5)](const Frame& picture) {
        Frame const glowing = BlurFrame(picture, 0.03);
        if (!glowing)
            return glowing;
        PixelView const sharp = media::View(*picture);
        PixelTarget const target = media::Target(*glowing);
        auto const light = static_cast<int>(std::lround(share * 256));
        for (int32_t y = 0; y < target.height; y++) {
            const uint8_t* from = sharp.Row(y);
            uint8_t* to = target.Row(y);
            // 65280 is 255 * 256, which keeps the product in whole numbers. With 100 in both
            // pictures and a light of 128, 155 * 52480 / 65280 gives 124, and the result is 131.
            // The result is never darker than the picture, and every fourth byte is kept from it.
            for (int32_t i = 0; i < target.width * 4; i++)
                to[i] = i % 4 == 3 ? from[i]
                                   : static_cast<uint8_t>(255 - (255 - from[i]) * (65280 - to[i] * light) / 65280);
        }
        return glowing;
    });
}

Effect HighPass(const Settings& settings)
{
    return Mixed([radius = 0.02 * settings.Share(0, 0.5)](const Frame& picture) {
        Frame const details = BlurFrame(picture, radius);
        if (!details)
            return details;
        PixelView const sharp = media::View(*picture);
        PixelTarget const target = media::Target(*details);
        for (int32_t y = 0; y < target.height; y++) {
            const uint8_t* from = sharp.Row(y);
            uint8_t* to = target.Row(y);
            // Equal values give the gray 128; 100 against a blur of 110 gives 118. Strong
            // differences are cut off at 0 and 255.
            for (int32_t i = 0; i < target.width * 4; i++)
                to[i] = i % 4 == 3 ? from[i] : static_cast<uint8_t>(std::clamp(128 + from[i] - to[i], 0, 255));
        }
        return details;
    });
}

Effect LowPass(const Settings& settings)
{
    return [radius = 0.02 * settings.Share(0, 0.5)](
               const Frame& picture, const Strength& strength) { return BlurFrame(picture, radius * strength.Now()); };
}

}
