#pragma once

#include "platform/ui/pack/skin_control.h"
#include "platform/ui/widgets/mask_edit.h"

namespace ui {

// Puts a field for text into a frame of the skin.
template <std::derived_from<TCustomEdit> Base>
class SkinnedEdit : public Skinned<Base> {
public:
    using Skinned<Base>::Skinned;

    Property<bool> UseSkinFont{this, true, &SkinnedEdit::ChangeSkinData};
    Property<bool> UseSkinSize{this, true, &SkinnedEdit::ChangeSkinData};

    void ChangeSkinData() override
    {
        auto* const record = GetSkinData();
        this->BorderStyle = record ? bsNone : bsSingle;
        this->Color = record ? clNone : clWindow;
        // The control's own font waits while the skin's is shown.
        if (own_font_)
            this->Font = *std::exchange(own_font_, std::nullopt);
        if (record && UseSkinFont) {
            own_font_ = this->Font;
            this->Font = TFont(record->Font);
        }
        Skinned<Base>::ChangeSkinData();
    }

protected:
    const TspDataSkinEditControl* GetSkinData() const override
    {
        return this->template Record<TspDataSkinEditControl>();
    }
    void CalcSize(int& width, int& height) const override
    {
        if (UseSkinSize)
            Skinned<Base>::CalcSize(width, height);
    }
    TColor TextColor() const override
    {
        auto* const record = GetSkinData();
        return record && !this->Enabled() ? *record->DisabledFontColor : Base::TextColor();
    }
    TSelectionColors SelectionColors() const override
    {
        return GetSkinData() ? this->SkinData()->SkinColors.Selection() : Base::SelectionColors();
    }
    TRect TextArea() const override
    {
        constexpr int kTextMargin = 6;
        return Base::TextArea().Inset(GetSkinData() ? kTextMargin : 0, 0);
    }
    void CreateControlDefaultImage(TCanvas&) override { Base::Paint(); }
    void CreateControlSkinImage(TCanvas& canvas) override
    {
        auto* const record = GetSkinData();
        const TRect& face = !this->Enabled() ? record->DisabledSkinRect
            : this->Focused()                ? record->ActiveSkinRect
                                             : record->SkinRect;
        DrawSkinRect(canvas, this->ClientRect(), this->SkinData()->Picture(*record), record->Piece(face));
        Base::Paint();
    }

private:
    std::optional<TFont> own_font_;
};

using TspSkinCustomEdit = SkinnedEdit<TEdit>;

class TspSkinEdit : public TspSkinCustomEdit {
public:
    using TspSkinCustomEdit::TspSkinCustomEdit;
};

class TspSkinMaskEdit : public SkinnedEdit<TMaskEdit> {
public:
    using SkinnedEdit::SkinnedEdit;
};

}
