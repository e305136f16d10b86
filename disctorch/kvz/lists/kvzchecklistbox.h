#pragma once

#include "scrolled_control.h"

#include "disctorch/kvz/lists/model/check_list_items.h"
#include "platform/ui/lists/item_grid.h"

namespace disctorch {

// Texts with a check box each, in one column or in several that scroll sideways. Ticks and selection have nothing to do
// with each other.
class TKVZCheckListBox : public ScrolledControl {
public:
    explicit TKVZCheckListBox(TComponent* owner);

    TCheckListItems Items;

    Property<int> Columns{this, 0, &TKVZCheckListBox::BeginAtCurrent}; // 0: one that scrolls down
    Property<int> ItemHeight{this, 13, &TKVZCheckListBox::BeginAtCurrent}; // the least
    // Shows the check boxes; hidden ones can be ticked all the same.
    Property<bool> Check{this, true, &TKVZCheckListBox::Rearrange};
    Property<TFont> HotFont{this, {}, &TKVZCheckListBox::Rearrange};
    // With MultiSelect each press selects one more, or one less; with ExtendedSelect too that is left to Ctrl and
    // Shift.
    Property<bool> MultiSelect{this, false};
    Property<bool> ExtendedSelect{this, false};
    bool Sorted() const { return Items.Sorted(); }
    void SetSorted(bool sorted) { Items.SetSorted(sorted); }

    Property<TColor>& BorderColor = ColorBorder;
    Property<TColor>& ActBorderColor = ColorBorderActive;
    Property<TColor>& FaceColor = ColorBack;
    Property<TColor>& ActFaceColor = ColorBackActive;
    Property<TColor>& ScrollFaceColor = ColorScrollFace;
    Property<TColor>& ScrollFaceColorEnd = ColorScrollFaceEnd;
    Property<TColor>& ActScrollFaceColor = ColorScrollFaceActive;
    Property<TColor>& ActScrollFaceColorEnd = ColorScrollFaceActiveEnd;
    Property<TColor>& DownScrollFaceColor = ColorScrollFaceDown;
    Property<TColor>& DownScrollFaceColorEnd = ColorScrollFaceDownEnd;

    // The current text, -1 for none. Setting it selects it alone.
    int ItemIndex() const { return current_; }
    void SetItemIndex(int index);
    void ClearShiftFlags(); // ends what a press or a held Shift has begun

    Closure<void(TComponent* sender, int index)> OnChange; // ticked or no longer
    Closure<void(TComponent* sender, int index, bool selected)> OnSelect;
    // Draws the text's area instead of the control; the canvas has the font ready.
    Closure<void(TCanvas& canvas, int index, const TRect& rect, bool selected)> OnDrawItem;

    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseMove(TShiftState shift, int x, int y) override;
    void MouseUp(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseCancel() override;
    void MouseLeave() override;
    void KeyUp(TKey& key, TShiftState shift) override;

protected:
    ScrollRanges Arrange(const TRect& room) override;
    bool UsesKey(TKey key) const override;
    void UseKey(TKey key, TShiftState shift) override;
    void Paint() override;
    void Resize() override;
    void FontChanged() override { Rearrange(); }
    void EnabledChanged() override;

    std::string ElementName() const override { return "TKVZCheckListBox"; }
    bool Accepts(const TKVZSkinElement& element) const override { return element.GetLink(0) && element.GetLink(1); }
    const TKVZSkinElement* FrameElement() const override { return Element() ? Element()->GetLink(0) : nullptr; }
    const TKVZSkinElement* CheckElement() const override { return Element() ? Element()->GetLink(1) : nullptr; }
    void SkinChanged() override;

private:
    void ListChanged(int index);
    void TextsMoved(const std::vector<int>& indexes);
    void SelectionChanged(int index, bool selected);
    void TicksChanged(int index);

    bool Toggles() const { return MultiSelect && !ExtendedSelect; }
    bool Extends() const { return MultiSelect && ExtendedSelect; }
    void SelectOnly(int first, int last);
    void ExtendTo(int index);
    void Press(int index, TShiftState shift);
    void MoveTo(int index, TShiftState shift);
    void Drag(int index, TShiftState shift);
    void ScrollPressed(TComponent*);
    int Outside() const;
    void BeginAtCurrent();
    void ScrollToCurrent();

    TPoint FirstCell() const;
    TRect RowsRect() const;
    TRect CheckRect(const TRect& cell) const;
    int ItemAt(int x, int y);
    int RowHeight();
    void PaintItem(int index, const TRect& cell);

    ItemGrid grid_;
    int current_ = 0;
    int last_pressed_ = 0; // without Shift: a press with Shift chooses all from there
    int anchor_ = 0; // where the range begins that is being chosen
    bool choosing_range_ = false; // until Shift is released
    int hot_ = -1;
    bool pressed_ = false;
    TPoint pointer_;
    TTimer scroll_timer_{this};
};

}
