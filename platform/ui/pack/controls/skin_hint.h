#pragma once

#include "platform/ui/control/hints.h"
#include "platform/ui/pack/skin_control.h"

namespace ui {

// Shows a text beside what it is about. With Hints::SetWindow it becomes the window for all hints.
class TspSkinHintWindow : public Skinned<TTipWindow> {
public:
    explicit TspSkinHintWindow(TComponent* owner) : Skinned(owner) { SetSkinDataName("hint"); }

    void ChangeSkinData() override;

protected:
    const TspDataSkinButtonControl* GetSkinData() const override { return Record<TspDataSkinButtonControl>(); }
    void CreateControlDefaultImage(TCanvas&) override { TTipWindow::Paint(); }
    void CreateControlSkinImage(TCanvas& canvas) override;
};

}
