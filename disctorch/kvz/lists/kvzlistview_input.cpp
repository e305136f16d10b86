/*
 * Turns mouse and keys into changes of focus, selection, ticks, column widths and edits. MouseDown
 * records what was hit, MouseMove sizes a column or stretches the rubber band, and MouseUp applies
 * the band, chooses an item whose choice was put off or starts the timer for an edit; MouseCancel
 * clears what a press has begun. Presses and keys meet in Choose, and MoveAnchor has to run before
 * it, so that a range made with Shift starts from the old focus.
 */
#include "kvzlistview.h"

#include "platform/ui/lists/list_keys.h"

#include <iterator>

namespace disctorch {
namespace {

bool IsTiny(const TRect& band)
{
    // Band() counts both end pixels, so moving up to 3 pixels each way gives a size of 4 and still
    // selects nothing.
    return band.Width() <= 4 && band.Height() <= 4;
}

}

// Pointer.

void TKVZListView::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    // Read before SetFocus changes it: a click that merely brings the focus here, or ends an edit,
    // must not begin an edit when released.
    bool const had_focus = HasFocus() && !IsEditing();
    if (TabStop)
        SetFocus();
    edit_timer_.SetEnabled(false);
    if (button == mbMiddle)
        return;
    if (button == mbLeft && shift.Has(ssDouble)) {
        DoubleClick(x, y);
        return;
    }
    Hit const hit = GetHit(x, y);
    clicked_ = Items[hit.index];
    edit_armed_ = false;
    if (PressHeader(x, y))
        return;
    // One that reaches out of a narrow column is not seen there.
    if (hit.part == hpCheckBox && hit.column <= 0) {
        ToggleCheck(hit.index);
        return;
    }
    // Judged before PressItem moves the focus or the selection, so only a second click on an item
    // that was already chosen can lead to an edit.
    edit_armed_ = had_focus && clicked_ && clicked_ == focused_ && clicked_->Selected();
    MoveAnchor(shift);
    if (clicked_)
        PressItem(hit.index, shift);
    else if (MultiSelect)
        PressNothing(button, shift, x, y);
    if (clicked_ && button == mbLeft && DragMode == dmAutomatic)
        BeginDrag(false, kDragDistance);
    if (clicked_ || ViewStyle != vsReport)
        ScrolledControl::MouseDown(button, shift, x, y);
}

bool TKVZListView::PressHeader(int x, int y)
{
    KeepArranged();
    if (!HeaderRect().Has({x, y}))
        return false;
    // An edge goes before a click: a press near one sizes that column and does not raise
    // OnColumnClick.
    sizing_column_ = EdgeAt(x, y);
    if (sizing_column_ >= 0 || !ColumnClick)
        return true;
    for (int i = 0; i < Columns.Count(); i++)
        if (ColumnRect(i).Moved(FirstCell().x, HeaderRect().top).Has({x, y})) {
            pressed_column_ = i;
            Invalidate();
            OnColumnClick(this, Columns[i]);
            break;
        }
    return true;
}

// A selected item is chosen when it is released, so that a drag can take all that are selected.
void TKVZListView::PressItem(int index, TShiftState shift)
{
    bool const ctrl = MultiSelect && shift.Has(ssCtrl);
    bool const range = MultiSelect && shift.Has(ssShift);
    if (clicked_->Selected() && !ctrl && !range) {
        pending_ = clicked_;
        return;
    }
    // Noted before Choose. With Ctrl alone Choose only moves the focus, and the selection is
    // turned over afterwards.
    bool const selected = clicked_->Selected();
    // Shift finds no anchor when nothing had the focus; the item then gets the focus without being
    // selected, and can be the anchor of the next range.
    if (range && !ctrl && !anchor_)
        Focus(index);
    else
        Choose(index, shift);
    if (ctrl && !range)
        Select(index, !selected);
}

void TKVZListView::PressNothing(TMouseButton button, TShiftState shift, int x, int y)
{
    if ((shift & TShiftState{ssShift, ssCtrl}).Empty())
        SelectRange(0, -1, false);
    if (button != mbLeft || Items.Count() == 0)
        return;
    // The end is kept in the control's coordinates, the start in the content's. With the first
    // cell at y -100, a press at 30 starts at 130; if the content scrolls by 50 more under a
    // resting pointer, the band reaches from 130 to 180.
    band_end_ = {x, y};
    band_start_ = band_end_ - FirstCell();
    Invalidate();
}

void TKVZListView::DoubleClick(int x, int y)
{
    edit_armed_ = false;
    if (int const column = EdgeAt(x, y); column >= 0)
        FitColumn(column);
    OnDblClick(this);
}

void TKVZListView::MouseMove(TShiftState shift, int x, int y)
{
    ScrolledControl::MouseMove(shift, x, y);
    if (sizing_column_ >= 0)
        SizeColumn(x);
    else if (band_start_)
        MoveBand(shift, x, y);
    else
        SetHot(GetHit(x, y));
    bool const over_edge = sizing_column_ >= 0 || EdgeAt(x, y) >= 0;
    if (over_edge)
        ShowCursor(crHSplit);
    else if (HotTrack && hot_.index >= 0)
        ShowCursor(HotCursor);
    else
        ShowCursor();
}

void TKVZListView::SetHot(const Hit& hit)
{
    // Only HotTrack needs repainting, but the hit is kept in any case, because HintShow reads it.
    if (HotTrack && hit.index != hot_.index)
        Invalidate();
    hot_ = hit;
}

void TKVZListView::SizeColumn(int x)
{
    int width = x - FirstCell().x - ColumnRect(sizing_column_).left;
    if (width <= LeastWidth(sizing_column_))
        return;
    TKVZListColumn* const column = Columns[sizing_column_];
    OnColumnSizing(this, column, width);
    // The listener may have refused the width or removed the column, so the column is looked up
    // again before it is used.
    if (width != -1 && Columns.IndexOf(column) >= 0)
        column->SetWidth(width);
}

// The rubber band. It starts on the content and goes with it when that is scrolled.

TRect TKVZListView::Band() const
{
    TPoint const end = band_end_ - FirstCell();
    auto const [left, right] = std::minmax(band_start_->x, end.x);
    auto const [top, bottom] = std::minmax(band_start_->y, end.y);
    return {left, top, right + 1, bottom + 1};
}

bool TKVZListView::InBand(int index) const
{
    if (!band_start_ || IsTiny(Band()))
        return false;
    TRect cell = grid_.CellOf(index);
    // A band that touches just the lowest strip of an icon's cell does not take it; in a table
    // without RowSelect only the first column counts.
    if (ShowsIcons())
        cell.bottom -= Pictures() ? 24 : 4;
    else if (ViewStyle == vsReport && !RowSelect)
        cell.right = ColumnRect(0).right;
    return !(cell & Band()).Empty();
}

// Outside the control the content scrolls towards the pointer, the faster the farther it is.
void TKVZListView::MoveBand(TShiftState shift, int x, int y)
{
    band_end_ = {x, y};
    band_toggles_ = shift.Has(ssCtrl);
    Invalidate();
    int const place = ViewStyle == vsList ? x : y;
    int const end = ViewStyle == vsList ? Width() : Height();
    // Negative inside the control, otherwise how far the pointer is beyond it: with a height of
    // 300, y 340 gives 40, y -10 gives 10 and y 150 gives -150.
    int const distance = std::max(-place, place - end);
    band_timer_.SetEnabled(false);
    if (distance < 0)
        return;
    ScrollBand(nullptr);
    // A distance of 0 scrolls every 250 ms, 40 every 19 ms. From 831 on the division gives 0,
    // which is raised to 1.
    band_timer_.SetInterval(std::max(2500 / (10 + 3 * distance), 1));
    band_timer_.SetEnabled(true);
}

void TKVZListView::ScrollBand(TComponent*)
{
    if (ViewStyle == vsList)
        h_scroll_->Value = h_scroll_->Value + (band_end_.x <= 0 ? -1 : 1);
    else
        v_scroll_->Value = v_scroll_->Value + (band_end_.y <= 0 ? -1 : 1) * grid_.cell.height;
}

void TKVZListView::ApplyBand()
{
    std::vector<int> inside;
    // Collected before the band is reset, as InBand is false without one, and before Select calls
    // listeners that may change the list.
    std::ranges::copy_if(grid_.In(Band()), std::back_inserter(inside), [this](int index) { return InBand(index); });
    band_start_.reset();
    for (int index : inside)
        if (TKVZListItem* const item = Items[index])
            Select(index, !(band_toggles_ && item->Selected()));
}

void TKVZListView::MouseUp(TMouseButton button, TShiftState shift, int x, int y)
{
    // Taken before MouseCancel clears it. After a press with the right button in a MultiSelect
    // list, or with PrepareToDrag, the others stay selected.
    TKVZListItem* const pending = PrepareToDrag || (MultiSelect && button == mbRight) ? nullptr : pending_;
    Ref<TKVZListItem> const clicked = clicked_;
    bool const had_band = band_start_.has_value();
    if (had_band)
        ApplyBand();
    MouseCancel();
    if (pending && Items.IndexOf(pending) >= 0)
        Choose(pending->Index(), {});

    Hit const hit = GetHit(x, y);
    bool const plain = (shift & TShiftState{ssShift, ssCtrl}).Empty();
    // The edit waits for the timer, so that a second press, a key or scrolling can still call it
    // off.
    if (button == mbLeft && edit_armed_ && plain && !ReadOnly && hit.part == hpCaption && hit.index == ItemIndex())
        edit_timer_.SetEnabled(true);
    ScrolledControl::MouseUp(button, shift, x, y);
    if (!ContentRect().Has({x, y}))
        return;
    // A click on an item needs the press and the release on the same one.
    if (clicked && Items[hit.index] == clicked)
        OnItemClick(this, hit.index);
    Click();
}

void TKVZListView::MouseCancel()
{
    // edit_armed_ is left alone here, because MouseUp still reads it after this call.
    pending_ = nullptr;
    clicked_ = nullptr;
    band_start_.reset();
    band_timer_.SetEnabled(false);
    sizing_column_ = -1;
    pressed_column_ = -1;
    Invalidate();
}

// Once somebody comes, the first item is where keys and ranges begin.
void TKVZListView::BeginAtFirst()
{
    if (!focused_)
        focused_ = Items[0];
}

void TKVZListView::MouseEnter()
{
    BeginAtFirst();
    ScrolledControl::MouseEnter();
}

void TKVZListView::MouseLeave()
{
    ShowCursor();
    hot_ = {};
    ScrolledControl::MouseLeave();
}

void TKVZListView::DoEnter()
{
    BeginAtFirst();
    ScrolledControl::DoEnter();
}

void TKVZListView::DoExit()
{
    edit_timer_.SetEnabled(false);
    // The release of Shift may go to another control, so KeyUp cannot be relied on to end the
    // range.
    anchor_ = nullptr;
    ScrolledControl::DoExit();
}

TSize TKVZListView::WheelStep() const
{
    int const row = grid_.cell.height;
    return {ViewStyle == vsReport ? 5 : 1, ShowsIcons() ? row / 3 : row};
}

void TKVZListView::Scrolled()
{
    edit_timer_.SetEnabled(false);
    FinishEditing();
    // Another item may now lie under the resting pointer; the next move finds out which.
    hot_ = {};
    Invalidate();
    OnScroll(this);
}

// A text that is cut off shows in full, over itself.
bool TKVZListView::HintShow(HintRequest& request)
{
    // In a table the row counts even where no item is hit, so a cut text in any column can be
    // shown.
    int const index = ViewStyle == vsReport ? hot_.row : hot_.index;
    int const column = std::max(hot_.column, 0);
    TKVZListItem* const item = Items[index];
    if (!item || item->SubItems.Count() < column)
        return !Hint.empty() && ScrolledControl::HintShow(request);
    TRect cell = CellRect(index);
    if (ViewStyle == vsReport) {
        cell.right = cell.left + ColumnRect(column).right;
        cell.left += ColumnRect(column).left;
    }
    canvas_.Font = Font;
    TRect const text = PartsOf(cell, *item, column).text;
    std::string const full = column == 0 ? item->Caption() : item->SubItems[column - 1];
    // Captions of icons wrap, so they are cut off in height; the other views keep to one line and
    // are cut off in width.
    bool const cut = ShowsIcons() ? canvas_.LayoutExtent(full, text.Width(), {.wrap = true}).height > text.Height()
                                  : canvas_.TextWidth(full) > text.Width();
    request.area = cell;
    if (!cut && !ForceInfoTip)
        return !Hint.empty() && ScrolledControl::HintShow(request);
    request.text = full;
    OnInfoTip(this, item, request.text);
    // Puts the hint exactly over the text, which is centred: an area 20 high with a font 14 high
    // gives 3.
    int const above = ShowsIcons() ? 0 : (text.Height() - canvas_.TextHeight("")) / 2;
    request.place = ClientToScreen({text.left, text.top + above});
    request.over_text = true;
    request.font = Font;
    return !request.text.empty();
}

// Keys.

// Whichever key it is, the person has gone on from the click that would begin an edit.
bool TKVZListView::WantKey(TKey key, TShiftState shift)
{
    edit_timer_.SetEnabled(false);
    return ScrolledControl::WantKey(key, shift);
}

bool TKVZListView::UsesKey(TKey key) const
{
    // The codes from VK_PRIOR to VK_DOWN follow one another: the page keys, End, Home and the four
    // arrows.
    bool const moves = key >= VK_PRIOR && key <= VK_DOWN;
    return Items.Count() > 0 && (moves || key == VK_SPACE || key == kEditKey || key == kRefreshKey);
}

void TKVZListView::UseKey(TKey key, TShiftState shift)
{
    KeepArranged();
    MoveAnchor(shift);
    bool const plain = (shift & TShiftState{ssShift, ssCtrl}).Empty();
    if (key == kRefreshKey)
        Rearrange();
    else if (key == kEditKey && plain && !ReadOnly)
        StartEditing(nullptr);
    else if (key == VK_SPACE && focused_) {
        if (shift.Has(ssCtrl))
            GetFocusItem()->SetSelected(!GetFocusItem()->Selected());
        ToggleCheck(ItemIndex());
    } else if (auto const target = KeyTarget(key)) {
        Choose(*target, shift);
        ScrollTo(*target);
    }
}

// Where a key leads from the focused item, if it does anything in this view.
std::optional<int> TKVZListView::KeyTarget(TKey key) const
{
    int const line = grid_.per_line;
    // Only whole rows count: a height of 300 less a header of 20 holds 7 rows of 40, so with 4
    // items in each a page is 28. The division needs a grid that is laid out, which is why UseKey
    // calls KeepArranged first.
    int const rows = (ContentRect().Height() - header_height_) / grid_.cell.height;
    KeySteps const steps =
        grid_.down ? KeySteps{line, 1, 0} : KeySteps{ViewStyle == vsReport ? 0 : 1, line, rows * line};
    return ItemForKey(key, ItemIndex(), Items.Count(), steps);
}

void TKVZListView::KeyUp(TKey& key, TShiftState shift)
{
    if (key == VK_SHIFT)
        anchor_ = nullptr;
    ScrolledControl::KeyUp(key, shift);
}

void TKVZListView::ClearShiftFlags()
{
    pending_ = nullptr;
    anchor_ = nullptr;
    edit_timer_.SetEnabled(false);
}

void TKVZListView::MoveAnchor(TShiftState shift)
{
    // While Shift is held the anchor stays and only the focus moves, so a range can shrink again:
    // from 5 in a table, two steps down choose 5 to 7, and one step up then leaves 5 to 6.
    if (!shift.Has(ssShift))
        anchor_ = nullptr;
    else if (!anchor_)
        anchor_ = focused_;
}

}
