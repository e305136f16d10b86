/*
 * Stores items behind unique pointers, so an item's address holds while its index shifts. Add goes
 * through the virtual Insert and Clear through the virtual Remove, so a subclass that overrides
 * these two covers the others as well.
 */
#pragma once

#include "templates.h"

#include <memory>

namespace TimeLineEditing {

// An ordered list that makes and owns its items. Indices that do not exist are ignored, except by Insert.
template <class T>
class List {
public:
    // Destroying the list frees the items without calling Remove.
    virtual ~List() = default;

    int GetCount() const { return items_.GetSize(); }
    // Null when there is none.
    T* GetItem(int index) const { return Has(index) ? items_[index].get() : nullptr; }
    int IndexOf(const T* item) const { return items_.Find(item, &std::unique_ptr<T>::get); }

    virtual T* Add() { return Insert(GetCount()); }
    virtual T* Insert(int index);
    virtual void Remove(int index) { Take(index); }
    // The item ends at index `to`.
    virtual void Move(int from, int to);
    virtual void Exchange(int first, int second);
    virtual void Clear();

protected:
    virtual std::unique_ptr<T> CreateItem() = 0;
    std::unique_ptr<T> Take(int index);

private:
    bool Has(int index) const { return index >= 0 && index < GetCount(); }

    Templates::CArray<std::unique_ptr<T>> items_;
};

template <class T>
T* List<T>::Insert(int index)
{
    // An index equal to the count is a valid place, which Add depends on.
    if (!items_.CheckPlace(index))
        return nullptr;
    items_.InsertAt(index, CreateItem());
    return GetItem(index);
}

template <class T>
std::unique_ptr<T> List<T>::Take(int index)
{
    if (!Has(index))
        return nullptr;
    // The item is moved out first, so removing its slot does not destroy it and the caller becomes
    // its owner.
    std::unique_ptr<T> item = std::move(items_[index]);
    items_.RemoveAt(index);
    return item;
}

template <class T>
void List<T>::Move(int from, int to)
{
    if (Has(from) && Has(to))
        items_.Move(from, to);
}

template <class T>
void List<T>::Exchange(int first, int second)
{
    if (Has(first) && Has(second))
        std::swap(items_[first], items_[second]);
}

template <class T>
void List<T>::Clear()
{
    // Going from the back keeps the indices still to come valid.
    for (int i = GetCount() - 1; i >= 0; i--)
        Remove(i);
}

}
