/*
 * Keeps texts with their ticks, selection and objects, and reports changes through four closures.
 * Entries are held by shared pointers, so one can be recognised by its address after a handler has
 * moved or deleted others. Place and InsertAt put entries in and send at most OnMove; their
 * callers send OnListChange. Put and Delete first go through Deselect, as its handlers may change
 * the list.
 */
#include "check_list_items.h"

#include "platform/base/collation.h"

#include <algorithm>
#include <numeric>

namespace disctorch {

const TCheckListItems::Entry& TCheckListItems::At(int index) const
{
    // Static because callers get a reference to it, which must outlive the call.
    static Entry const none{"", 0, false, false};
    return Has(index) ? *entries_[index] : none;
}

int TCheckListItems::IndexOf(std::string_view text) const
{
    auto found =
        std::ranges::find_if(entries_, [&](const auto& entry) { return base::CompareNames(entry->text, text) == 0; });
    return found == entries_.end() ? -1 : static_cast<int>(found - entries_.begin());
}

void TCheckListItems::Add(const std::string& text)
{
    Place(text, 0);
    // OnSelectChange for index 0 is thus heard before OnListChange.
    if (Count() == 1)
        SetSelected(0, true);
    OnListChange(kAppended);
}

void TCheckListItems::AddObject(const std::string& text, intptr_t object)
{
    Place(text, object);
    OnListChange(kAppended);
}

void TCheckListItems::Place(const std::string& text, intptr_t object)
{
    auto place = entries_.end();
    if (sorted_) {
        // Finds the first entry that does not come before the text, so an equal one, if there is
        // any, stands right here. It then stays as it is, with its own object and tick, and the
        // new text is dropped.
        place = std::ranges::lower_bound(entries_, text, base::ComesBefore, TextOf);
        if (place != entries_.end() && base::CompareNames((*place)->text, text) == 0)
            return;
    }
    InsertAt(static_cast<int>(place - entries_.begin()), std::make_shared<Entry>(text, object));
}

void TCheckListItems::InsertAt(int index, std::shared_ptr<Entry> entry)
{
    entries_.insert(entries_.begin() + index, std::move(entry));
    // A text at the end has moved no other, so there is no OnMove.
    if (index == Count() - 1)
        return;
    // The map covers the texts from before the insertion: a new one at 1 among three gives {0, 2,
    // 3}.
    std::vector<int> indexes(Count() - 1);
    std::iota(indexes.begin(), indexes.begin() + index, 0);
    std::iota(indexes.begin() + index, indexes.end(), index + 1);
    OnMove(indexes);
}

bool TCheckListItems::Insert(int index, const std::string& text)
{
    if (Has(index))
        return InsertObject(index, text, 0);
    Add(text);
    return true;
}

bool TCheckListItems::InsertObject(int index, const std::string& text, intptr_t object)
{
    if (!Has(index)) {
        AddObject(text, object);
        return true;
    }
    if (sorted_)
        return false;
    InsertAt(index, std::make_shared<Entry>(text, object));
    OnListChange(index);
    return true;
}

bool TCheckListItems::Put(int index, const std::string& text)
{
    if (sorted_ || !Has(index))
        return false;
    // A handler may have moved the text, so the work goes on with the index it has now, or stops
    // if it is gone.
    index = Deselect(index);
    if (index < 0)
        return false;
    // A new entry brings the tick and selection back to their defaults; only the object is carried
    // over.
    entries_[index] = std::make_shared<Entry>(text, Object(index));
    OnListChange(index);
    return true;
}

void TCheckListItems::Delete(int index)
{
    index = Has(index) ? Deselect(index) : -1;
    if (index < 0)
        return;
    // Sized before the erasure, since the map needs the deleted text's place too: deleting 1 of
    // four gives {0, -1, 1, 2}.
    std::vector<int> indexes(Count());
    std::iota(indexes.begin(), indexes.begin() + index, 0);
    indexes[index] = -1;
    std::iota(indexes.begin() + index + 1, indexes.end(), index);
    entries_.erase(entries_.begin() + index);
    OnMove(indexes);
    OnListChange(index);
}

bool TCheckListItems::Move(int from, int to)
{
    if (sorted_ || !Has(from) || !Has(to))
        return false;
    auto const entry = entries_[from];
    entries_.erase(entries_.begin() + from);
    // The entry is already out, so it ends at exactly index to, whichever way it goes.
    entries_.insert(entries_.begin() + to, entry);
    std::vector<int> indexes(Count());
    // Texts between the two places shift by one towards the gap: moving 1 to 3 among four gives
    // {0, 3, 1, 2}.
    for (int i = 0; i < Count(); i++)
        indexes[i] = i == from ? to : i - (i > from && i <= to) + (i < from && i >= to);
    OnMove(indexes);
    OnListChange(to);
    return true;
}

bool TCheckListItems::Exchange(int first, int second)
{
    auto const [upper, lower] = std::minmax({first, second});
    // The first move pushes the upper text down to upper + 1, and the second takes it from there.
    // For 1 and 3, a b c d becomes a d b c, then a d c b. Neighbours need only the first move.
    return Move(lower, upper) && (lower - upper < 2 || Move(upper + 1, lower));
}

// Where the text is after whoever heard of it; -1 when that deleted it.
int TCheckListItems::Deselect(int index)
{
    // This copy keeps the entry alive while handlers run, so its address cannot be reused before
    // the search.
    auto const entry = entries_[index];
    SetSelected(index, false);
    auto const place = std::ranges::find(entries_, entry);
    return place == entries_.end() ? -1 : static_cast<int>(place - entries_.begin());
}

void TCheckListItems::Clear()
{
    // Count() is read anew each time round, because a handler may change the list.
    for (int i = 0; i < Count(); i++)
        SetSelected(i, false);
    entries_.clear();
    OnListChange(kReplaced);
}

void TCheckListItems::Assign(const ui::TStringList& texts)
{
    // The texts are a list apart, so operator= works even from this same list: its Texts() are
    // copied before this line.
    entries_.clear();
    for (int i = 0; i < texts.Count(); i++)
        Place(texts[i], 0);
    OnListChange(kReplaced);
}

void TCheckListItems::AddStrings(const ui::TStringList& texts)
{
    for (int i = 0; i < texts.Count(); i++)
        AddObject(texts[i], texts.Object(i));
}

void TCheckListItems::SetText(std::string_view text)
{
    ui::TStringList lines;
    lines.SetText(text);
    Clear();
    // Goes through Add, so the first line becomes selected, which Assign does not do.
    for (int i = 0; i < lines.Count(); i++)
        Add(lines[i]);
}

ui::TStringList TCheckListItems::Texts() const
{
    ui::TStringList texts;
    for (const auto& entry : entries_)
        texts.Add(entry->text, entry->object);
    return texts;
}

void TCheckListItems::SetSorted(bool sorted)
{
    sorted_ = sorted;
    if (!sorted)
        return;
    std::vector<int> order(Count());
    std::iota(order.begin(), order.end(), 0);
    // Sorts indexes instead of entries to learn where each text came from. The sort is stable, so
    // equal texts keep their order.
    std::ranges::stable_sort(order, base::ComesBefore, [this](int index) -> auto& { return entries_[index]->text; });
    std::vector<int> indexes(Count());
    auto const before = entries_;
    for (int i = 0; i < Count(); i++) {
        entries_[i] = before[order[i]];
        // Turns order round into old index to new: b c a has the order {2, 0, 1} and gives {1, 2,
        // 0}.
        indexes[order[i]] = i;
    }
    OnMove(indexes);
}

void TCheckListItems::SetSelected(int index, bool selected)
{
    // Only a real change is reported, so a handler that sets the same state again does not start a
    // loop.
    if (Has(index) && std::exchange(entries_[index]->selected, selected) != selected)
        OnSelectChange(index, selected);
}

void TCheckListItems::ToggleChecked(int index)
{
    if (!Has(index))
        return;
    entries_[index]->checked = !entries_[index]->checked;
    OnCheckChange(index);
}

}
