#pragma once
// Bars that say that work goes on, without saying how much is done.

#include "disctorch/kvz/skin/skinned.h"
#include "disctorch/kvz/skin/styles.h"
#include "platform/ui/core/clock.h"
#include "platform/ui/pack/skin_control.h"

namespace disctorch {

enum TKVZBlsSliderStyle { bsGradient, bsThumbs }; // one soft band with the caption behind it, or some thumbs

// What runs out on the right comes in again on the left.
template <std::derived_from<TControl> Base>
class BoundlessSlider : public Base {
public:
    explicit BoundlessSlider(TComponent* owner);

    Property<TKVZBorderStyle> BorderStyle{this, sRect3D};
    Property<TKVZBlsSliderStyle> SliderStyle{this, bsGradient};
    Property<int> ThumbLength{this, 30};
    Property<bool> AutoThumbLength{this, true}; // thumbs are half as long as high
    Property<int> ThumbCount{this, 3};
    int Interval = 2; // pixels at a time
    Property<TColor> ColorBorder{this, clBtnShadow};
    Property<TColor> ColorBack{this, clWindow};
    Property<TColor> ColorThumb{this, clBtnShadow};
    Property<TColor> ColorThumbEnd{this, clWindow};

    bool Run() const { return run_; }
    void SetRun(bool run);
    void Clear(); // stands still at the start; Run keeps its value

protected:
    struct Colors {
        TColor back, thumb, thumb_end;
    };
    virtual Colors GetColors() const { return {ColorBack, ColorThumb, ColorThumbEnd}; }
    void Paint() override;
    // Of the band, and of each thumb.
    int Length() const;
    int BandLeft() const;

private:
    void Move(TComponent*);
    int Gap() const { return std::max((this->Height() - 4) / 10, 1); }
    void PaintBand(int left, const Colors& colors);
    void PaintThumbs(const Colors& colors);
    void PaintCaption();

    bool run_ = false;
    bool moving_ = true; // nothing of the band is seen after Clear
    int position_ = 0; // where the band ends, or the first thumb begins
    TTimer timer_{nullptr};
};

class TKVZBoundlessSlider : public BoundlessSlider<Skinned<TCustomControl>> {
public:
    using BoundlessSlider::BoundlessSlider;

protected:
    std::string ElementName() const override { return "TKVZBoundlessSlider"; }
    void SkinChanged() override;
    void Paint() override;
};

// The same with the colours of the program's skin.
class TspKVZBoundlessSlider : public BoundlessSlider<TspSkinCustomControl> {
public:
    using BoundlessSlider::BoundlessSlider;

protected:
    Colors GetColors() const override;
};

}
