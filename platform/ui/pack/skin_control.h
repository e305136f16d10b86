#pragma once
// What gives a control its look from a skin. A control with a kind of record of its own names that kind, and draws
// itself with it or without:
//
//     class TKVZDiskInfoView : public TspSkinCustomControl {
//         const TKVZDiskInfoViewSkinData* GetSkinData() const override { return Record<TKVZDiskInfoViewSkinData>(); }
//         void CreateControlDefaultImage(TCanvas& canvas) override;
//         void CreateControlSkinImage(TCanvas& canvas) override;
//     };

#include "platform/ui/control/win_control.h"
#include "platform/ui/pack/skin_data.h"

namespace ui {

// Gives a control of any base its link to a skin.
template <std::derived_from<TControl> Base>
class Skinned : public Base {
public:
    using Base::Base;

    TspSkinData* SkinData() const { return skin_data_; }
    virtual void SetSkinData(TspSkinData* skin_data)
    {
        if (skin_data == SkinData())
            return;
        Closure<void()> const changed(this, &Skinned::ChangeSkinData);
        if (skin_data_)
            skin_data_->OnChange.Remove(changed);
        skin_data_ = skin_data;
        if (skin_data_)
            skin_data_->OnChange.Add(changed);
        ChangeSkinData();
    }
    // The section of the skin that holds the control's record.
    const std::string& SkinDataName() const { return skin_data_name_; }
    virtual void SetSkinDataName(const std::string& name)
    {
        if (std::exchange(skin_data_name_, name) != name)
            ChangeSkinData();
    }

    // Another record counts from now on, or none. Overriders call the inherited one.
    virtual void ChangeSkinData()
    {
        SetBounds(this->Left(), this->Top(), this->Width(), this->Height());
        this->Invalidate();
    }

    using Base::SetBounds;
    void SetBounds(int left, int top, int width, int height) override
    {
        CalcSize(width, height);
        Base::SetBounds(left, top, width, height);
    }

protected:
    // The control's record, valid until the skin changes. Nothing means the built-in look: without a skin, or where
    // the skin has no record of that kind under the control's name.
    virtual const TspDataSkinControl* GetSkinData() const { return Record<TspDataSkinCustomControl>(); }
    template <class Kind>
    const Kind* Record() const
    {
        return skin_data_ ? skin_data_->template Find<Kind>(skin_data_name_) : nullptr;
    }

    // What the record leaves of a wish for a size: a main piece whose corners meet can't stretch that way.
    virtual void CalcSize(int& width, int& height) const { LimitToPiece(GetSkinData(), width, height); }

    void Paint() override
    {
        if (GetSkinData())
            CreateControlSkinImage(this->canvas_);
        else
            CreateControlDefaultImage(this->canvas_);
    }
    virtual void CreateControlDefaultImage(TCanvas&) { }
    // The inherited one draws the main piece.
    virtual void CreateControlSkinImage(TCanvas& canvas)
    {
        if (auto* record = dynamic_cast<const TspDataSkinCustomControl*>(GetSkinData()))
            DrawSkinRect(canvas, this->ClientRect(), skin_data_->Picture(*record), record->Piece());
    }

private:
    Ref<TspSkinData> skin_data_;
    std::string skin_data_name_;
};

// The frame that a list view of the skin has with the focus, also for others that hold items.
inline void DrawFocusFrame(
    TCanvas& canvas, const TRect& rect, const TspSkinData* skin, const std::string& list_view = "listview")
{
    if (auto* const record = skin ? skin->Find<TspDataSkinListControl>(list_view) : nullptr)
        DrawSkinRect(canvas, rect, skin->Picture(*record), record->Piece(record->FocusRect));
}

class TspSkinCustomControl : public Skinned<TCustomControl> {
public:
    using Skinned::Skinned;

    // The focus shows.
    void DoEnter() override
    {
        Invalidate();
        Skinned::DoEnter();
    }
    void DoExit() override
    {
        Invalidate();
        Skinned::DoExit();
    }
};

using TspGraphicSkinControl = Skinned<TGraphicControl>;

}
