/*
 * Lays an overlay onto a main picture as its setting says for a given time. SetSetting reads the
 * setting and prepares both transitions; Compose then takes out the key colour, puts the result
 * into the layer, lets a running transition change it and paints it, scaled and turned, into the
 * main picture. The keyed copy is kept between calls, so an overlay that stands still is keyed
 * once.
 */
#include "overlay_transform.h"

#include "platform/base/vectorize.h"
#include "platform/graphics/mix.h"

#include <algorithm>

namespace images {
namespace {

// Pixels as near to the colour as the threshold are not seen; a little further they are seen in part.
VECTORIZED void KeyRow(uint8_t* row, const ColorKey& key, int32_t width)
{
    int32_t const blue = key.color >> 16 & 255, green = key.color >> 8 & 255, red = key.color & 255;
    float const begin = static_cast<float>(key.threshold);
    // The soft edge is a quarter of the threshold wide, but at least 1. With threshold 40, a
    // distance of 40 is unseen, 45 half seen and 50 fully seen.
    float const slope = 1 / std::max(begin / 4, 1.0f);
    for (int32_t x = 0; x < width; x++) {
        uint8_t* const pixel = row + x * 4;
        int32_t const b = pixel[0] - blue, g = pixel[1] - green, r = pixel[2] - red;
        float const distance = __builtin_sqrtf(static_cast<float>(b * b + g * g + r * r));
        float const seen = std::min(std::max((distance - begin) * slope, 0.0f), 1.0f);
        // Scales the alpha that is there, so parts already transparent stay so; the 0.5 rounds to
        // the nearest.
        pixel[3] = static_cast<uint8_t>(static_cast<int32_t>(static_cast<float>(pixel[3]) * seen + 0.5f));
    }
}

}

HRESULT OverlayTransform::SetSetting(std::string_view xml)
{
    // Read into a local first, so a text that is refused leaves the setting in use untouched.
    auto setting = ReadOverlaySetting(xml);
    if (!setting)
        return E_INVALIDARG;
    setting_ = std::move(*setting);
    coming_ = Appearance(Appearance::Way::Comes, setting_.begin.transition);
    going_ = Appearance(Appearance::Way::Goes, setting_.end.transition);
    // The key colour may be new while the overlay's content is the same, so the kept copy must go.
    keyed_ = nullptr;
    return S_OK;
}

HRESULT OverlayTransform::Compose(double ms, IKIVUncompressedVideoFrame* overlay, IKIVUncompressedVideoFrame* main)
{
    if (!media::HasPixels(overlay) || !media::HasPixels(main))
        return E_POINTER;
    double const scale = setting_.scale.At(ms);
    if (setting_.opacity <= 0 || scale <= 0)
        return S_OK;
    layer_.Set(WithoutKeyColor(overlay));

    // The overlay's pixels are as large as the main picture's.
    double const shape = media::ShapeOf(*main);
    double const wide = shape / main->Width(), high = 1.0 / main->Height();
    double const width = overlay->Width() * wide, height = overlay->Height() * high;
    Spot const middle = setting_.path ? setting_.path.At(ms)
                                      : setting_.center.value_or(Spot{main->Width() / 2.0, main->Height() / 2.0});
    // Lengths are shares of the main picture's height, counted from its middle. In 1920 by 1080 at
    // 16:9, the pixel 1440, 270 becomes 0.444, -0.25.
    Vector const center{middle.x * wide - shape / 2, middle.y * high - 0.5, 0};
    Sheet const sheet{center - Vector{width / 2, height / 2, 0}, {width, 0, 0}, {0, height, 0}};
    const Texture& picture = Shown(ms, layer_.Picture(), width / height);

    // Both work around the overlay's middle, so it stays where the path or the setting puts it.
    Sheet const placed = sheet.Scaled(scale, center).Turned(Axis::Z, setting_.angle.At(ms), center);
    PaintOnto(*main, [&](const Stage& stage) { stage.Draw(picture, placed, {setting_.opacity}); });
    return S_OK;
}

Frame OverlayTransform::WithoutKeyColor(const Frame& overlay)
{
    if (!setting_.key)
        return overlay;
    if (!keyed_ || keyed_id_ != overlay->ContentId()) {
        // Works on a copy, as the caller's overlay must keep its alpha.
        keyed_ = media::Copy(overlay);
        keyed_id_ = overlay->ContentId();
        graphics::PixelTarget const target = media::Target(*keyed_);
        for (int32_t y = 0; y < target.height; y++)
            KeyRow(target.Row(y), *setting_.key, target.width);
    }
    return keyed_;
}

const Texture& OverlayTransform::Shown(double ms, const Texture& picture, double shape)
{
    // Where the two transitions overlap, the coming one goes first.
    if (setting_.begin.length > 0 && ms < setting_.begin.length)
        return coming_.Show(picture, shape, ms / setting_.begin.length);
    double const left = setting_.length - ms;
    // Counted back from the end, so it needs a length. With length 5000 and a last transition of
    // 1000, time 4750 gives 0.25.
    if (setting_.length > 0 && setting_.end.length > 0 && left < setting_.end.length)
        return going_.Show(picture, shape, left / setting_.end.length);
    return picture;
}

}
