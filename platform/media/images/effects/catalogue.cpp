/*
 * Ties the element names found in effect texts to the functions that build the effects. FindEffect
 * looks a name up in one constant table and hands out a pointer into it, so nothing is allocated
 * and the entry stays valid as long as the program runs. A function in the table takes the
 * settings and returns an Effect, as those in color.cpp do; the look-up itself builds and runs
 * nothing. To make a new effect known, it needs an entry here.
 */
#include "effects.h"

#include <algorithm>

namespace images {
namespace {

// Several names may share a function: EffectBlur and EffectGaussianBlur both lead to Blur, the two
// plain text elements to Text, and FilterLowpass and FilterBlur to LowPass. The third value is
// given only for EffectSnow and EffectTVSimulation; the other entries leave it at its default. The
// order does not matter for the look-up as long as no name stands here twice, since the first
// match wins.
constexpr EffectKind kEffects[] = {
    {"ImageTransform-AdjustBrightness", &Brightness},
    {"ImageTransform-AdjustContrast", &Contrast},
    {"ImageTransform-AdjustGamma", &Gamma},
    {"ImageTransform-AdjustGrayscale", &Grayscale},
    {"ImageTransform-AdjustInvert", &Invert},
    {"ImageTransform-AdjustHue", &Hue},
    {"ImageTransform-AdjustSaturation", &Saturation},
    {"ImageTransform-EffectBlur", &Blur},
    {"ImageTransform-EffectSharpen", &Sharpened},
    {"ImageTransform-EffectGaussianBlur", &Blur},
    {"ImageTransform-AdjustSepia", &Sepia},
    {"ImageTransform-TransformFlip", &Flip},
    {"ImageTransform-TransformRotate", &Rotation},
    {"ImageTransform-TransformZoom", &Zoom},
    {"ImageTransform-TransformMirror", &Mirror},
    {"ImagePaint-DrawBorder", &Border},
    {"ImagePaint-DrawTextSimple", &Text},
    {"ImagePaint-DrawTextInRect", &Text},
    {"ImagePaint-DrawImageFromFile", &ImageFromFile},
    {"ImagePaint-DrawAnimatedText", &AnimatedText},
    {"ImageTransform-TransformResize", &Resize},
    {"ImageTransform-AdjustBrightnessEx", &GentleBrightness},
    {"ImageTransform-AdjustEqualize", &Equalize},
    {"ImageTransform-AdjustAutocontrast", &Autocontrast},
    {"ImageTransform-AdjustAutolevels", &Autolevels},
    {"ImageTransform-AdjustPosterize", &Posterize},
    {"ImageTransform-AdjustTemperature", &Temperature},
    {"ImageTransform-AdjustColorize", &Colorize},
    {"ImageTransform-AdjustThreshold", &Threshold},
    {"ImageTransform-EffectMosaic", &Mosaic},
    {"ImageTransform-EffectNoise", &Noise},
    {"ImageTransform-EffectDiffuse", &Diffuse},
    {"ImageTransform-EffectMotionBlur", &MotionBlur},
    {"ImageTransform-EffectEmboss", &Emboss},
    {"ImageTransform-EffectMinimal", &Minimum},
    {"ImageTransform-EffectMaximal", &Maximum},
    {"ImageTransform-EffectDeinterlace", &Deinterlace},
    {"ImageTransform-EffectMedian", &Median},
    {"ImageTransform-EffectGlow", &Glow},
    {"ImageTransform-EffectGrayOut", &GrayOut},
    {"ImageTransform-EffectSoftFocus", &SoftFocus},
    {"ImageTransform-TransformPerspective", &Perspective},
    {"ImageTransform-TransformSkew", &Skew},
    {"ImageTransform-TransformShift", &Shift},
    {"ImageTransform-TransformTwirl", &Twirl},
    {"ImageTransform-TransformSphere", &Sphere},
    {"ImageTransform-TransformCylinder", &Cylinder},
    {"ImageTransform-TransformZoomLinear", &LinearZoom},
    {"ImageTransform-TransformWave", &Wave},
    {"ImageTransform-TransformRipple", &Ripple},
    {"ImageTransform-TransformRotateSpecial", &FillingRotation},
    {"ImageTransform-FilterPrewitt", &Prewitt},
    {"ImageTransform-FilterScharr", &Scharr},
    {"ImageTransform-FilterSobel", &Sobel},
    {"ImageTransform-FilterRoberts", &Roberts},
    {"ImageTransform-FilterLaplace", &Laplace},
    {"ImageTransform-FilterHipass", &HighPass},
    {"ImageTransform-FilterLowpass", &LowPass},
    {"ImageTransform-FilterBlur", &LowPass},
    {"ImageTransform-FilterCanny", &Canny},
    {"ImageTransform-EffectCinema", &Cinema},
    {"ImageTransform-EffectGlass", &Glass},
    {"ImageTransform-EffectGlassMosaic", &GlassMosaic},
    {"ImageTransform-EffectWaterColor", &WaterColor},
    {"ImageTransform-EffectPencilSketch", &PencilSketch},
    {"ImageTransform-EffectWind", &Wind},
    {"ImageTransform-EffectSnow", &Snow, true},
    {"ImageTransform-EffectNewsprint", &Newsprint},
    {"ImageTransform-EffectTVSimulation", &TVSimulation, true},

    // Albums may name these; they change nothing.
    {"ImagePaint-DrawPuzzle", nullptr},
    {"ImagePaint-DrawTimer", nullptr},
    {"ImagePaint-DrawFilm", nullptr},
    {"ImageTransform-TransformResample", nullptr},
    {"ImagePaint-DrawLine", nullptr},
    {"ImagePaint-DrawRectangle", nullptr},
    {"ImagePaint-DrawInvRectangle", nullptr},
    {"ImagePaint-DrawEllipse", nullptr},
    {"ImagePaint-DrawInvEllipse", nullptr},
    {"ImagePaint-DrawPolyline", nullptr},
    {"ImagePaint-DrawPolygon", nullptr},
    {"ImagePaint-DrawPie", nullptr},
    {"ImagePaint-DrawSimplePie", nullptr},
    {"ImagePaint-DrawSector", nullptr},
    {"ImagePaint-DrawSimpleSector", nullptr},
    {"ImagePaint-DrawCredits", nullptr},
};

}

// There are two kinds of "nothing" to tell apart. A null result means that the name is not in the
// table; an entry whose function is null means that the name is known but has no effect to build.
// A caller must therefore check the pointer first and then the function before calling it.
const EffectKind* FindEffect(std::string_view element)
{
    // Compares whole names, upper and lower case included, one after another.
    auto const found = std::ranges::find(kEffects, element, &EffectKind::element);
    return found != std::end(kEffects) ? found : nullptr;
}

}
