/*
 * Keeps texts with their objects in one vector and reports changes through OnChange. The methods
 * that alter entries finish the list first, sorting included, and then call Changed, which either
 * tells the listener or leaves a mark for EndUpdate. When the list is sorted, Add searches for the
 * place, Put and SetText sort again, and Insert and Move do nothing.
 */
#include "strings.h"

#include "platform/base/collation.h"

namespace ui {

// The reference points into the list and holds only until the list changes.
const std::string& TStringList::operator[](int index) const
{
    static std::string const none;
    return Has(index) ? entries_[index].text : none;
}

intptr_t TStringList::Object(int index) const
{
    return Has(index) ? entries_[index].object : 0;
}

int TStringList::IndexOf(std::string_view text) const
{
    auto found =
        std::ranges::find_if(entries_, [&](const Entry& entry) { return base::CompareNames(entry.text, text) == 0; });
    return found == entries_.end() ? -1 : static_cast<int>(found - entries_.begin());
}

int TStringList::Add(std::string text, intptr_t object)
{
    auto place = entries_.end();
    // The upper bound puts a text behind those equal to it, so equals stay in the order in which
    // they were added.
    if (sorted_)
        place = std::ranges::upper_bound(entries_, text, base::ComesBefore, &Entry::text);
    place = entries_.insert(place, {std::move(text), object});
    // Worked out before the change is told, because a listener may alter the list and make the
    // iterator useless.
    int const index = static_cast<int>(place - entries_.begin());
    Changed();
    return index;
}

bool TStringList::Insert(int index, std::string text, intptr_t object)
{
    if (sorted_)
        return false;
    entries_.insert(entries_.begin() + std::clamp(index, 0, Count()), {std::move(text), object});
    Changed();
    return true;
}

void TStringList::Put(int index, std::string text)
{
    if (!Has(index))
        return;
    entries_[index].text = std::move(text);
    // In a sorted list the entry may land elsewhere, so the index may name another text
    // afterwards.
    Sort();
    Changed();
}

void TStringList::PutObject(int index, intptr_t object)
{
    if (!Has(index))
        return;
    entries_[index].object = object;
    Changed();
}

void TStringList::Delete(int index)
{
    if (!Has(index))
        return;
    entries_.erase(entries_.begin() + index);
    Changed();
}

void TStringList::Move(int from, int to)
{
    if (!Has(from) || !Has(to) || from == to || sorted_)
        return;
    Entry moved = std::move(entries_[from]);
    entries_.erase(entries_.begin() + from);
    // The target index counts after the removal: moving 0 to 2 in A, B, C gives B, C, A. It is at
    // most the new size, so the last place is reachable.
    entries_.insert(entries_.begin() + to, std::move(moved));
    Changed();
}

void TStringList::Clear()
{
    if (entries_.empty())
        return;
    entries_.clear();
    Changed();
}

std::string TStringList::Text() const
{
    std::string text;
    // The last text gets its line break too, so SetText gives back the same number of lines, even
    // when the last one is empty.
    for (const Entry& entry : entries_)
        text += entry.text + '\n';
    return text;
}

void TStringList::SetText(std::string_view text)
{
    // The old objects go with the old texts; the new entries start with object 0.
    entries_.clear();
    while (!text.empty()) {
        size_t const end = std::min(text.find('\n'), text.size());
        std::string_view line = text.substr(0, end);
        // Accepts "\r\n" as well: "a\r\nb" becomes "a" and "b".
        if (line.ends_with('\r'))
            line.remove_suffix(1);
        entries_.push_back({std::string(line), 0});
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    Sort();
    Changed();
}

void TStringList::SetSorted(bool sorted)
{
    // Switching the order off leaves the entries as they stand and tells nobody.
    if (std::exchange(sorted_, sorted) == sorted || !sorted)
        return;
    Sort();
    Changed();
}

void TStringList::Sort()
{
    // Stable, so equal texts keep their order and their objects don't change places.
    if (sorted_)
        std::ranges::stable_sort(entries_, base::ComesBefore, &Entry::text);
}

void TStringList::EndUpdate()
{
    // Only the outermost EndUpdate tells, and once, however many changes waited.
    if (--updates_ == 0 && std::exchange(waiting_, false))
        OnChange();
}

void TStringList::Changed()
{
    if (updates_ == 0)
        OnChange();
    else
        waiting_ = true;
}

TStringList& TStringList::operator=(const TStringList& other)
{
    // Equal contents cause no notice, and assigning a list to itself ends here.
    if (*this == other)
        return *this;
    entries_ = other.entries_;
    // This list keeps its own sorted setting, so entries from an unsorted one may have to be put
    // in order.
    Sort();
    Changed();
    return *this;
}

TStringList::TStringList(std::initializer_list<std::string_view> texts)
{
    for (std::string_view text : texts)
        entries_.push_back({std::string(text), 0});
}

}
