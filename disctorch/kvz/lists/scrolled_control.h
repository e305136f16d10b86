#pragma once
// What list view, tree view and check list box have in common: border, colours, scroll bars inside, keys.

#include "disctorch/kvz/controls/kvzscrollbar.h"
#include "disctorch/kvz/skin/kvzshareimage.h"
#include "platform/ui/core/clock.h"
#include "platform/ui/draw/image_list.h"

namespace disctorch {

class ScrolledControl : public SkinnedControl {
public:
    explicit ScrolledControl(TComponent* owner);

    Property<TKVZBorderStyle> BorderStyle{this, sRect3D, &ScrolledControl::Rearrange};
    Property<bool> ShowBorder{this, true, &ScrolledControl::Rearrange};
    Property<bool> ScrollsVisible{this, true, &ScrolledControl::Rearrange}; // hidden bars scroll all the same
    Property<bool> Gradient{this, false, &ScrolledControl::Rearrange};
    Property<TColor> ColorBorder{this, clBtnShadow, &ScrolledControl::Rearrange};
    Property<TColor> ColorBorderActive{this, cl3DDkShadow, &ScrolledControl::Rearrange};
    Property<TColor> ColorBack{this, clWindow, &ScrolledControl::Rearrange};
    Property<TColor> ColorBackActive{this, clWindow};
    Property<TColor> ColorScrollFace{this, clBtnFace, &ScrolledControl::Rearrange};
    Property<TColor> ColorScrollFaceEnd{this, clBtnShadow, &ScrolledControl::Rearrange};
    Property<TColor> ColorScrollFaceActive{this, clBtnFace, &ScrolledControl::Rearrange};
    Property<TColor> ColorScrollFaceActiveEnd{this, clBtnShadow, &ScrolledControl::Rearrange};
    Property<TColor> ColorScrollFaceDown{this, clBtnFace, &ScrolledControl::Rearrange};
    Property<TColor> ColorScrollFaceDownEnd{this, clBtnShadow, &ScrolledControl::Rearrange};

    Property<Ref<TKVZShareImage>> ShareImage{this, nullptr, &ScrolledControl::ShareImageChanged}; // behind the items

    // Of selected items and their texts; grey while the focus is elsewhere. The skin's are its third and fourth.
    TColor GetHighlightColor() const;
    TColor GetHighlightTextColor() const;

    template <class... Arguments>
    using Event = Closure<void(TComponent* sender, Arguments...)>;
    TKVZShortCutEvent OnShortCut;

    bool WantKey(TKey key, TShiftState shift) override;
    void KeyDown(TKey& key, TShiftState shift) override;
    bool MouseWheel(TShiftState shift, int delta, TPoint place) override;

protected:
    static constexpr TKey kEditKey = VK_F1 + 1;
    static constexpr TKey kRefreshKey = VK_F1 + 4;
    static constexpr int kDragDistance = 3;

    // How much there is and how much fits, in the bar's own unit.
    struct ScrollRange {
        int total = 0;
        int fitting = 0;
        int small_change = 1;
        int large_change = 1;
    };
    struct ScrollRanges {
        ScrollRange vertical;
        ScrollRange horizontal;
    };
    // Lays out the content for this room. It runs before the next picture and before the next answer that depends on
    // it, several times when a bar takes some of the room.
    virtual ScrollRanges Arrange(const TRect& room) = 0;
    virtual void Arranged() { } // what lies over the content can follow it
    void Rearrange();
    void KeepArranged();
    // Which keys the control uses, and what it does with them.
    virtual bool UsesKey(TKey key) const = 0;
    virtual void UseKey(TKey key, TShiftState shift) = 0;
    virtual void Scrolled() { Invalidate(); }
    // For what lies under the pointer; without one the control's own is back.
    void ShowCursor(std::optional<TCursor> cursor = std::nullopt);
    // How far one notch of the wheel scrolls, in the bars' units.
    virtual TSize WheelStep() const { return {1, 1}; }

    TColor BackColor() const { return Active() ? ColorBackActive : ColorBack; }
    TColor LineColor() const { return Active() ? ColorBorderActive : ColorBorder; }

    // Lays out anew whenever the list changes.
    void SetImages(Ref<TImageList>& list, TImageList* images);

    // The room for content: inside the border and beside the bars that are shown.
    TRect ContentRect() const;
    TRect InsideBorder() const;
    // The border, and all inside it in the colour of the background.
    void PaintFrame();
    int CheckBoxSize() const;
    void PaintCheckBox(const TRect& box, bool checked, TColor color, TColor inside);

    // What a skin says about the frame and about check boxes; nothing without a skin.
    virtual const TKVZSkinElement* FrameElement() const { return Element(); }
    virtual int FirstFramePicture() const { return 0; }
    virtual const TKVZSkinElement* CheckElement() const { return nullptr; }
    void DressParts() override { Dress(*v_scroll_, *h_scroll_); }
    void SkinChanged() override;
    virtual int GetHeaderHeight() { return 0; }

    void Resize() override;

    TKVZVScrollBar* const v_scroll_ = new TKVZVScrollBar(this);
    TKVZHScrollBar* const h_scroll_ = new TKVZHScrollBar(this);

private:
    void ShareImageChanged();
    TRect BarsRect() const;
    template <class Bar>
    void SetRange(Bar& bar, const ScrollRange& range);
    void PlaceBars();
    void DressBars();
    void PaintBorder();
    void ScrollChange(TComponent*) { Scrolled(); }

    TCursor own_cursor_ = crDefault;
    TCursor shown_cursor_ = crDefault;
    bool arranged_ = false;
    bool v_shown_ = false;
    bool h_shown_ = false;
};

}
