/*
 * Turns the pixels of a picture into sRGB in place, with Little CMS. Both public functions ask
 * FindConversion, which builds a Conversion from the embedded profile or a named space, or takes
 * it from a small list that all threads share under a mutex. A null conversion means that the
 * colours stay as they are, except that inks are then mixed without a profile.
 */
#include "screen_colors.h"

#include "platform/base/free_by.h"

#include <algorithm>
#include <cstdlib>
#include <deque>
#include <lcms2.h>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

namespace images {
namespace {

using graphics::Colors;
using Profile = std::unique_ptr<void, base::FreeBy<cmsCloseProfile>>;

// Those that files name without having a profile.
struct NamedSpace {
    Colors::Space name;
    cmsCIExyY white;
    cmsCIExyYTRIPLE primaries;
    // The exponent g, then a, b, c and d: (a * x + b) ^ g from d upwards and c * x below it. With
    // 1, 0, 0, 0 after it, the exponent alone counts.
    double curve[5];
};
constexpr NamedSpace kNamedSpaces[] = {
    {Colors::Space::AdobeRgb, {0.3127, 0.3290, 1}, {{0.64, 0.33, 1}, {0.21, 0.71, 1}, {0.15, 0.06, 1}},
        {563 / 256.0, 1, 0, 0, 0}},
    {Colors::Space::DisplayP3, {0.3127, 0.3290, 1}, {{0.680, 0.320, 1}, {0.265, 0.690, 1}, {0.150, 0.060, 1}},
        {2.4, 1 / 1.055, 0.055 / 1.055, 1 / 12.92, 0.04045}},
    {Colors::Space::CinemaP3, {0.314, 0.351, 1}, {{0.680, 0.320, 1}, {0.265, 0.690, 1}, {0.150, 0.060, 1}},
        {2.4, 1 / 1.055, 0.055 / 1.055, 1 / 12.92, 0.04045}},
};

Profile ProfileOf(const NamedSpace& space)
{
    constexpr int kPowerWithLinearFoot = 4;
    std::unique_ptr<cmsToneCurve, base::FreeBy<cmsFreeToneCurve>> const curve(
        cmsBuildParametricToneCurve(nullptr, kPowerWithLinearFoot, space.curve));
    cmsToneCurve* const curves[] = {curve.get(), curve.get(), curve.get()};
    // The profile gets its own copies of the curves, so the one here may be freed on return.
    return Profile(cmsCreateRGBProfile(&space.white, &space.primaries, curves));
}

Profile ProfileOf(const Colors& colors)
{
    // The search must succeed, as its result is used at once; FindConversion has already returned
    // for the screen's space without a profile.
    if (colors.profile.empty())
        return ProfileOf(*std::ranges::find(kNamedSpaces, colors.space, &NamedSpace::name));
    return Profile(cmsOpenProfileFromMem(colors.profile.data(), static_cast<cmsUInt32Number>(colors.profile.size())));
}

// From a profile's colours to the screen's. Threads may share it.
class Conversion {
public:
    explicit Conversion(const Colors& colors)
    {
        Profile const profile = ProfileOf(colors);
        Profile const screen(cmsCreate_sRGBProfile());
        if (!profile || !screen || !IsMeantFor(colors.kind, profile.get()))
            return;
        // The transform doesn't need the profiles once it is made, so both are closed at the end
        // of the constructor. Without the one-pixel cache it keeps nothing between pixels that
        // threads would share.
        transform_.reset(cmsCreateTransform(profile.get(), PixelsOf(colors.kind), screen.get(), TYPE_BGRA_8,
            INTENT_RELATIVE_COLORIMETRIC, cmsFLAGS_BLACKPOINTCOMPENSATION | cmsFLAGS_NOCACHE));
        if (transform_ && (!KeepsContrast() || ChangesNothing(colors.kind)))
            transform_.reset();
    }

    bool IsNeeded() const { return transform_ != nullptr; }
    // Alpha stays.
    void Convert(uint8_t* pixels, size_t count) const
    {
        cmsDoTransform(transform_.get(), pixels, pixels, static_cast<cmsUInt32Number>(count));
    }

private:
    static bool IsMeantFor(Colors::Kind kind, cmsHPROFILE profile)
    {
        switch (cmsGetColorSpace(profile)) {
        case cmsSigRgbData:
            // A printer's tells how paper would show the picture, not how it should look.
            return kind == Colors::Kind::Rgb && cmsGetDeviceClass(profile) != cmsSigOutputClass;
        case cmsSigGrayData:
            return kind == Colors::Kind::Gray;
        case cmsSigCmykData:
            return kind == Colors::Kind::Inks;
        default:
            return false;
        }
    }

    static cmsUInt32Number PixelsOf(Colors::Kind kind)
    {
        // Gray is read from the first of four bytes and the other three are skipped. Inks are read
        // reversed, 255 being no ink.
        constexpr cmsUInt32Number kGray = COLORSPACE_SH(PT_GRAY) | CHANNELS_SH(1) | EXTRA_SH(3) | BYTES_SH(1);
        return kind == Colors::Kind::Gray ? kGray : kind == Colors::Kind::Inks ? TYPE_CMYK_8_REV : TYPE_BGRA_8;
    }

    // Damaged profiles may make one colour of all.
    bool KeepsContrast() const
    {
        // One black and one white pixel, or full ink and none; their greens must still lie more
        // than half the range apart.
        uint8_t pixels[] = {0, 0, 0, 0, 255, 255, 255, 255};
        Convert(pixels, 2);
        return pixels[5] - pixels[1] > 127;
    }

    // As the profiles of the screen's own colours do, of which there are many.
    bool ChangesNothing(Colors::Kind kind) const
    {
        if (kind == Colors::Kind::Inks)
            return false;
        // 255 is 15 * 17, so 16 steps reach both ends: 4096 colours for RGB, 16 for gray.
        constexpr int kStep = 17;
        std::vector<uint8_t> colors;
        for (int blue = 0; blue < 256; blue += kStep) {
            for (int green = 0; green < 256; green += kStep) {
                for (int red = 0; red < 256; red += kStep) {
                    if (kind == Colors::Kind::Rgb || (red == green && red == blue))
                        colors.insert(colors.end(), {uint8_t(blue), uint8_t(green), uint8_t(red), 255});
                }
            }
        }
        std::vector<uint8_t> converted = colors;
        Convert(converted.data(), converted.size() / 4);
        // A difference of 1 in a channel passes as rounding.
        return std::ranges::equal(colors, converted, [](int a, int b) { return std::abs(a - b) <= 1; });
    }

    std::unique_ptr<void, base::FreeBy<cmsDeleteTransform>> transform_;
};

// Nothing when there is no need. The photos of an album mostly have the same few profiles, and each conversion takes
// some milliseconds to make.
std::shared_ptr<const Conversion> FindConversion(const Colors& colors)
{
    if (colors.profile.empty() && colors.space == Colors::Space::Screen)
        return nullptr;
    constexpr size_t kMostKept = 4;
    static std::mutex mutex;
    static std::deque<std::pair<Colors, std::shared_ptr<const Conversion>>> kept;
    // Held while a conversion is made, too, so threads that want the same profile wait for it
    // instead of making it again.
    std::lock_guard lock(mutex);
    for (auto const& [known, conversion] : kept) {
        if (known == colors)
            return conversion;
    }
    // The one made first goes, however often it was used; whoever still converts with it holds it
    // by its shared pointer.
    if (kept.size() == kMostKept)
        kept.pop_back();
    auto conversion = std::make_shared<const Conversion>(colors);
    // A null is kept as well, so a useless profile isn't tried again while it stays in the list.
    if (!conversion->IsNeeded())
        conversion.reset();
    return kept.emplace_front(colors, std::move(conversion)).second;
}

}

bool HasUsefulProfile(const Colors& colors)
{
    return FindConversion(colors) != nullptr;
}

void ToScreenColors(const graphics::PixelTarget& picture, const Colors& colors)
{
    auto const conversion = FindConversion(colors);
    if (!conversion) {
        if (colors.kind == Colors::Kind::Inks)
            graphics::MixInks(picture);
        return;
    }
    for (int32_t y = 0; y < picture.height; y++) {
        uint8_t* const row = picture.Row(y);
        conversion->Convert(row, picture.width);
        // The fourth byte still holds black ink, which the conversion leaves as if it were alpha.
        for (int32_t x = 0; colors.kind == Colors::Kind::Inks && x < picture.width; x++)
            row[x * 4 + 3] = 255;
    }
}

}
