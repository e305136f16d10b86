/*
 * Adds a check state of three values to the custom button; clicks switch it between checked and
 * unchecked.
 */
#pragma once

#include "platform/ui/pack/controls/skin_button.h"

namespace ui {

// The values index the table of looks in CreateControlSkinImage, so their order must match it.
enum TCheckBoxState { cbUnchecked, cbChecked, cbGrayed };

// A box with a tick, and its caption beside it.
class TspSkinCheckBox : public TspSkinCustomButton {
public:
    explicit TspSkinCheckBox(TComponent* owner);

    Property<TCheckBoxState> CheckState{this, cbUnchecked};
    bool Checked() const { return CheckState == cbChecked; }
    // Never gives cbGrayed; that takes setting CheckState itself.
    void SetChecked(bool checked) { CheckState = checked ? cbChecked : cbUnchecked; }

    void Click() override;

protected:
    const TspDataSkinCheckRadioControl* GetSkinData() const override { return Record<TspDataSkinCheckRadioControl>(); }
    void CreateControlDefaultImage(TCanvas& canvas) override;
    void CreateControlSkinImage(TCanvas& canvas) override;

private:
    TRect BoxRect(int size) const;
    void DrawCaption(TCanvas& canvas, int left, const TFont& font) const;
};

}
