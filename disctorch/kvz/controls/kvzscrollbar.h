#pragma once

#include "disctorch/kvz/skin/skinned.h"
#include "disctorch/kvz/skin/styles.h"
#include "platform/ui/pack/controls/scroll_parts.h"

namespace disctorch {

// Value goes from Min to Max. A skin decides how thick the bar is.
class TKVZScrollBar : public ScrollBarControl<SkinnedControl> {
public:
    TKVZScrollBar(TComponent* owner, TScrollBarKind kind);

    Property<int>& Value = Position;
    Property<int> ThumbSize{this, 10}; // in percent of the track

    Property<TKVZBorderStyle> BorderStyle{this, sRect3D};
    Property<TColor> BackColor{this, clWindow};
    // Active: the pointer is on the bar, or it has the focus. With Gradient faces run to their end colours.
    Property<TColor> BorderColor{this, clBtnShadow};
    Property<TColor> ActBorderColor{this, cl3DDkShadow};
    Property<bool> Gradient{this, false};
    Property<TColor> FaceColor{this, clBtnFace};
    Property<TColor> FaceColorEnd{this, clBtnShadow};
    Property<TColor> ActFaceColor{this, clBtnFace};
    Property<TColor> ActFaceColorEnd{this, clBtnShadow};
    Property<TColor> DownFaceColor{this, clBtnFace};
    Property<TColor> DownFaceColorEnd{this, clBtnShadow};

    int ArrowLength() const override;
    using TControl::SetBounds;
    void SetBounds(int left, int top, int width, int height) override;

    bool Has(TPoint point) const override
    {
        return ScrollBarControl::Has(point) && (Element() || !IsCutOff(point, ClientRect(), BorderStyle));
    }
    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    bool MouseWheel(TShiftState shift, int delta, TPoint place) override;

protected:
    bool Accepts(const TKVZSkinElement& element) const override;
    void SkinChanged() override;
    int ThumbLength(int track) const override;
    void MinChanged() override;
    bool Presses(TMouseButton) const override { return true; }
    bool Repeats(int part) const override;
    TSkinState State(int part) const override;
    void Paint() override;

private:
    static bool IsArrow(int part) { return part == kArrowBack || part == kArrowOn; }
    void PaintSkin(const SkinPictures& pictures);
    bool PaintTheme();
    void PaintFlat();
    void PaintPart(int part);
};

class TKVZHScrollBar : public TKVZScrollBar {
public:
    explicit TKVZHScrollBar(TComponent* owner) : TKVZScrollBar(owner, sbHorizontal) { }

protected:
    std::string ElementName() const override { return "TKVZHScrollBar"; }
};

class TKVZVScrollBar : public TKVZScrollBar {
public:
    explicit TKVZVScrollBar(TComponent* owner) : TKVZScrollBar(owner, sbVertical) { }

protected:
    std::string ElementName() const override { return "TKVZVScrollBar"; }
};

}
