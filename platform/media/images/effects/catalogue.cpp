#include "effects.h"

#include <algorithm>

namespace images {
namespace {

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

    // Albums may name these; they change nothing.
    {"ImageTransform-AdjustBrightnessEx", nullptr},
    {"ImageTransform-AdjustEqualize", nullptr},
    {"ImageTransform-AdjustAutocontrast", nullptr},
    {"ImageTransform-AdjustAutolevels", nullptr},
    {"ImageTransform-AdjustPosterize", nullptr},
    {"ImageTransform-AdjustTemperature", nullptr},
    {"ImageTransform-AdjustColorize", nullptr},
    {"ImageTransform-AdjustThreshold", nullptr},
    {"ImageTransform-EffectMosaic", nullptr},
    {"ImageTransform-EffectNoise", nullptr},
    {"ImageTransform-EffectDiffuse", nullptr},
    {"ImageTransform-EffectMotionBlur", nullptr},
    {"ImageTransform-EffectEmboss", nullptr},
    {"ImageTransform-EffectMinimal", nullptr},
    {"ImageTransform-EffectMaximal", nullptr},
    {"ImageTransform-EffectDeinterlace", nullptr},
    {"ImageTransform-EffectMedian", nullptr},
    {"ImageTransform-EffectCinema", nullptr},
    {"ImageTransform-EffectGlass", nullptr},
    {"ImageTransform-EffectGlassMosaic", nullptr},
    {"ImageTransform-EffectWaterColor", nullptr},
    {"ImageTransform-EffectPencilSketch", nullptr},
    {"ImageTransform-EffectGlow", nullptr},
    {"ImageTransform-EffectWind", nullptr},
    {"ImageTransform-EffectGrayOut", nullptr},
    {"ImageTransform-EffectSnow", nullptr},
    {"ImagePaint-DrawPuzzle", nullptr},
    {"ImageTransform-EffectNewsprint", nullptr},
    {"ImageTransform-EffectTVSimulation", nullptr},
    {"ImagePaint-DrawTimer", nullptr},
    {"ImagePaint-DrawFilm", nullptr},
    {"ImageTransform-EffectSoftFocus", nullptr},
    {"ImageTransform-TransformPerspective", nullptr},
    {"ImageTransform-TransformSkew", nullptr},
    {"ImageTransform-TransformShift", nullptr},
    {"ImageTransform-TransformResample", nullptr},
    {"ImageTransform-TransformTwirl", nullptr},
    {"ImageTransform-TransformSphere", nullptr},
    {"ImageTransform-TransformCylinder", nullptr},
    {"ImageTransform-TransformZoomLinear", nullptr},
    {"ImageTransform-TransformWave", nullptr},
    {"ImageTransform-TransformRipple", nullptr},
    {"ImageTransform-TransformRotateSpecial", nullptr},
    {"ImageTransform-FilterPrewitt", nullptr},
    {"ImageTransform-FilterScharr", nullptr},
    {"ImageTransform-FilterSobel", nullptr},
    {"ImageTransform-FilterRoberts", nullptr},
    {"ImageTransform-FilterLaplace", nullptr},
    {"ImageTransform-FilterHipass", nullptr},
    {"ImageTransform-FilterLowpass", nullptr},
    {"ImageTransform-FilterBlur", nullptr},
    {"ImageTransform-FilterCanny", nullptr},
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

const EffectKind* FindEffect(std::string_view element)
{
    auto const found = std::ranges::find(kEffects, element, &EffectKind::element);
    return found != std::end(kEffects) ? found : nullptr;
}

}
