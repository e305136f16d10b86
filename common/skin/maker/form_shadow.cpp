#include "sections.h"

namespace skin {

// Soft boxes on top of each other, a little lower than the form. The lightness of the drawing is the shadow's opacity.
TBitmap AddFormShadow(TspSkinData& skin, Sheet& sheet)
{
    constexpr int kReach = 6;
    constexpr int kBelow = 2;
    constexpr int kCorner = 8; // of the form, as far as it is round
    constexpr int kEnd = kReach + kBelow + kCorner;
    constexpr int kSize = 2 * kEnd + 1;
    constexpr int kLayerOpacity = 12;

    auto& shadow = AddRecord<common::TKVZFormShadowSkinData>(skin, "FormShadow");
    shadow.SkinRect = sheet.Add({kSize, kSize}, [](TCanvas& canvas) {
        canvas.FillRect({0, 0, kSize, kSize}, clBlack);
        for (int layer = 0; layer < kReach; layer++) {
            TRectF const box{double(layer), double(layer), double(kSize - layer), double(kSize - layer)};
            TSmoothCanvas(canvas).RoundRect(box, kCorner + kReach - layer).Fill(clWhite, kLayerOpacity);
        }
        // Many desktops draw it in front of the form.
        TRectF const form{kReach, kReach - kBelow, kSize - kReach, kSize - kReach - kBelow};
        TSmoothCanvas(canvas).RoundRect(form, kCorner - 0.5).Fill(clBlack);
    });
    shadow.LTPoint = {kEnd - 1, kEnd - 1};
    shadow.RBPoint = {kEnd, kEnd};
    shadow.LeftSpacing = shadow.RightSpacing = kReach;
    shadow.TopSpacing = kReach - kBelow;
    shadow.BottomSpacing = kReach + kBelow;

    shadow.FormImageIndex = 1;
    AddRecord<common::TKVZFormShadowSkinData>(skin, "FormNoShadow");
    TBitmap color(kSize, kSize);
    TCanvas(color).FillRect(color.Area(), kShadow);
    return color;
}

}
