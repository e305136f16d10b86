#pragma once

#include "disctorch/kvz/skin/skinned.h"
#include "disctorch/kvz/skin/styles.h"
#include "platform/ui/pack/controls/parts.h"

namespace disctorch {

// An arrow up above an arrow down. It has no value: whoever owns one changes it in OnStep and OnDrag.
class TKVZSpinButton : public PartsControl<SkinnedControl> {
public:
    explicit TKVZSpinButton(TComponent* owner);

    // 1 while the upper arrow is pressed, -1 while the lower one is, else 0.
    int InButton() const;
    // How far the pointer is above the place of the press.
    int Risen() const { return press_ - Pointer().y; }
    bool Repeated() const { return RepeatCount() > 0; }

    // At a press, and again while an arrow is held. A press between the arrows comes with 0.
    Closure<void(int direction)> OnStep;
    Closure<void(int risen)> OnDrag; // from between the arrows
    Milliseconds StepTime = 50;

    Property<bool> SeparateButton{this, false}; // there is something to drag between the arrows
    Property<TKVZBorderStyle> Style{this, sRect3D};
    Property<TColor> BorderColor{this, clBtnShadow};
    Property<TColor> ActiveBorderColor{this, clBtnShadow};
    Property<bool> Gradient{this, false};
    Property<TColor> FaceColor{this, clBtnFace};
    Property<TColor> ActiveFaceColor{this, clBtnFace};
    Property<TColor> DownFaceColor{this, clBtnFace};
    Property<TColor> FaceColorEnd{this, clBlack};
    Property<TColor> ActiveFaceColorEnd{this, clBlack};
    Property<TColor> DownFaceColorEnd{this, clBlack};

    using TControl::SetBounds;
    // As wide as the skin says; the right edge stays.
    void SetBounds(int left, int top, int width, int height) override;
    void MouseMove(TShiftState shift, int x, int y) override;

protected:
    enum Part { kUp, kDown, kBetween };

    std::string ElementName() const override { return "TKVZSpinButton"; }
    bool Accepts(const TKVZSkinElement& element) const override;
    void SkinChanged() override;
    int PartAt(TPoint place) const override;
    void PartPressed(int part) override;
    bool Repeats(int part) const override { return part == kUp || part == kDown; }
    Milliseconds RepeatTime() const override;
    void Paint() override;

private:
    TRect ButtonRect(int part) const;
    void PaintSkin(const SkinPictures& pictures, int part);
    void PaintFlat(int part);

    int press_ = 0;
};

}
