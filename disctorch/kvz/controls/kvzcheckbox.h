#pragma once

#include "tick_control.h"

#include "platform/ui/pack/controls/skin_check_box.h"

namespace disctorch {

// A click makes a grayed box checked.
class TKVZCheckBox : public TickControl {
public:
    explicit TKVZCheckBox(TComponent* owner) : TickControl(owner) { Caption = "KVZCheckBox"; }

    Property<TCheckBoxState> State{this, cbUnchecked};
    bool Checked() const { return State == cbChecked; }
    void SetChecked(bool checked) { State = checked ? cbChecked : cbUnchecked; }

    Property<TKVZBorderStyle> Style{this, sRect3D};
    Property<TColor> GrayedCheckedColor{this, clBtnShadow}; // also while it is pressed

    void Click() override;

protected:
    std::string ElementName() const override { return "TKVZCheckBox"; }
    int PlainSize() const override { return 13; }
    int PictureCount() const override { return 10; }
    int PictureIndex() const override;
    bool Is3D() const override { return Style == sRect3D; }
    BoxColors Colors() const override;
    void PaintBox(const TRect& box, const BoxColors& colors) override;
};

}
