#pragma once

#include "platform/ui/draw/image_list.h"
#include "platform/ui/pack/controls/skin_parts.h"

namespace ui {

// What is clicked with the pointer, or with the space bar while it has the focus.
class TspSkinCustomButton : public TspSkinPartsControl {
public:
    explicit TspSkinCustomButton(TComponent* owner);

    bool CanFocused = true; // a click takes the focus

    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    void KeyDown(TKey& key, TShiftState shift) override;
    void KeyUp(TKey& key, TShiftState shift) override;
    void DoEnter() override;
    void DoExit() override;

protected:
    TSkinState State(int part = 0) const override;
    const TspDataSkinButtonControl* GetSkinData() const override { return Record<TspDataSkinButtonControl>(); }

private:
    bool held_by_key_ = false;
};

// Shows a caption, a picture, or both side by side.
class TspSkinButton : public TspSkinCustomButton {
public:
    explicit TspSkinButton(TComponent* owner);

    Property<Ref<TImageList>> ImageList{this, nullptr, &TspSkinButton::ImageListChanged};
    Property<int> ImageIndex{this, -1};
    Property<bool> UseSkinSize{this, true, &TspSkinButton::ChangeSkinData};

protected:
    void CalcSize(int& width, int& height) const override;
    void CreateControlDefaultImage(TCanvas& canvas) override;
    void CreateControlSkinImage(TCanvas& canvas) override;

private:
    void ImageListChanged();
    void DrawContent(TCanvas& canvas, const TRect& rect, const TFont& font) const;
};

}
