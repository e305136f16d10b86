#include "effects.h"

#include "platform/base/vectorize.h"
#include "platform/graphics/blur.h"
#include "platform/media/frames.h"

#include <algorithm>
#include <cmath>

namespace images {
namespace {

double Share(const Settings& settings)
{
    return std::clamp(settings.Number("value") / 100, 0.0, 1.0);
}

// A new picture, blurred by a share of its height.
Frame BlurFrame(const Frame& picture, double radius)
{
    return PaintOnCopy(picture,
        [radius](const Stage& stage) { Blur(stage.Target(), radius * stage.Target().height, stage.Target()); });
}

// Doubles what blurring took away.
VECTORIZED void SharpenRow(const uint8_t* from, int32_t strength, int32_t count, uint8_t* soft)
{
    for (int32_t i = 0; i < count; i++) {
        int32_t const sharp = from[i] + (((from[i] - soft[i]) * strength + 128) >> 8);
        soft[i] = static_cast<uint8_t>(std::min(std::max(sharp, 0), 255));
    }
}

}

Effect Blur(const Settings& settings)
{
    return [share = Share(settings)](const Frame& picture, const Strength& strength) {
        return BlurFrame(picture, 0.05 * share * strength.Now());
    };
}

Effect Sharpened(const Settings& settings)
{
    return [share = Share(settings)](const Frame& picture, const Strength& strength) {
        Frame const changed = BlurFrame(picture, 0.0025);
        if (!changed)
            return changed;
        auto const more = static_cast<int32_t>(std::lround(share * strength.Now() * 3 * 256));
        PixelView const from = media::View(*picture);
        PixelTarget const to = media::Target(*changed);
        for (int32_t y = 0; y < from.height; y++)
            SharpenRow(from.Row(y), more, from.width * 4, to.Row(y));
        return changed;
    };
}

}
