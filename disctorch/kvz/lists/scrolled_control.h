#pragma once
// What list view, tree view and check list box have in common: border, colours, scroll bars inside, keys.

#include "disctorch/kvz/controls/kvzscrollbar.h"
#include "platform/ui/control/win_control.h"
#include "platform/ui/core/clock.h"

namespace disctorch {

// Asked about a key that the control has no use for: with pass_on the form may take it as a shortcut or for its default
// button.
using TKVZShortCutEvent = ui::Closure<void(ui::TComponent* sender, ui::TKey key, ui::TShiftState shift, bool& pass_on)>;

class ScrolledControl : public ui::TWinControl {
public:
    explicit ScrolledControl(ui::TComponent* owner);

    ui::Property<TKVZBorderStyle> BorderStyle{this, sRect3D, &ScrolledControl::Rearrange};
    ui::Property<bool> ShowBorder{this, true, &ScrolledControl::Rearrange};
    ui::Property<bool> ScrollsVisible{this, true, &ScrolledControl::Rearrange}; // hidden bars scroll all the same
    ui::Property<bool> Gradient{this, false, &ScrolledControl::Rearrange};
    ui::Property<ui::TColor> ColorBorder{this, ui::clBtnShadow, &ScrolledControl::Rearrange};
    ui::Property<ui::TColor> ColorBorderActive{this, ui::cl3DDkShadow, &ScrolledControl::Rearrange};
    ui::Property<ui::TColor> ColorBack{this, ui::clWindow, &ScrolledControl::Rearrange};
    ui::Property<ui::TColor> ColorBackActive{this, ui::clWindow};
    ui::Property<ui::TColor> ColorScrollFace{this, ui::clBtnFace, &ScrolledControl::Rearrange};
    ui::Property<ui::TColor> ColorScrollFaceEnd{this, ui::clBtnShadow, &ScrolledControl::Rearrange};
    ui::Property<ui::TColor> ColorScrollFaceActive{this, ui::clBtnFace, &ScrolledControl::Rearrange};
    ui::Property<ui::TColor> ColorScrollFaceActiveEnd{this, ui::clBtnShadow, &ScrolledControl::Rearrange};
    ui::Property<ui::TColor> ColorScrollFaceDown{this, ui::clBtnFace, &ScrolledControl::Rearrange};
    ui::Property<ui::TColor> ColorScrollFaceDownEnd{this, ui::clBtnShadow, &ScrolledControl::Rearrange};

    TKVZShortCutEvent OnShortCut;

    bool WantKey(ui::TKey key, ui::TShiftState shift) override;
    void KeyDown(ui::TKey& key, ui::TShiftState shift) override;
    void MouseEnter() override;
    void MouseLeave() override;
    void DoEnter() override;
    void DoExit() override;
    bool MouseWheel(ui::TShiftState shift, int delta, ui::TPoint place) override;

protected:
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
    virtual ScrollRanges Arrange(const ui::TRect& room) = 0;
    void Rearrange();
    void KeepArranged();
    // Which keys the control uses, and what it does with them.
    virtual bool UsesKey(ui::TKey key) const = 0;
    virtual void UseKey(ui::TKey key, ui::TShiftState shift) = 0;
    virtual void Scrolled() { Invalidate(); }
    // How far one notch of the wheel scrolls, in the bars' units.
    virtual ui::TSize WheelStep() const { return {1, 1}; }

    bool HasFocus() const { return Enabled() && TabStop && ContainsFocus(); }
    bool Active() const { return HasFocus() || (Enabled() && MouseInside()); }
    ui::TColor BackColor() const { return Active() ? ColorBackActive : ColorBack; }
    ui::TColor LineColor() const { return Active() ? ColorBorderActive : ColorBorder; }

    // The room for content: inside the border and beside the bars that are shown.
    ui::TRect ContentRect() const;
    void PaintBorder();
    static constexpr int kCheckBoxSize = 11;
    void PaintCheckBox(const ui::TRect& box, bool checked, ui::TColor color, ui::TColor inside);

    void Resize() override;

    TKVZVScrollBar* const v_scroll_ = new TKVZVScrollBar(this);
    TKVZHScrollBar* const h_scroll_ = new TKVZHScrollBar(this);

private:
    ui::TRect BarsRect() const;
    template <class Bar>
    void SetRange(Bar& bar, const ScrollRange& range);
    void PlaceBars();
    void DressBars();
    int BorderWidth() const { return !ShowBorder ? 0 : BorderStyle == sRect3D ? 2 : 1; }
    void ScrollChange(ui::TComponent*) { Scrolled(); }

    bool arranged_ = false;
    bool v_shown_ = false;
    bool h_shown_ = false;
};

}
