#pragma once
// Lists that own what they hold and say when they change: columns, panels, pages, entries.

#include "closure.h"

#include <algorithm>
#include <memory>
#include <vector>

namespace ui {

template <class Item>
class TCollection {
public:
    int Count() const { return static_cast<int>(items_.size()); }
    bool Has(int index) const { return index >= 0 && index < Count(); }
    // Nothing for an index out of range.
    Item* operator[](int index) const { return Has(index) ? items_[index].get() : nullptr; }
    int IndexOf(const Item* item) const
    {
        auto found = std::ranges::find(items_, item, &std::unique_ptr<Item>::get);
        return found == items_.end() ? -1 : static_cast<int>(found - items_.begin());
    }

    Item* Add(std::unique_ptr<Item> item) { return Insert(Count(), std::move(item)); }
    Item* Insert(int index, std::unique_ptr<Item> item)
    {
        Item* const inserted = item.get();
        items_.insert(items_.begin() + std::clamp(index, 0, Count()), std::move(item));
        Changed(nullptr);
        return inserted;
    }
    // The item has left the collection when the change is told.
    std::unique_ptr<Item> Take(int index)
    {
        if (!Has(index))
            return nullptr;
        auto item = std::move(items_[index]);
        items_.erase(items_.begin() + index);
        Changed(nullptr);
        return item;
    }
    void Delete(int index) { Take(index); }
    void Move(int from, int to)
    {
        if (!Has(from) || !Has(to) || from == to)
            return;
        auto first = items_.begin();
        if (from < to)
            std::rotate(first + from, first + from + 1, first + to + 1);
        else
            std::rotate(first + to, first + from, first + from + 1);
        Changed(nullptr);
    }
    void Clear()
    {
        if (items_.empty())
            return;
        auto const items = std::exchange(items_, {});
        Changed(nullptr);
    }

    // Tells of one item, or of the whole collection; between BeginUpdate and EndUpdate the news waits.
    void Changed(Item* item)
    {
        if (updates_ == 0)
            OnChange(item);
        else
            waiting_ = true;
    }
    void BeginUpdate() { updates_++; }
    void EndUpdate()
    {
        if (--updates_ == 0 && std::exchange(waiting_, false))
            OnChange(nullptr);
    }

    auto begin() const { return items_.begin(); }
    auto end() const { return items_.end(); }

    Closure<void(Item*)> OnChange;

private:
    std::vector<std::unique_ptr<Item>> items_;
    int updates_ = 0;
    bool waiting_ = false;
};

}
