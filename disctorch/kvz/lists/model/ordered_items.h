#pragma once

#include "platform/ui/core/component.h"

#include <algorithm>
#include <memory>
#include <vector>

namespace disctorch {

template <class Item>
class OrderedItems;

// A row of a list or a node of a tree. Like every component it may be deleted inside any event.
class OrderedItem : public ui::TComponent {
protected:
    OrderedItem() : TComponent(nullptr) { }

private:
    template <class Item>
    friend class OrderedItems;
    mutable int last_index_ = 0;
};

// Owns items and their order. Asking for the index of an item is quick among very many, since it is searched from where
// it was last; places may be empty.
template <class Item>
class OrderedItems {
public:
    int Count() const { return static_cast<int>(items_.size()); }
    bool Has(int index) const { return index >= 0 && index < Count(); }
    // Nothing for an index out of range.
    Item* operator[](int index) const { return Has(index) ? items_[index].get() : nullptr; }
    int IndexOf(const Item* item) const;

    void Put(int index, std::unique_ptr<Item> item)
    {
        item->last_index_ = index;
        items_[index] = std::move(item);
    }
    void Insert(int index, std::unique_ptr<Item> item)
    {
        if (item)
            item->last_index_ = index;
        items_.insert(items_.begin() + index, std::move(item));
    }
    std::unique_ptr<Item> Take(int index)
    {
        auto item = std::move(items_[index]);
        items_.erase(items_.begin() + index);
        return item;
    }
    // What the item says while it goes finds the list without it.
    void Delete(int index) { Take(index); }
    void Move(int from, int to)
    {
        auto const first = items_.begin();
        if (from < to)
            std::rotate(first + from, first + from + 1, first + to + 1);
        else
            std::rotate(first + to, first + from, first + from + 1);
    }
    // All items go, and so many empty places come.
    void Reset(int count = 0) { auto const items = std::exchange(items_, std::vector<std::unique_ptr<Item>>(count)); }

    // Puts an item behind another where belongs_after(item, other) says so; other items keep their order. The function
    // may answer anything, and may add and delete items.
    template <class Function>
    void Sort(Function belongs_after);

private:
    void RememberIndexes() const
    {
        for (int i = 0; i < Count(); i++)
            if (items_[i])
                items_[i]->last_index_ = i;
    }

    std::vector<std::unique_ptr<Item>> items_;
};

template <class Item>
int OrderedItems<Item>::IndexOf(const Item* item) const
{
    if (!item)
        return -1;
    constexpr int kFar = 100;
    int const start = std::min(item->last_index_, Count());
    for (int distance = 0; distance <= Count(); distance++)
        for (int index : {start - distance, start + distance})
            if (Has(index) && items_[index].get() == item) {
                item->last_index_ = index;
                if (distance > kFar)
                    RememberIndexes();
                return index;
            }
    return -1;
}

template <class Item>
template <class Function>
void OrderedItems<Item>::Sort(Function belongs_after)
{
    std::vector<Item*> order(items_.size());
    std::ranges::transform(items_, order.begin(), &std::unique_ptr<Item>::get);

    // Merging ends whatever the function answers; the library's sorts rely on a consistent one.
    std::vector<Item*> merged(order.size());
    for (size_t width = 1; width < order.size(); width *= 2) {
        for (size_t start = 0; start < order.size(); start += 2 * width) {
            auto const first = order.begin() + start;
            auto const middle = order.begin() + std::min(start + width, order.size());
            auto const end = order.begin() + std::min(start + 2 * width, order.size());
            std::merge(first, middle, middle, end, merged.begin() + start,
                [&](Item* later, Item* earlier) { return belongs_after(earlier, later); });
        }
        order.swap(merged);
    }

    std::vector<std::unique_ptr<Item>> sorted;
    for (Item* item : order)
        if (int const index = IndexOf(item); index >= 0)
            sorted.push_back(std::move(items_[index]));
    for (auto& added : items_)
        if (added)
            sorted.push_back(std::move(added));
    items_ = std::move(sorted);
    RememberIndexes();
}

}
