#pragma once

#include "platform/ui/pack/controls/skin_button.h"
#include "platform/ui/widgets/mask_edit.h"

namespace ui {

// A field for text in a frame of the skin.
class TspSkinCustomEdit : public Skinned<TMaskEdit> {
public:
    using Skinned::Skinned;

    Property<bool> UseSkinFont{this, true, &TspSkinCustomEdit::ChangeSkinData};
    Property<bool> UseSkinSize{this, true, &TspSkinCustomEdit::ChangeSkinData};
    Property<TAlignment> Alignment{this, taLeftJustify, &TspSkinCustomEdit::LayOut}; // of a text that is not too long
    // At the right end, such as for a dialog that finds the text.
    Property<bool> ButtonMode{this, false, &TspSkinCustomEdit::ButtonModeChanged};
    TNotifyEvent OnButtonClick;

    void ChangeSkinData() override;

protected:
    const TspDataSkinEditControl* GetSkinData() const override { return Record<TspDataSkinEditControl>(); }
    void CalcSize(int& width, int& height) const override;
    TColor TextColor() const override;
    TSelectionColors SelectionColors() const override;
    TRect TextArea() const override;
    int RoomBefore(int room) const override;
    void CreateControlDefaultImage(TCanvas&) override { TMaskEdit::Paint(); }
    void CreateControlSkinImage(TCanvas& canvas) override;
    void Resize() override;
    void EnabledChanged() override;

private:
    void ButtonModeChanged();
    TRect ButtonPlace() const;

    std::optional<TFont> own_font_;
    Ref<TspSkinButton> button_;
};

class TspSkinEdit : public TspSkinCustomEdit {
public:
    using TspSkinCustomEdit::TspSkinCustomEdit;
};

class TspSkinMaskEdit : public TspSkinCustomEdit {
public:
    using TspSkinCustomEdit::TspSkinCustomEdit;
};

}
