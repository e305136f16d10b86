/*
 * Carries changes of a list's rows to its view. An item reports to its TKVZListItems, which calls
 * ItemsChanged unless an update is open; the other calls to the view are not held back. Outside
 * owner mode a row has its item from the start, while in owner mode it stays empty until
 * operator[] makes an item and has GetData fill it.
 */
#include "list_items.h"

namespace disctorch {

TKVZListItem::TKVZListItem(TKVZListItems* items) : items_(items)
{
    // SubItems is public and changed directly, so it must report by itself.
    SubItems.OnChange = {this, &TKVZListItem::Update};
}

void TKVZListItem::Assign(const TKVZListItem& other)
{
    items_->BeginUpdate();
    SetCaption(other.caption_);
    SetData(other.data_);
    SubItems = other.SubItems;
    SetImageIndex(other.image_index_);
    SetStateIndex(other.state_index_);
    SetChecked(other.checked_);
    SetFocused(other.focused_);
    SetSelected(other.selected_);
    items_->EndUpdate();
}

int TKVZListItem::Index() const
{
    return items_->IndexOf(this);
}

void TKVZListItem::SetIndex(int index)
{
    int const old = Index();
    // An item that is no longer in the list has the index -1 and stops here.
    if (!items_->items_.Has(old) || !items_->items_.Has(index))
        return;
    items_->items_.Move(old, index);
    Update();
}

void TKVZListItem::Delete()
{
    if (!items_->OwnerMode())
        items_->Delete(Index());
}

void TKVZListItem::SetCaption(const std::string& caption)
{
    // Goes to TextChanged instead of Update, because a new text may also change the item's place
    // in the order.
    if (std::exchange(caption_, caption) != caption)
        items_->TextChanged();
}

void TKVZListItem::SetData(intptr_t data)
{
    if (std::exchange(data_, data) != data)
        items_->TextChanged();
}

void TKVZListItem::MakeVisible()
{
    items_->view_->MakeVisible(Index());
}

void TKVZListItem::EditCaption()
{
    items_->view_->EditCaption(this);
}

ui::TRect TKVZListItem::GetRect() const
{
    return items_->view_->GetItemRect(Index());
}

bool TKVZListItem::GetVisible() const
{
    return items_->view_->IsItemVisible(Index());
}

void TKVZListItem::Update()
{
    items_->Update();
}

void TKVZListItems::Assign(const TKVZListItems& other)
{
    // Clearing would destroy the items to be copied if both lists were the same.
    if (this == &other || owner_mode_)
        return;
    BeginUpdate();
    Clear();
    for (int i = 0; i < other.Count(); i++)
        if (const TKVZListItem* item = other.Existing(i))
            AddItem(*item);
    EndUpdate();
}

TKVZListItem* TKVZListItems::operator[](int index)
{
    if (Existing(index) || !owner_mode_ || !items_.Has(index))
        return items_[index];

    // An item that Existing did not return is the reserved one, so it is kept and only loses its
    // mark. Either way the row now counts as existing before GetData runs, and a handler that asks
    // for the same row gets this item instead of calling GetData without end.
    if (items_[index])
        reserved_ = nullptr;
    else
        items_.Put(index, std::make_unique<TKVZListItem>(this));
    // Filling the item calls its setters, whose reports are held back here.
    BeginUpdate();
    GetData(this, items_[index], index);
    // An owner may answer with a copy of an old item, but only the list knows where the focus is.
    if (items_[index])
        items_[index]->SetFocused(index == view_->ItemIndex());
    // Closes without a report, or merely reading a row would announce a change.
    EndUpdate_NoRefresh();
    return items_[index];
}

TKVZListItem* TKVZListItems::Reserve(int index)
{
    if (!items_.Has(index))
        return nullptr;
    items_.Put(index, std::make_unique<TKVZListItem>(this));
    // The mark makes Existing hide the item, so operator[] still calls GetData for it.
    reserved_ = items_[index];
    return reserved_;
}

TKVZListItem* TKVZListItems::Add(intptr_t data)
{
    TKVZListItem* const item = Place(Count(), data);
    Update();
    return item;
}

TKVZListItem* TKVZListItems::Insert(int index, intptr_t data)
{
    if (!items_.Has(index))
        return owner_mode_ ? nullptr : Add(data);
    TKVZListItem* const item = Place(index, data);
    // Add sends no such call, as a row at the end moves no other.
    view_->ItemInserted(index);
    Update();
    return item;
}

TKVZListItem* TKVZListItems::Place(int index, intptr_t data)
{
    if (owner_mode_) {
        items_.Insert(index, nullptr);
        return nullptr;
    }
    items_.Insert(index, std::make_unique<TKVZListItem>(this));
    items_[index]->SetData(data);
    return items_[index];
}

TKVZListItem* TKVZListItems::AddItem(const TKVZListItem& item)
{
    return InsertItem(item, Count());
}

TKVZListItem* TKVZListItems::InsertItem(const TKVZListItem& item, int index)
{
    if (owner_mode_)
        return nullptr;
    TKVZListItem* const copy = Insert(index);
    // Insert gives an item here, since owner mode, where it returns nothing, has been ruled out.
    copy->Assign(item);
    return copy;
}

void TKVZListItems::Delete(int index)
{
    if (!items_.Has(index))
        return;
    if (TKVZListItem* const item = items_[index]; item && !owner_mode_) {
        view_->ItemDeletion(item);
        // The view's answer to ItemDeletion may have moved or deleted items, so the index is
        // looked up again.
        index = items_.IndexOf(item);
        if (index < 0)
            return;
    }
    // Read before the deletion, as the item is gone when the view is told.
    bool const had_focus = items_[index] && items_[index]->Focused();
    items_.Delete(index);
    view_->ItemDeleted(index, had_focus);
    Update();
}

void TKVZListItems::Clear()
{
    items_.Reset();
    view_->ItemsCleared();
    Update();
}

void TKVZListItems::SetOwnerMode(bool owner_mode)
{
    // Rows of one mode do not suit the other, so a real change of mode empties the list.
    if (std::exchange(owner_mode_, owner_mode) != owner_mode)
        Clear();
}

void TKVZListItems::SetCount(int count)
{
    if (!owner_mode_)
        return;
    // Asked before the rows are replaced, so that the view can be told which row had the focus.
    int const focused = view_->ItemIndex();
    items_.Reset(std::max(count, 0));
    view_->ItemsReplaced(focused);
    Update();
}

void TKVZListItems::Update()
{
    // Updates may be nested; only with the last one closed does the view hear of changes.
    if (updates_ == 0)
        view_->ItemsChanged();
}

void TKVZListItems::TextChanged()
{
    // An owner keeps its own order.
    if (owner_mode_)
        Update();
    else
        view_->ItemTextChanged();
}

}
