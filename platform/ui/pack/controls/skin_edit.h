#pragma once

#include "platform/ui/pack/skin_control.h"
#include "platform/ui/widgets/edit.h"

namespace ui {

// One line of text to edit.
class TspSkinEdit : public Skinned<TEdit> {
public:
    using Skinned::Skinned;

    void ChangeSkinData() override;

protected:
    const TspDataSkinEditControl* GetSkinData() const override { return Record<TspDataSkinEditControl>(); }
    TRect TextArea() const override;
    void CreateControlDefaultImage(TCanvas&) override { TEdit::Paint(); }
    void CreateControlSkinImage(TCanvas& canvas) override;
};

}
