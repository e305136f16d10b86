#pragma once

#include "disctorch/kvz/lists/item_grid.h"
#include "disctorch/kvz/lists/model/check_list_items.h"
#include "disctorch/kvz/lists/scrolled_control.h"

namespace disctorch {

// Texts with a check box each, in one column or in several that scroll sideways. Ticks and selection have nothing to do
// with each other.
class TKVZCheckListBox : public ScrolledControl {
public:
    explicit TKVZCheckListBox(ui::TComponent* owner);

    TCheckListItems Items;

    ui::Property<int> Columns{this, 0, &TKVZCheckListBox::Rearrange}; // 0: one that scrolls down
    ui::Property<int> ItemHeight{this, 13, &TKVZCheckListBox::Rearrange};
    ui::Property<bool> Check{this, true}; // shows the check boxes; hidden ones can be ticked all the same
    ui::Property<ui::TFont> HotFont{this, {}};
    // With MultiSelect each press selects one more, or one less; with ExtendedSelect too that is left to Ctrl and Shift.
    ui::Property<bool> MultiSelect{this, false};
    ui::Property<bool> ExtendedSelect{this, false};
    bool Sorted() const { return Items.Sorted(); }
    void SetSorted(bool sorted);

    ui::Property<ui::TColor>& BorderColor = ColorBorder;
    ui::Property<ui::TColor>& ActBorderColor = ColorBorderActive;
    ui::Property<ui::TColor>& FaceColor = ColorBack;
    ui::Property<ui::TColor>& ActFaceColor = ColorBackActive;
    ui::Property<ui::TColor>& ScrollFaceColor = ColorScrollFace;
    ui::Property<ui::TColor>& ScrollFaceColorEnd = ColorScrollFaceEnd;
    ui::Property<ui::TColor>& ActScrollFaceColor = ColorScrollFaceActive;
    ui::Property<ui::TColor>& ActScrollFaceColorEnd = ColorScrollFaceActiveEnd;
    ui::Property<ui::TColor>& DownScrollFaceColor = ColorScrollFaceDown;
    ui::Property<ui::TColor>& DownScrollFaceColorEnd = ColorScrollFaceDownEnd;

    // The current text, -1 for none. Setting it selects it alone.
    int ItemIndex() const { return current_; }
    void SetItemIndex(int index);

    ui::Closure<void(ui::TComponent* sender, int index)> OnChange; // ticked or no longer
    ui::Closure<void(ui::TComponent* sender, int index, bool selected)> OnSelect;
    // Draws the text's area instead of the control; the canvas has the font ready.
    ui::Closure<void(ui::TCanvas& canvas, int index, const ui::TRect& rect, bool selected)> OnDrawItem;

    void MouseDown(ui::TMouseButton button, ui::TShiftState shift, int x, int y) override;
    void MouseMove(ui::TShiftState shift, int x, int y) override;
    void MouseUp(ui::TMouseButton button, ui::TShiftState shift, int x, int y) override;
    void MouseCancel() override;
    void MouseLeave() override;

protected:
    ScrollRanges Arrange(const ui::TRect& room) override;
    bool UsesKey(ui::TKey key) const override;
    void UseKey(ui::TKey key, ui::TShiftState shift) override;
    void Paint() override;
    void Resize() override;
    void EnabledChanged() override;

private:
    void ListChanged(int index);
    void SelectionChanged(int index, bool selected);
    void TicksChanged(int index);

    bool Toggles() const { return MultiSelect && !ExtendedSelect; }
    bool Extends() const { return MultiSelect && ExtendedSelect; }
    void SelectOnly(int first, int last);
    void ExtendTo(int index, bool keep_others);
    void Choose(int index, ui::TShiftState shift);
    void Drag(int index, ui::TShiftState shift);
    void ScrollPressed(ui::TComponent*);
    int Outside() const;
    int KeyTarget(ui::TKey key);
    void BeginAtCurrent();
    void ScrollToCurrent();

    ui::TPoint FirstCell() const;
    ui::TRect RowsRect() const;
    ui::TRect CheckRect(const ui::TRect& cell) const;
    int ItemAt(int x, int y);
    void PaintItem(int index, const ui::TRect& cell);

    ItemGrid grid_;
    int current_ = 0;
    int anchor_ = 0; // where a range begins
    int hot_ = -1;
    bool pressed_ = false;
    ui::TPoint pointer_;
    ui::TTimer scroll_timer_{this};
};

}
