#pragma once

#include "disctorch/kvz/skin/kvzshareimage.h"
#include "disctorch/kvz/skin/skinned.h"
#include "platform/ui/control/form.h"

namespace disctorch {

enum TPanelBevel { bvNone, bvLowered, bvRaised };

// Holds other controls; may have a caption and a picture behind them.
class TKVZPanel : public Skinned<TCustomControl> {
public:
    explicit TKVZPanel(TComponent* owner) : Skinned(owner) { ParentColor = false; }

    Property<TKVZBorderStyle> Style{this, sRect3D};
    Property<TColor> BorderColor{this, clBtnShadow}; // of the flat styles
    // From the outside in: bevel, border, bevel. The flat styles draw a line when there is any bevel.
    Property<TPanelBevel> BevelOuter{this, bvRaised, &TKVZPanel::FrameChanged};
    Property<TPanelBevel> BevelInner{this, bvNone, &TKVZPanel::FrameChanged};
    Property<int> BevelWidth{this, 1, &TKVZPanel::FrameChanged};
    Property<int> BorderWidth{this, 0, &TKVZPanel::FrameChanged};
    Property<TBorderStyle> BorderStyle{this, bsNone, &TKVZPanel::FrameChanged}; // bsSingle: sunken, around all this
    // Ends with the controls that keep their place on it.
    Property<bool> AutoSize{this, false, &TKVZPanel::FitControls};
    Property<TAlignment> Alignment{this, taCenter};
    Property<Ref<TKVZShareImage>> ShareImage{this, nullptr, &TKVZPanel::ShareImageChanged};

protected:
    std::string ElementName() const override { return "TKVZPanel"; }
    void SkinChanged() override;
    TRect AlignRect() const override;
    void ChildAdded(TControl* child) override;
    void ChildRemoved(TControl* child) override;
    void Paint() override;

private:
    void ShareImageChanged();
    void FrameChanged();
    void FitControls();
    bool ChildChanged(TMessage& message);
    TRect InsideBorder() const { return ClientRect().Inset(BorderStyle == bsSingle ? 2 : 0); }
    TRect PaintFrame();
    void PaintBevel(const TRect& rect, TPanelBevel bevel);
};

}
