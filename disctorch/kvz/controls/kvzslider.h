#pragma once

#include "disctorch/kvz/skin/skinned.h"
#include "disctorch/kvz/skin/styles.h"

namespace disctorch {

// A thumb on a line, a bar that fills, or a thumb inside a bar.
enum TKVZSliderType { tSlider, tProgress, tInnerSlider };
enum TKVZOrientation { Horizontal, Vertical };
enum TKVZSliderStyle { bsFlatRect, bsFlatRoundRect, bsRect3DLowered, bsRect3DRaised };

// Shows and sets a value in a range. Upright ones count from the bottom.
class TKVZSlider : public SkinnedControl {
public:
    using SkinnedControl::SkinnedControl;

    Property<TKVZSliderType> Type{this, tSlider, &TKVZSlider::SkinChanged};
    Property<TKVZOrientation> Orientation{this, Horizontal, &TKVZSlider::SkinChanged};
    // Limits that leave no range are refused.
    int MinValue() const { return min_; }
    void SetMinValue(int value);
    int MaxValue() const { return max_; }
    void SetMaxValue(int value);
    int Value() const { return value_; }
    void SetValue(int value);

    TNotifyEvent OnChange;
    TKVZShortCutEvent OnShortCut;

    Property<int> ThumbLength{this, 12}; // without a skin; also of the blocks of a bar
    Property<int> ThumbInterval{this, 2}; // between blocks
    Property<int> LineHeight{this, 6};
    Property<bool> Smooth{this, true}; // a bar without blocks
    Property<bool> NumericValue{this, false}; // in percent, on a bar; else the caption
    Property<bool> Arrows{this, false};
    Property<bool> ThumbLines{this, false};
    Property<TKVZSliderStyle> BorderStyle{this, bsFlatRect};
    Property<bool> Transparent{this, false};
    Property<bool> Gradient{this, false};
    Property<TColor> BackColor{this, clBtnFace}; // when the control doesn't follow its parent's
    Property<TColor> LineColor{this, clBtnFace};
    Property<TColor> LineColorEnd{this, clBtnShadow};
    Property<TColor> ThumbColor{this, clBtnShadow};
    Property<TColor> ThumbColorEnd{this, clBtnFace};
    Property<TColor> BorderColor{this, clBtnShadow};
    // Under the pointer, with the focus, and while it is dragged.
    Property<TColor> ActiveLineColor{this, clBtnFace};
    Property<TColor> ActiveLineColorEnd{this, cl3DDkShadow};
    Property<TColor> ActiveThumbColor{this, cl3DDkShadow};
    Property<TColor> ActiveThumbColorEnd{this, clBtnFace};
    Property<TColor> ActiveBorderColor{this, cl3DDkShadow};

    using TControl::SetBounds;
    void SetBounds(int left, int top, int width, int height) override;
    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseMove(TShiftState shift, int x, int y) override;
    void MouseUp(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseCancel() override { Drop(); }
    bool MouseWheel(TShiftState shift, int delta, TPoint place) override;
    bool WantKey(TKey key, TShiftState shift) override;
    void KeyDown(TKey& key, TShiftState shift) override;

protected:
    std::string ElementName() const override;
    bool Accepts(const TKVZSkinElement& element) const override;
    void SkinChanged() override;
    void Paint() override;

private:
    struct Span {
        int from, to;
    };

    // Lengths count along the slider, from where its least value is.
    bool Upright() const { return Orientation == Vertical; }
    int Length() const { return Upright() ? Height() : Width(); }
    int Thickness() const { return Upright() ? Width() : Height(); }
    int Along(TPoint place) const { return Upright() ? Height() - place.y : place.x; }
    TRect Place(Span along, Span across) const;
    int Margin() const;
    int Thumb() const;
    int Travel() const { return Length() - 2 * Margin() - Thumb(); }
    Span Mark() const; // the thumb, or what is filled
    void PointTo(int along);
    bool UsesKey(TKey key) const;
    void Drop();

    TRect LineRect() const;
    TRect MarkRect() const;
    std::vector<TRect> Blocks() const;

    bool Lit() const { return Active() || dragging_; }
    TColor LitBorder() const { return Lit() ? ActiveBorderColor : BorderColor; }
    void PaintSkin(const TKVZSkinElement& element);
    bool PaintTheme();
    void PaintFlat();
    void PaintPiece(const TRect& rect, TColor from, TColor to, TKVZSliderStyle style);
    void PaintText();
    void PaintGrip();

    int min_ = 0;
    int max_ = 1000;
    int value_ = 0;
    bool dragging_ = false;
    int grip_ = 0; // from the pointer to the middle of the thumb
};

}
