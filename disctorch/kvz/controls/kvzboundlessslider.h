#pragma once

#include "common/controls/boundless_slider.h"
#include "disctorch/kvz/skin/skinned.h"
#include "disctorch/kvz/skin/styles.h"
#include "platform/ui/pack/skin_control.h"

namespace disctorch {

using common::BoundlessSlider;
using common::TKVZBlsSliderStyle;
using enum common::TKVZBlsSliderStyle;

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
