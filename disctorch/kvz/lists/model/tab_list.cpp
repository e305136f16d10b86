/*
 * Keeps the tabs and the selected index in step while tabs come, go and move. A change first
 * alters the tabs, then the selection, then calls OnChange, so that listener finds both settled.
 * OnShift comes earlier, when the tabs are already new but the selection is still the old one.
 */
#include "tab_list.h"

#include <algorithm>

namespace disctorch {

void TKVZTabList::operator=(const TKVZTabList& other)
{
    tabs_ = other.tabs_;
    selected_ = other.selected_;
    OnChange();
}

const TKVZTabList::Tab& TKVZTabList::At(int index) const
{
    static Tab const none;
    return Has(index) ? tabs_[index] : none;
}

int TKVZTabList::Add(const std::string& caption, intptr_t object)
{
    tabs_.push_back({caption, object});
    int const index = Count() - 1;
    OnChange();
    return index;
}

void TKVZTabList::Insert(int index, const std::string& caption, intptr_t object)
{
    index = std::clamp(index, 0, Count());
    tabs_.insert(tabs_.begin() + index, {caption, object});
    // A tab put in at the selected place pushes the selected one to the right. With none selected,
    // -1 is below any index here.
    if (selected_ >= index)
        Shift(1);
    OnChange();
}

void TKVZTabList::Put(int index, const std::string& caption)
{
    if (!Has(index))
        return;
    tabs_[index].caption = caption;
    OnChange();
}

void TKVZTabList::PutObject(int index, intptr_t object)
{
    if (Has(index))
        tabs_[index].object = object;
}

void TKVZTabList::SetData(int index, int data)
{
    if (!Has(index))
        return;
    tabs_[index].data = data;
    OnChange();
}

void TKVZTabList::Move(int from, int to)
{
    if (!Has(from) || !Has(to) || from == to)
        return;
    Tab tab = std::move(tabs_[from]);
    tabs_.erase(tabs_.begin() + from);
    tabs_.insert(tabs_.begin() + to, std::move(tab));
    // The index to counts after the removal. With 2 selected, moving 0 to 3 gives 1, and moving 3
    // to 1 gives 3.
    if (selected_ == from)
        selected_ = to;
    else
        selected_ += (selected_ >= to && selected_ < from) - (selected_ > from && selected_ <= to);
    OnChange();
}

void TKVZTabList::Delete(int index)
{
    if (!Has(index))
        return;
    tabs_.erase(tabs_.begin() + index);
    // Deleting tab 0 while it is selected leaves none selected, even if others remain.
    if (selected_ >= index)
        Shift(-1);
    OnChange();
}

void TKVZTabList::Clear()
{
    tabs_.clear();
    selected_ = -1;
    OnChange();
}

void TKVZTabList::AddStrings(const ui::TStringList& captions)
{
    for (int i = 0; i < captions.Count(); i++)
        tabs_.push_back({captions[i], captions.Object(i)});
    OnChange();
}

void TKVZTabList::Select(int index)
{
    // Without tabs both bounds are -1.
    selected_ = std::clamp(index, -1, Count() - 1);
}

void TKVZTabList::Shift(int by)
{
    int const index = selected_ + by;
    OnShift(index);
    Select(index);
}

}
