/*
 * Shows texts, with check boxes if wanted, in one list that scrolls up and down or in columns that
 * scroll sideways, and lets pointer and keys select and tick them. Arrange sets up the grid that
 * painting, scrolling and input read, so methods such as Paint and ItemAt call KeepArranged first.
 * Selecting works from current_, the text in hand, anchor_, the fixed end of a range, and
 * last_pressed_, where a press with Shift begins. The items report changes through the handlers
 * set in the constructor, which bring the display up to date.
 */
#include "kvzchecklistbox.h"

#include "platform/ui/lists/list_keys.h"

namespace disctorch {

TKVZCheckListBox::TKVZCheckListBox(TComponent* owner) : ScrolledControl(owner)
{
    Constraints = {26, 16};
    Items.OnListChange = {this, &TKVZCheckListBox::ListChanged};
    Items.OnMove = {this, &TKVZCheckListBox::TextsMoved};
    Items.OnSelectChange = {this, &TKVZCheckListBox::SelectionChanged};
    Items.OnCheckChange = {this, &TKVZCheckListBox::TicksChanged};
    scroll_timer_.SetEnabled(false);
    scroll_timer_.OnTimer = {this, &TKVZCheckListBox::ScrollPressed};
}

void TKVZCheckListBox::ListChanged(int index)
{
    if (index == TCheckListItems::kReplaced)
        current_ = anchor_ = last_pressed_ = 0;
    BeginAtCurrent();
}

// The current text stays the same one; after a deleted one it is the first.
void TKVZCheckListBox::TextsMoved(const std::vector<int>& indexes)
{
    // An entry gives the new place of the text that was at that index. With -1, 0, 1 the first
    // text is gone: a mark at 2 goes to 1, and one at 0 stays at 0. A mark of -1 is left alone.
    for (int* index : {&current_, &anchor_, &last_pressed_})
        if (*index >= 0 && *index < static_cast<int>(indexes.size()))
            *index = std::max(indexes[*index], 0);
    Invalidate();
}

void TKVZCheckListBox::SelectionChanged(int index, bool selected)
{
    Invalidate();
    OnSelect(this, index, selected);
}

void TKVZCheckListBox::TicksChanged(int index)
{
    Invalidate();
    OnChange(this, index);
}

void TKVZCheckListBox::EnabledChanged()
{
    if (!Enabled())
        current_ = -1;
    ScrolledControl::EnabledChanged();
}

// Layout.

int TKVZCheckListBox::RowHeight()
{
    int height = std::max({*ItemHeight, Check ? CheckBoxSize() + 1 : 0, 1});
    // Both fonts are measured, so a row has room for its text when the pointer makes it hot.
    for (const TFont& font : {*Font, *HotFont}) {
        canvas_.Font = font;
        height = std::max(height, canvas_.TextHeight("") - 1); // letters don't fill the last line of pixels
    }
    return height;
}

ScrolledControl::ScrollRanges TKVZCheckListBox::Arrange(const TRect& room)
{
    int const height = RowHeight();
    // A room of 200 by 100 with rows of 16 holds 6 rows. With 3 columns, 20 items make 4 lines of
    // up to 6, and the horizontal bar runs over these lines with a page of 3. With 0 columns an
    // item is a line of its own and the vertical bar is used.
    int const rows = std::max(room.Height() / height, 1);
    int const columns = std::clamp<int>(Columns, 0, std::max(room.Width(), 1));
    grid_ = {};
    grid_.count = Items.Count();
    grid_.down = columns > 0;
    grid_.per_line = grid_.down ? rows : 1;
    grid_.cell = {std::max(room.Width() / std::max(columns, 1), 1), height};
    if (grid_.down)
        return {{}, {grid_.Lines(), columns, 1, columns}};
    return {{grid_.count, rows, 1, rows}, {}};
}

void TKVZCheckListBox::Resize()
{
    ScrolledControl::Resize();
    BeginAtCurrent();
}

// Lays out anew, with the current text at the beginning as far as there are others behind it.
void TKVZCheckListBox::BeginAtCurrent()
{
    Rearrange();
    KeepArranged();
    int const line = std::max(current_, 0) / grid_.per_line;
    v_scroll_->Value = line;
    h_scroll_->Value = line;
}

void TKVZCheckListBox::ScrollToCurrent()
{
    KeepArranged();
    int const line = std::max(current_, 0) / grid_.per_line;
    auto const scroll = [line](auto& bar, int fitting) {
        bar.Value = std::clamp<int>(bar.Value, line - fitting + 1, line);
    };
    scroll(*v_scroll_, std::max(RowsRect().Height() / grid_.cell.height, 1));
    scroll(*h_scroll_, std::max(RowsRect().Width() / grid_.cell.width, 1));
}

TPoint TKVZCheckListBox::FirstCell() const
{
    return ContentRect().TopLeft() - TPoint{h_scroll_->Value * grid_.cell.width, v_scroll_->Value * grid_.cell.height};
}

// Only whole rows are shown.
TRect TKVZCheckListBox::RowsRect() const
{
    TRect rect = ContentRect();
    // A height of 100 with rows of 16 gives 96. One row remains even where it doesn't fit.
    rect.bottom = rect.top + std::max(rect.Height() / grid_.cell.height, 1) * grid_.cell.height;
    return rect;
}

TRect TKVZCheckListBox::CheckRect(const TRect& cell) const
{
    int const size = CheckBoxSize();
    return TRect::At({cell.left + 2, cell.top + (cell.Height() - size) / 2}, {size, size});
}

int TKVZCheckListBox::ItemAt(int x, int y)
{
    KeepArranged();
    return RowsRect().Has({x, y}) ? grid_.At(TPoint{x, y} - FirstCell()) : -1;
}

// Painting.

void TKVZCheckListBox::Paint()
{
    KeepArranged();
    TRect const room = RowsRect();
    PaintFrame();
    {
        TCanvasPart const part(canvas_, room);
        TPoint const first = FirstCell() - room.TopLeft();
        for (int index : grid_.In(TRect::At(TPoint() - first, room.Size())))
            PaintItem(index, grid_.CellOf(index).Moved(first));
    }
}

void TKVZCheckListBox::PaintItem(int index, const TRect& cell)
{
    bool const selected = Items.Selected(index);
    canvas_.Font = index == hot_ && !selected ? HotFont : Font;
    if (!Enabled())
        canvas_.Font.color = clGrayText;
    TRect text = cell;
    // The box is drawn before the highlight changes the font colour, so it keeps the colour of
    // unselected text.
    if (Check) {
        PaintCheckBox(CheckRect(cell), Items.Checked(index), canvas_.Font.color, BackColor());
        text.left += CheckBoxSize() + 4;
    }
    if (selected) {
        canvas_.FillRect(text, Element() ? Element()->GetColor(0) : clHighlight);
        canvas_.Font.color = Element() ? Element()->GetColor(1) : clHighlightText;
    }
    if (OnDrawItem) {
        // The handler draws the text and any focus mark itself; background and box are done by
        // now.
        OnDrawItem(canvas_, index, text, selected);
        return;
    }
    canvas_.TextRect({text.left + 2, text.top, text.right, text.bottom}, Items[index], {.vertical = taVerticalCenter});
    if (index == current_)
        canvas_.FocusRect(text);
}

void TKVZCheckListBox::SkinChanged()
{
    TakeSkinFonts(HotFont);
    ScrolledControl::SkinChanged();
}

// Selection.

void TKVZCheckListBox::SetItemIndex(int index)
{
    // An index out of range becomes -1, for which SelectOnly clears the selection and the list
    // scrolls to its beginning.
    current_ = index >= 0 && index < Items.Count() ? index : -1;
    SelectOnly(current_, current_);
    ScrollToCurrent();
    Invalidate();
}

// With first behind last, as in 0 and -1, the whole selection is cleared. Texts within the range
// aren't deselected on the way.
void TKVZCheckListBox::SelectOnly(int first, int last)
{
    for (int i = 0; i < Items.Count(); i++)
        if (i < first || i > last)
            Items.SetSelected(i, false);
    for (int i = std::max(first, 0); i <= last; i++)
        Items.SetSelected(i, true);
}

// From the anchor to here, instead of to the current text. Others stay as they are.
void TKVZCheckListBox::ExtendTo(int index)
{
    // Needs the old current_, which MoveTo changes afterwards. With the anchor at 3, a move from 7
    // to 5 deselects 6 and 7; one from 5 to 1 deselects 4 and 5 and selects 1 to 3.
    auto const [first, last] = std::minmax({anchor_, index});
    auto const [old_first, old_last] = std::minmax({anchor_, current_});
    for (int i = old_first; i <= old_last; i++)
        if (i < first || i > last)
            Items.SetSelected(i, false);
    for (int i = first; i <= last; i++)
        Items.SetSelected(i, true);
}

void TKVZCheckListBox::Press(int index, TShiftState shift)
{
    choosing_range_ = Extends() && shift.Has(ssShift);
    // A release with Shift held doesn't move last_pressed_, so ranges swing round one place: after
    // a plain press at 2, Shift at 5 chooses 2 to 5, and then Shift at 1 chooses 1 to 2.
    anchor_ = choosing_range_ ? last_pressed_ : index;
    auto const [first, last] = std::minmax({anchor_, index});
    if (choosing_range_ && shift.Has(ssCtrl))
        for (int i = first; i <= last; i++)
            Items.SetSelected(i, true);
    else if (Toggles() || (Extends() && shift.Has(ssCtrl)))
        Items.ToggleSelected(index);
    else
        SelectOnly(first, last);
    current_ = index;
}

// By a key.
void TKVZCheckListBox::MoveTo(int index, TShiftState shift)
{
    bool const range = Extends() && shift.Has(ssShift);
    // The first move with Shift fixes the anchor at the current text; later ones keep it until the
    // range ends, as at the release of Shift.
    if (range && !choosing_range_) {
        anchor_ = std::max(current_, 0);
        if (!shift.Has(ssCtrl))
            SelectOnly(anchor_, anchor_);
    }
    choosing_range_ = range;
    // In a multiple selection, Ctrl without Shift moves the current text and leaves the selection
    // as it is.
    if (range)
        ExtendTo(index);
    else if (!MultiSelect || (Extends() && !shift.Has(ssCtrl)))
        SelectOnly(index, index);
    if (std::exchange(current_, index) != index)
        Invalidate();
}

void TKVZCheckListBox::ClearShiftFlags()
{
    choosing_range_ = false;
    MouseCancel();
}

// Pointer.

void TKVZCheckListBox::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    ScrolledControl::MouseDown(button, shift, x, y);
    if (button != mbLeft)
        return;
    // The second press of a double click selects and ticks nothing here and begins no drag.
    if (shift.Has(ssDouble)) {
        OnDblClick(this);
        return;
    }
    if (TabStop)
        SetFocus();
    int const index = ItemAt(x, y);
    if (index < 0) {
        if (ContentRect().Has({x, y}))
            SelectOnly(0, -1);
        return;
    }
    pressed_ = true;
    TRect const check = CheckRect(grid_.CellOf(index).Moved(FirstCell()));
    if (x >= check.left && x < check.right)
        Items.ToggleChecked(index);
    Press(index, shift);
    Invalidate();
}

void TKVZCheckListBox::MouseMove(TShiftState shift, int x, int y)
{
    // Kept for the timer too, which scrolls by it while the pointer rests.
    pointer_ = {x, y};
    int const index = ItemAt(x, y);
    hot_ = pressed_ ? -1 : index;
    Invalidate();
    if (pressed_)
        Drag(index, shift);
    ScrolledControl::MouseMove(shift, x, y);
}

// With Ctrl the texts on the way become as the first one is; else a drag chooses as presses with Shift do.
void TKVZCheckListBox::Drag(int index, TShiftState shift)
{
    // Outside, the list moves once at this call and then by the timer, faster the further out the
    // pointer is: 1 pixel gives an interval of 192, 30 give 25. Back inside, the timer stays off.
    int const outside = Outside();
    scroll_timer_.SetEnabled(false);
    if (outside > 0) {
        ScrollPressed(nullptr);
        scroll_timer_.SetInterval(std::max(2500 / (outside * 3 + 10), 1));
        scroll_timer_.SetEnabled(true);
    }
    if (index < 0 || index == current_)
        return;
    if (Extends() && shift.Has(ssCtrl))
        Items.SetSelected(index, Items.Selected(anchor_));
    else if (Extends())
        SelectOnly(std::min(anchor_, index), std::max(anchor_, index));
    else if (!MultiSelect)
        SelectOnly(index, index);
    current_ = index;
}

// How far the pointer is beyond the texts, in the direction in which they scroll.
int TKVZCheckListBox::Outside() const
{
    // Negative inside: in a room from 0 to 96, a pointer at 100 gives 4 and one at 40 gives -40.
    TRect const room = RowsRect();
    return grid_.down ? std::max(room.left - pointer_.x, pointer_.x - room.right)
                      : std::max(room.top - pointer_.y, pointer_.y - room.bottom);
}

void TKVZCheckListBox::ScrollPressed(TComponent*)
{
    TRect const room = RowsRect();
    bool const back = grid_.down ? pointer_.x < room.left : pointer_.y < room.top;
    TKey const key = grid_.down ? (back ? VK_LEFT : VK_RIGHT) : back ? VK_UP : VK_DOWN;
    // Set so that MoveTo keeps the anchor of the press instead of taking the current text, and put
    // back afterwards because MoveTo writes it too.
    bool const choosing_range = std::exchange(choosing_range_, true);
    UseKey(key, {ssShift, ssCtrl});
    choosing_range_ = choosing_range;
}

void TKVZCheckListBox::MouseUp(TMouseButton button, TShiftState shift, int x, int y)
{
    ScrolledControl::MouseUp(button, shift, x, y);
    if (!shift.Has(ssShift))
        last_pressed_ = std::max(current_, 0);
    Click();
    MouseCancel();
}

void TKVZCheckListBox::MouseCancel()
{
    pressed_ = false;
    // Without this the list would go on scrolling after the release.
    scroll_timer_.SetEnabled(false);
    Invalidate();
}

void TKVZCheckListBox::MouseLeave()
{
    hot_ = -1;
    ScrolledControl::MouseLeave();
}

// Keys.

bool TKVZCheckListBox::UsesKey(TKey key) const
{
    // The codes from VK_PRIOR to VK_DOWN run on without a gap: both page keys, End, Home and the
    // four arrows.
    return key == VK_SPACE || (key >= VK_PRIOR && key <= VK_DOWN);
}

void TKVZCheckListBox::UseKey(TKey key, TShiftState shift)
{
    if (Items.Count() == 0)
        return;
    if (key == VK_SPACE) {
        Items.ToggleChecked(current_);
        if (Toggles())
            Items.ToggleSelected(current_);
        ScrollToCurrent();
        return;
    }
    KeepArranged();
    int const page = RowsRect().Height() / grid_.cell.height;
    if (auto const target = ItemForKey(key, current_, Items.Count(), {page, 1, page})) {
        // Has to come before ScrollToCurrent, which goes by current_.
        MoveTo(*target, shift);
        ScrollToCurrent();
        std::string code(1, static_cast<char>(key));
        OnKeyPress(this, code);
    }
}

void TKVZCheckListBox::KeyUp(TKey& key, TShiftState shift)
{
    // The next move with Shift then starts a new range at the current text.
    if (key == VK_SHIFT)
        choosing_range_ = false;
    ScrolledControl::KeyUp(key, shift);
}

}
