/*
 * Shows the slider in nine combinations of border style and type, each once lying and once
 * upright. The lying ones stack downward on the left and the upright ones stand in a row on the
 * right, both placed from the same running top. Smoothness, gradient and arrows follow from the
 * border style.
 */
#include "disctorch/kvz/controls/kvzslider.h"
#include "skin.h"

namespace gallery {
namespace {

using namespace disctorch;

Sample const slider("disctorch.TKVZSlider",
    [](Stage& stage) {
        int top = 10;
        for (auto style : {bsFlatRect, bsRect3DLowered, bsRect3DRaised})
            for (auto type : {tSlider, tProgress, tInnerSlider}) {
                for (bool upright : {false, true}) {
                    // Turns top back into a running number from 0 to 8: a top of 70 gives 2, so
                    // that upright slider stands at 310 and gets the value 430.
                    int const column = (top - 10) / 30;
                    auto* const slider = stage.Add<TKVZSlider>(
                        upright ? TRect::At({250 + column * 30, 10}, {20, 250}) : TRect::At({10, top}, {220, 20}));
                    slider->Type = type;
                    slider->Orientation = upright ? Vertical : Horizontal;
                    slider->BorderStyle = style;
                    slider->SetValue(350 + column * 40);
                    slider->Smooth = style != bsRect3DLowered;
                    slider->NumericValue = !upright;
                    slider->Gradient = style == bsRect3DRaised;
                    slider->Arrows = style != bsRect3DLowered;
                    slider->ThumbLines = true;
                    slider->ThumbLength = type == tProgress ? 8 : 16;
                    slider->TabStop = true;
                    slider->SetSkinContainer(KvzSkin(stage));
                    stage.Log("OnChange", slider->OnChange);
                }
                // Moves on only after both directions are placed, so that the pair shares its
                // number and value.
                top += 30;
            }
    },
    {530, 290});

}
}
