#pragma once

#include "skinned_button.h"

#include "disctorch/kvz/skin/styles.h"
#include "platform/ui/draw/image_list.h"

namespace disctorch {

// Checks stay down until they are clicked again. Hot lights show their face only while the pointer is on them.
enum TKVZButtonStyle { bsButton, bsChecks, bsChecksHotlight, bsHotlight };

// A button with a caption, a picture, or both. Enter clicks it.
class TKVZButton : public SkinnedButton {
public:
    using SkinnedButton::SkinnedButton;

    Property<TKVZButtonStyle> ButtonStyle{this, bsButton};
    // Only for styles that stay down.
    bool Down() const { return StaysDown() && down_; }
    void SetDown(bool down);

    // Content. Where the caption is above or below the picture it may have two lines.
    Property<int> ImageIndex{this, -1};
    Property<Ref<TImageList>> ImageList{this, nullptr, &TKVZButton::ImagesChanged};
    Property<Ref<TImageList>> HotImageList{this, nullptr, &TKVZButton::ImagesChanged}; // also while it is down
    Property<Ref<TImageList>> DisImageList{this, nullptr, &TKVZButton::ImagesChanged}; // else a grey picture is shown
    // Grey masks of the pictures, for soft edges: white shows all.
    Property<Ref<TImageList>> MaskImageList{this, nullptr, &TKVZButton::ImagesChanged};
    Property<Ref<TImageList>> MaskImageListHot{this, nullptr, &TKVZButton::ImagesChanged};
    Property<TKVZPositionImage> PositionImage{this, sLeft};
    Property<int> Margin{this, -1}; // on the picture's side; -1 centres the content
    Property<int> SizeSeparator{this, 0}; // between picture and caption; -1 spreads them

    Property<bool> SkinRegion{this, false, &TKVZButton::TakeShape}; // has the shape of its skin's frame

    // Look without a skin.
    Property<TKVZBorderStyle> Style{this, sRect3D};
    Property<bool> Transparent{this, false};
    Property<bool> Gradient{this, false};
    Property<TColor> FaceColor{this, clBtnFace};
    Property<TColor> ActiveFaceColor{this, clBtnFace};
    Property<TColor> DownFaceColor{this, clBtnFace};
    Property<TColor> EndFaceColor{this, clBtnFace};
    Property<TColor> EndActiveFaceColor{this, clBtnFace};
    Property<TColor> EndDownFaceColor{this, clBtnFace};
    Property<TColor> BorderColor{this, clBtnShadow};
    Property<TColor> ActiveBorderColor{this, clBtnShadow};
    Property<TColor> DownBorderColor{this, cl3DDkShadow};

    bool Has(TPoint point) const override;
    void Click() override;
    bool ContextMenu(TPoint) override { return true; } // none
    bool WantKey(TKey key, TShiftState) override { return key == HoldKey(); }
    bool DialogChar(std::string_view letter) override;

protected:
    std::string ElementName() const override { return "TKVZButton"; }
    bool Accepts(const TKVZSkinElement& element) const override;
    void SkinChanged() override;
    void Resize() override;
    TKey HoldKey() const override { return VK_RETURN; }
    TSkinState State(int part = 0) const override;
    void Paint() override;
    TColor TextColor() const;

private:
    bool StaysDown() const { return ButtonStyle == bsChecks || ButtonStyle == bsChecksHotlight; }
    bool HasFace() const;
    void ImagesChanged();
    void TakeShape();

    struct Content {
        TRect image, caption;
    };
    Content Layout() const;
    std::string CaptionLines() const;
    void PaintSkin(const TKVZSkinElement& element);
    void PaintFlat();
    void PaintBorder();
    void PaintContent(TPoint shift, TColor text, TColor embossing);
    void PaintImage(TPoint place);

    bool down_ = false;
};

}
