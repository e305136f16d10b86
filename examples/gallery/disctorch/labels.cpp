/*
 * Shows labels, shapes and a masked image, each sample varying the few properties that change the
 * look. The controls get their skin through KvzSkin, except where a sample leaves it out to show
 * the control's own colors.
 */
#include "disctorch/kvz/controls/kvzlabel.h"
#include "disctorch/kvz/skin/kvzmaskedimage.h"
#include "skin.h"

namespace gallery {
namespace {

using namespace disctorch;

Sample const label("disctorch.TKVZLabel",
    [](Stage& stage) {
        int top = 10;
        for (bool enabled : {true, false}) {
            auto* const label = stage.Add<TKVZLabel>({10, top, 200, top + 20});
            label->Caption = "&Label of the disc";
            label->SetSkinContainer(KvzSkin(stage));
            label->SetEnabled(enabled);
            top += 24;
        }
    },
    {240, 70});

Sample const shape("disctorch.TKVZShape",
    [](Stage& stage) {
        int left = 10;
        for (int width : {1, 5})
            for (TColor inside : {clWhite, clFuchsia}) {
                auto* const shape = stage.Add<TKVZShape>({left, 10, left + 60, 60});
                shape->BorderWidth = width;
                shape->ShapeBackColor = inside;
                // Grows with the border: 12 for width 1, 60 for width 5.
                shape->YRound = 12 * width;
                if (inside == clWhite)
                    shape->SetSkinContainer(KvzSkin(stage));
                left += 70;
            }
    },
    {300, 70});

// A disc without a sharp edge.
Sample const masked("disctorch.TKVZMaskedImage",
    [](Stage& stage) {
        auto* const image = stage.Add<TKVZMaskedImage>({10, 10, 90, 90});
        TBitmap picture(80, 80), mask(80, 80);
        TCanvas(picture).GradientDown(picture.Area(), clBlue, clRed);
        TCanvas canvas(mask);
        // Goes from the rim inward, each smaller ellipse painting over the middle of the last. The
        // gray climbs from 0 to 234 in steps of 6, which gives the soft edge.
        for (int i = 0; i < 40; i++)
            canvas.Ellipse(mask.Area().Inset(i), clNone, Rgb(i * 6, i * 6, i * 6));
        image->Picture = picture;
        image->MaskPicture = mask;
    },
    {100, 100});

}
}
