#pragma once
// The rows of a list view. In owner mode there may be any number of them: an item is made when somebody first asks for
// its row, and GetData fills it.

#include "ordered_items.h"

#include "platform/ui/core/strings.h"
#include "platform/ui/draw/geometry.h"

#include <string>

namespace disctorch {

class TKVZListItem;
class TKVZListItems;

// What the items tell their list view and ask it.
class ListItemsView {
public:
    virtual void ItemsChanged() = 0; // something looks different
    virtual void ItemTextChanged() = 0; // or belongs elsewhere
    virtual void ItemInserted(int index) = 0;
    virtual void ItemDeletion(TKVZListItem* item) = 0; // about to go
    virtual void ItemDeleted(int index, bool had_focus) = 0;
    virtual void ItemsCleared() = 0;
    virtual void ItemsReplaced(int focused) = 0; // by new ones; the row that had the focus, or -1

    virtual void MakeVisible(int index) = 0;
    virtual void EditCaption(TKVZListItem* item) = 0;
    virtual int ItemIndex() const = 0;
    virtual ui::TRect GetItemRect(int index) = 0;
    virtual bool IsItemVisible(int index) = 0;

protected:
    ~ListItemsView() = default;
};

class TKVZListItem : public OrderedItem {
public:
    explicit TKVZListItem(TKVZListItems* items);
    void Assign(const TKVZListItem& other);

    int Index() const;
    void SetIndex(int index);
    // Does nothing in owner mode.
    void Delete();

    const std::string& Caption() const { return caption_; }
    void SetCaption(const std::string& caption);
    intptr_t Data() const { return data_; }
    void SetData(intptr_t data);
    bool Checked() const { return checked_; }
    void SetChecked(bool checked) { Change(checked_, checked); }
    bool Focused() const { return focused_; }
    void SetFocused(bool focused) { Change(focused_, focused); }
    bool Selected() const { return selected_; }
    void SetSelected(bool selected) { Change(selected_, selected); }
    int ImageIndex() const { return image_index_; }
    void SetImageIndex(int index) { Change(image_index_, index); }
    int StateIndex() const { return state_index_; }
    void SetStateIndex(int index) { Change(state_index_, index); }
    ui::TStringList SubItems; // the texts of the columns after the first

    void MakeVisible();
    void EditCaption();
    ui::TRect GetRect() const;
    bool GetVisible() const;

private:
    void Update();
    template <class Value>
    void Change(Value& value, Value other)
    {
        if (std::exchange(value, other) != other)
            Update();
    }

    TKVZListItems* const items_;
    std::string caption_;
    intptr_t data_ = 0;
    int image_index_ = -1;
    int state_index_ = -1;
    bool checked_ = false;
    bool focused_ = false;
    bool selected_ = false;
};

using TKVZLVOwnerDataEvent = ui::Closure<void(TKVZListItems* sender, TKVZListItem* item, int index)>;

class TKVZListItems {
public:
    explicit TKVZListItems(ListItemsView* view) : view_(view) { }
    TKVZListItems(const TKVZListItems&) = delete;
    void operator=(const TKVZListItems&) = delete;
    // Takes copies of the other's items. Not in owner mode.
    void Assign(const TKVZListItems& other);

    int Count() const { return items_.Count(); }
    bool Has(int index) const { return items_.Has(index); }
    // Nothing for an index out of range.
    TKVZListItem* operator[](int index);
    // Whether the row has an item, which its owner may still have to fill.
    bool GetIsItemExist(int index) const { return items_[index]; }
    // Nothing also for an owner's row that nobody has asked for.
    TKVZListItem* Existing(int index) const { return items_[index] == reserved_ ? nullptr : items_[index]; }
    // Gives an owner's empty row an item to hold on to, which the owner fills only when somebody asks for it. For one
    // row after each SetCount.
    TKVZListItem* Reserve(int index);
    int IndexOf(const TKVZListItem* item) const { return items_.IndexOf(item); }

    // In owner mode these add an empty row and return nothing.
    TKVZListItem* Add(intptr_t data = 0);
    TKVZListItem* Insert(int index, intptr_t data = 0); // an index out of range appends, but in owner mode does nothing
    // These add copies; in owner mode nothing.
    TKVZListItem* AddItem(const TKVZListItem& item);
    TKVZListItem* InsertItem(const TKVZListItem& item, int index);
    void Delete(int index);
    void Clear();

    bool OwnerMode() const { return owner_mode_; }
    void SetOwnerMode(bool owner_mode);
    // In owner mode only. All rows forget their state; the focus stays on its row.
    void SetCount(int count);
    TKVZLVOwnerDataEvent GetData;

    // The items themselves stay, in a new order.
    template <class Function>
    void Sort(Function belongs_after)
    {
        if (!owner_mode_)
            items_.Sort(belongs_after);
    }

    void BeginUpdate() { updates_++; }
    void EndUpdate()
    {
        EndUpdate_NoRefresh();
        Update();
    }
    void EndUpdate_NoRefresh() { updates_ = std::max(updates_ - 1, 0); }
    void Update();

private:
    friend TKVZListItem;
    TKVZListItem* Place(int index, intptr_t data);
    void TextChanged();

    ListItemsView* const view_;
    OrderedItems<TKVZListItem> items_;
    ui::Ref<TKVZListItem> reserved_;
    int updates_ = 0;
    bool owner_mode_ = false;
};

}
