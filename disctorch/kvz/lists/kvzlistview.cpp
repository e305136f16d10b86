/*
 * Keeps the focus, the selection, the ticks and the sorted order in step with the items. When
 * items or properties change, the handlers here drop stale measurements, lay out or repaint, and
 * move the focus on if its item is gone. Choose turns Ctrl and Shift into a range, and ranges go
 * through Select, which tells listeners of real changes only. The focus is a reference to an item,
 * not an index, so it survives a sort.
 */
#include "kvzlistview.h"

namespace disctorch {

TKVZListView::TKVZListView(TComponent* owner) : EditsItems(owner)
{
    ShowHint = true;
    ParentFont = false;
    Columns.OnChange = {this, &TKVZListView::ColumnsChanged};
    // All timers start switched off. The handlers for editing and sorting switch theirs off again,
    // so they fire once for each start, while the band's timer repeats until it is stopped from
    // elsewhere.
    auto prepare = [this](TTimer& timer, Milliseconds interval, void (TKVZListView::*handler)(TComponent*)) {
        timer.SetEnabled(false);
        timer.SetInterval(interval);
        timer.OnTimer = {this, handler};
    };
    prepare(band_timer_, 250, &TKVZListView::ScrollBand);
    prepare(edit_timer_, 500, &TKVZListView::StartEditing);
    prepare(sort_timer_, 10, &TKVZListView::SortLater);
}

// Properties.

void TKVZListView::ViewChanged()
{
    if (ViewStyle == vsSmallIcon && !thumb_images_)
        ViewStyle = vsList;
    FinishEditing();
    // Its owner may tell other things for another view.
    Items.SetCount(Items.Count());
    v_scroll_->Value = 0;
    h_scroll_->Value = 0;
    Rearrange();
}

void TKVZListView::MinListColWidthChanged()
{
    // Held between 50 and the greatest width: with a maximum of 350, 400 becomes 350 and 20
    // becomes 50.
    MinListColWidth = std::max(std::min<int>(MinListColWidth, MaxListColWidth), 50);
    Rearrange();
}

void TKVZListView::MaxListColWidthChanged()
{
    MaxListColWidth = std::min(std::max<int>(MaxListColWidth, MinListColWidth), 350);
    Rearrange();
}

void TKVZListView::MultiSelectChanged()
{
    // Just the focused item ends up selected; with no focus the index is -1 and everything is
    // deselected.
    if (!MultiSelect)
        SelectRange(ItemIndex(), ItemIndex(), false);
}

void TKVZListView::OwnerDataChanged()
{
    Items.SetOwnerMode(OwnerData);
}

void TKVZListView::FontChanged()
{
    widest_caption_ = -1;
    Rearrange();
}

void TKVZListView::SetThumbImages(TImageList* images)
{
    SetImages(thumb_images_, images);
    if (ViewStyle == vsSmallIcon && !images)
        ViewStyle = vsList;
}

// What the items tell.

void TKVZListView::ItemsChanged()
{
    if (Items.Count() == grid_.count) {
        Invalidate();
        return;
    }
    widest_caption_ = -1;
    Rearrange();
}

void TKVZListView::ItemTextChanged()
{
    widest_caption_ = -1;
    Rearrange();
    // The sort waits for its timer, so the items do not change places under the code that is
    // setting the text.
    if (SortType != sNone)
        sort_timer_.SetEnabled(true);
}

void TKVZListView::ItemDeletion(TKVZListItem* item)
{
    if (!item->Selected())
        return;
    item->SetSelected(false);
    OnSelectItem(this, item, false);
}

void TKVZListView::ItemDeleted(int index, bool had_focus)
{
    // The item that moved into the gap gets the focus, or else the last one: of 5 items, deleting
    // index 4 leads to 3. An emptied list gives -1, no focus.
    if (had_focus)
        SetItemIndex(std::min(index, Items.Count() - 1));
}

// A person who renames a row goes on typing while there is such a row.
void TKVZListView::ItemsReplaced(int focused)
{
    focused_ = Items.Reserve(std::min(focused, Items.Count() - 1));
    if (focused_)
        focused_->SetFocused(true);
    if (focused_ && Items.Has(focused))
        GoOnEditing(*focused_);
    else
        EndEditing(false);
}

// Focus and selection.

void TKVZListView::Focus(int index)
{
    if (focused_)
        focused_->SetFocused(false);
    focused_ = Items[index];
    if (focused_)
        focused_->SetFocused(true);
}

void TKVZListView::SetItemIndex(int index)
{
    if (index < -1 || index >= Items.Count())
        return;
    EndEditing(false);
    // The old item has to be deselected before Focus, since ItemIndex() follows the focus. With
    // MultiSelect the selection stays as it is.
    if (!MultiSelect)
        Select(ItemIndex(), false);
    Focus(index);
    if (!MultiSelect)
        Select(index, true);
}

void TKVZListView::Select(int index, bool selected)
{
    // An item that was never made cannot be selected, so deselecting does not make one. This keeps
    // SelectRange from making every item of a long OwnerData list.
    TKVZListItem* const item = selected || Items.GetIsItemExist(index) ? Items[index] : nullptr;
    if (!item || item->Selected() == selected)
        return;
    item->SetSelected(selected);
    OnSelectItem(this, item, selected);
}

// An empty range selects nothing.
void TKVZListView::SelectRange(int first, int last, bool keep_others)
{
    // With 2 to 5 selected, a range of 4 to 7 first deselects 2 and 3, then selects 6 and 7.
    // Nothing is reported for 4 and 5, which stay selected.
    if (!keep_others)
        for (int i = 0; i < Items.Count(); i++)
            if (i < first || i > last)
                Select(i, false);
    for (int i = std::max(first, 0); i <= std::min(last, Items.Count() - 1); i++)
        Select(i, true);
}

// What a press or a key does: Ctrl only moves the focus, Shift selects all from where it went down, both together keep
// the others selected.
void TKVZListView::Choose(int index, TShiftState shift)
{
    Focus(index);
    if (MultiSelect && shift.Has(ssCtrl) && !shift.Has(ssShift))
        return;
    int first = index;
    int last = index;
    // The range runs either way: with the anchor at 6, index 2 chooses 2 to 6. Without an anchor
    // the item is chosen alone.
    if (MultiSelect && shift.Has(ssShift) && anchor_) {
        first = std::min(index, anchor_->Index());
        last = std::max(index, anchor_->Index());
    }
    SelectRange(first, last, MultiSelect && shift.Has(ssCtrl));
}

TKVZListItem* TKVZListView::GetSelected() const
{
    for (int i = 0; i < Items.Count(); i++)
        if (TKVZListItem* const item = Items.Existing(i); item && item->Selected())
            return item;
    return nullptr;
}

void TKVZListView::SetSelected(TKVZListItem* item)
{
    int const index = Items.IndexOf(item);
    // The pointer itself serves as keep_others: an item joins those already selected, while null
    // lets the others go.
    if (MultiSelect)
        SelectRange(index, index, item);
    else
        SetItemIndex(item ? index : ItemIndex());
}

int TKVZListView::GetSelCount() const
{
    int count = 0;
    for (int i = 0; i < Items.Count(); i++)
        if (const TKVZListItem* const item = Items.Existing(i))
            count += item->Selected();
    return count;
}

void TKVZListView::SelectAll(bool existing_only)
{
    for (int i = 0; MultiSelect && i < Items.Count(); i++)
        if (!existing_only || Items.Existing(i))
            Select(i, true);
}

void TKVZListView::ToggleCheck(int index)
{
    TKVZListItem* const item = Items[index];
    item->SetChecked(!item->Checked());
    OnItemCheck(this, index);
}

TKVZListItem* TKVZListView::GetNextItem(TKVZListItem* start, TSearchDirection direction, Set<TItemState> states)
{
    auto const matches = [&](int index) {
        bool const is_needed = states.Has(isNone) || (states.Has(isFocused) && index == ItemIndex());
        TKVZListItem* const item = is_needed ? Items[index] : Items.Existing(index);
        if (!item)
            return false;
        if (states.Has(isNone) && !item->Focused() && !item->Selected())
            return true;
        // isFocused and isSelected together must both hold, but isNone beside them is an
        // alternative: isNone with isSelected finds plain items and selected ones. An empty set
        // finds nothing.
        return !(states & Set{isFocused, isSelected}).Empty() && (!states.Has(isFocused) || item->Focused()) &&
            (!states.Has(isSelected) || item->Selected());
    };
    auto const search = [&](int step) -> TKVZListItem* {
        for (int i = Items.IndexOf(start) + step; Items.Has(i); i += step)
            if (matches(i))
                return Items[i];
        return nullptr;
    };

    KeepArranged();
    if (Items.IndexOf(start) < 0)
        return nullptr;
    bool const sideways = direction == sdLeft || direction == sdRight;
    bool const back = direction == sdLeft || direction == sdAbove;
    // Along a line the step is one item, across lines it is a whole line. With rows of 4 icons,
    // sdBelow from 5 tries 9 and then 13, while sdRight tries 6. In a table every direction steps
    // by one.
    int const step = ViewStyle == vsReport || direction == sdAll || sideways != grid_.down ? 1 : grid_.per_line;
    TKVZListItem* const found = search(back ? -step : step);
    // sdAll looks ahead first and then back from the start: from 5 of 10 it tries 6 to 9, then 4
    // to 0.
    return found || direction != sdAll ? found : search(-1);
}

// Sorting. The items stay the same, so the focus and the selection stay with them. Listeners hear all the same that a
// selected item has left its place.

void TKVZListView::Sort()
{
    sort_timer_.SetEnabled(false);
    if (SortType == sNone || OwnerData)
        return;
    std::vector<std::pair<int, Ref<TKVZListItem>>> selected;
    for (int i = 0; i < Items.Count(); i++)
        if (Items[i]->Selected())
            selected.emplace_back(i, Items[i]);
    Items.Sort([this](TKVZListItem* first, TKVZListItem* second) {
        return BelongsAfter<TKVZListItem>(
            SortType, OnCompare, this, first, second, first->Caption(), second->Caption());
    });
    Invalidate();
    // If the items selected at 0 and 3 are now at 2 and 3, only the first is reported, although it
    // is still selected.
    for (auto const& [index, item] : selected)
        if (item && Items.IndexOf(item) != index)
            OnSelectItem(this, item, false);
}

}
