#include "kvzboundlessslider.h"

namespace disctorch {

void TKVZBoundlessSlider::SkinChanged()
{
    if (auto* element = Element()) {
        ColorBorder = element->GetColor(0);
        ColorBack = element->GetColor(1);
        ColorThumb = element->GetColor(2);
        ColorThumbEnd = element->GetColor(3);
    }
    BoundlessSlider::SkinChanged();
}

void TKVZBoundlessSlider::Paint()
{
    if (DrawThemeRect(canvas_, ClientRect(), "PROGRESS", 1, 0))
        DrawThemeRect(canvas_, TRect::At({BandLeft(), 1}, {Length(), Height() - 2}), "PROGRESS", 3, 0);
    else
        BoundlessSlider::Paint();
}

TspKVZBoundlessSlider::Colors TspKVZBoundlessSlider::GetColors() const
{
    if (!SkinData())
        return BoundlessSlider::GetColors();
    const TspSkinColors& colors = SkinData()->SkinColors;
    return {colors.cWindow, colors.cBtnShadow, colors.cWindow};
}

}
