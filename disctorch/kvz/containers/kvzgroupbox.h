#pragma once

#include "disctorch/kvz/controls/skinned_button.h"
#include "disctorch/kvz/skin/styles.h"

namespace disctorch {

// Controls that belong together, in a frame with a caption. It can be clicked, and with TabStop by Enter too.
class TKVZGroupBox : public SkinnedButton {
public:
    explicit TKVZGroupBox(TComponent* owner);

    Property<TKVZBorderStyle> Style{this, sRect3D};
    Property<TKVZPositionCaption> PositionCaption{this, pLeft};
    Property<TColor> FaceColor{this, clBtnFace, &TKVZGroupBox::TakeFace};
    // Active: the pointer is on it or the focus in it.
    Property<TColor> BorderColor{this, clBtnShadow};
    Property<TColor> ActiveBorderColor{this, clBtnShadow};
    Property<TColor> TextColor{this, clWindowText};
    Property<TColor> ActiveTextColor{this, clWindowText};
    Property<bool> Gradient{this, false}; // from the head's colour to its end colour
    Property<TColor> HeadColor{this, clBtnFace};
    Property<TColor> ActiveHeadColor{this, clBtnFace};
    Property<TColor> EndHeadColor{this, clBtnFace};
    Property<TColor> EndActiveHeadColor{this, clBtnFace};

    using TControl::SetBounds;
    // At least as large as the skin's frame.
    void SetBounds(int left, int top, int width, int height) override;
    bool Has(TPoint point) const override
    {
        return SkinnedButton::Has(point) && (Element() || !IsCutOff(point, ClientRect(), Style));
    }

protected:
    std::string ElementName() const override { return "TKVZGroupBox"; }
    bool Accepts(const TKVZSkinElement& element) const override { return HasActiveFrame(element.GetPictures()); }
    void SkinChanged() override;
    TKey HoldKey() const override { return VK_RETURN; }
    void Paint() override;

private:
    void TakeFace();
    bool Lit() const { return Active() || State() == skDown; }
    void PaintSkin(const TKVZSkinElement& element);
    bool PaintTheme(const TRect& head);
    void PaintFlat(const TRect& head);
};

}
