#include "effect_catalog.h"

#include <algorithm>

namespace TimeLineEditing {
namespace {

struct Entry {
    int32_t id;
    const char* element;
};

constexpr Entry kEntries[] = {
    {100, "ImageTransform-AdjustBrightness"},
    {101, "ImageTransform-AdjustBrightnessEx"},
    {102, "ImageTransform-AdjustContrast"},
    {103, "ImageTransform-AdjustGamma"},
    {104, "ImageTransform-AdjustEqualize"},
    {105, "ImageTransform-AdjustGrayscale"},
    {106, "ImageTransform-AdjustInvert"},
    {107, "ImageTransform-AdjustAutocontrast"},
    {108, "ImageTransform-AdjustAutolevels"},
    {109, "ImageTransform-AdjustHue"},
    {110, "ImageTransform-AdjustSaturation"},
    {111, "ImageTransform-AdjustPosterize"},
    {112, "ImageTransform-AdjustTemperature"},
    {113, "ImageTransform-AdjustColorize"},
    {114, "ImageTransform-AdjustThreshold"},

    {200, "ImageTransform-EffectBlur"},
    {201, "ImageTransform-EffectSharpen"},
    {202, "ImageTransform-EffectMosaic"},
    {203, "ImageTransform-EffectGaussianBlur"},
    {204, "ImageTransform-EffectNoise"},
    {205, "ImageTransform-EffectDiffuse"},
    {206, "ImageTransform-EffectMotionBlur"},
    {207, "ImageTransform-EffectEmboss"},
    {208, "ImageTransform-EffectMinimal"},
    {209, "ImageTransform-EffectMaximal"},
    {210, "ImageTransform-EffectDeinterlace"},
    {211, "ImageTransform-EffectMedian"},
    {212, "ImageTransform-AdjustSepia"},
    {213, "ImageTransform-EffectCinema"},
    {214, "ImageTransform-EffectGlass"},
    {215, "ImageTransform-EffectGlassMosaic"},
    {216, "ImageTransform-EffectWaterColor"},
    {217, "ImageTransform-EffectPencilSketch"},
    {218, "ImageTransform-EffectGlow"},
    {219, "ImageTransform-EffectWind"},
    {220, "ImageTransform-EffectGrayOut"},
    {221, "ImageTransform-EffectSnow"},
    {222, "ImagePaint-DrawPuzzle"},
    {223, "ImageTransform-EffectNewsprint"},
    {224, "ImageTransform-EffectTVSimulation"},
    {225, "ImagePaint-DrawTimer"},
    {226, "ImagePaint-DrawFilm"},
    {227, "ImageTransform-EffectSoftFocus"},

    {300, "ImageTransform-TransformFlip"},
    {301, "ImageTransform-TransformPerspective"},
    {302, "ImageTransform-TransformSkew"},
    {303, "ImageTransform-TransformShift"},
    {304, "ImageTransform-TransformRotate"},
    {305, "ImageTransform-TransformResample"},
    {306, "ImageTransform-TransformZoom"},
    {307, "ImageTransform-TransformMirror"},
    {308, "ImageTransform-TransformTwirl"},
    {309, "ImageTransform-TransformSphere"},
    {310, "ImageTransform-TransformCylinder"},
    {311, "ImageTransform-TransformZoomLinear"},
    {312, "ImageTransform-TransformWave"},
    {313, "ImageTransform-TransformRipple"},
    {314, "ImageTransform-TransformRotateSpecial"},

    {400, "ImageTransform-FilterPrewitt"},
    {401, "ImageTransform-FilterScharr"},
    {402, "ImageTransform-FilterSobel"},
    {403, "ImageTransform-FilterRoberts"},
    {404, "ImageTransform-FilterLaplace"},
    {405, "ImageTransform-FilterHipass"},
    {406, "ImageTransform-FilterLowpass"},
    {407, "ImageTransform-FilterBlur"},
    {408, "ImageTransform-FilterCanny"},

    {500, "ImagePaint-DrawLine"},
    {501, "ImagePaint-DrawRectangle"},
    {502, "ImagePaint-DrawInvRectangle"},
    {503, "ImagePaint-DrawEllipse"},
    {504, "ImagePaint-DrawInvEllipse"},
    {505, "ImagePaint-DrawPolyline"},
    {506, "ImagePaint-DrawPolygon"},
    {507, "ImagePaint-DrawPie"},
    {508, "ImagePaint-DrawSimplePie"},
    {509, "ImagePaint-DrawSector"},
    {510, "ImagePaint-DrawSimpleSector"},
    {511, "ImagePaint-DrawBorder"},
    {512, "ImagePaint-DrawTextSimple"},
    {513, "ImagePaint-DrawTextInRect"},
    {514, "ImagePaint-DrawCredits"},
    {515, "ImagePaint-DrawImageFromFile"},
    {516, "ImagePaint-DrawAnimatedText"},

    {900, "AudioTransform-Amplify"},
    {901, "AudioTransform-BandFilters"},
    {902, "AudioTransform-Flanger"},
    {903, "AudioTransform-Chorus"},
    {904, "AudioTransform-Compressor"},
    {905, "AudioTransform-Expander"},
    {906, "AudioTransform-Delay"},
    {907, "AudioTransform-Phaser"},
    {908, "AudioTransform-Fade"},
    {909, "AudioTransform-Invert"},
    {910, "AudioTransform-NoiseRemover"},
    {911, "AudioTransform-Normalize"},
    {912, "AudioTransform-PitchShift"},
    {913, "AudioTransform-Reverb"},
    {914, "AudioTransform-Silence"},
    {915, "AudioTransform-TimeStretch"},
    {916, "AudioTransform-Vibrato"},
    {917, "AudioTransform-WahWah"},
    {918, "AudioTransform-Resample"},
    {919, "AudioTransform-Envelope"},
    {920, "AudioTransform-Equalizer"},
};

}

std::string EffectCatalog::GetElementName(int32_t id)
{
    auto const found = std::ranges::find(kEntries, id, &Entry::id);
    return found == std::end(kEntries) ? "" : found->element;
}

}
