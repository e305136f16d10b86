#pragma once

#include "disctorch/kvz/skin/skinned.h"
#include "platform/ui/widgets/image.h"
#include "platform/ui/widgets/label.h"

namespace disctorch {

// A text whose font a skin decides. Its left edge stays where it is.
class TKVZLabel : public Skinned<TLabel> {
public:
    using Skinned::Skinned;

protected:
    std::string ElementName() const override { return "TKVZLabel"; }
    void SkinChanged() override;
    void FitText() override;
    void Paint() override;
};

// A rectangle with round corners.
class TKVZShape : public Skinned<TGraphicControl> {
public:
    using Skinned::Skinned;

    Property<int> BorderWidth{this, 1};
    Property<TColor> BorderColor{this, clBlack};
    Property<TColor> ShapeBackColor{this, clWhite};
    Property<TColor> BackColor{this, clFuchsia}; // what has this colour is see-through
    Property<int> XRound{this, 12};
    Property<int> YRound{this, 12};

protected:
    std::string ElementName() const override { return "TKVZShape"; }
    void SkinChanged() override;
    void Paint() override;
};

class TKIVImage : public TImage {
public:
    using TImage::TImage;
};

}
