/*
 * Declares buttons that are clicked with the pointer or with keys and take their look from a skin
 * record. The base class holds the key handling and the typed record; the derived one adds size,
 * picture and caption.
 */
#pragma once

#include "platform/ui/draw/image_list.h"
#include "platform/ui/pack/controls/skin_parts.h"

namespace ui {

// A click with the pointer, the space bar or Enter.
class TspSkinCustomButton : public ButtonControl<TspSkinCustomControl> {
public:
    using ButtonControl::ButtonControl;

    void KeyDown(TKey& key, TShiftState shift) override;

protected:
    const TspDataSkinButtonControl* GetSkinData() const override { return Record<TspDataSkinButtonControl>(); }
};

// Shows a caption, a picture, or both side by side.
class TspSkinButton : public TspSkinCustomButton {
public:
    explicit TspSkinButton(TComponent* owner);

    Property<Ref<TImageList>> ImageList{this, nullptr, &TspSkinButton::ImageListChanged};
    // An index below 0 or past the list's end shows the caption alone.
    Property<int> ImageIndex{this, -1};
    // When false, CalcSize leaves the width and height as they are.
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
