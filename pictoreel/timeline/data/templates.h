#pragma once
// The ordered containers and the geometry of the model.

#include "pictoreel/utils/assertion.h"

#include <algorithm>
#include <functional>
#include <stdexcept>
#include <utility>
#include <vector>

namespace Templates {

// An array that keeps the order of appends and insertions. An index that does not exist is a mistake of the caller: it
// is reported, and nothing outside the array is touched.
template <class T>
class CArray {
public:
    int GetSize() const { return static_cast<int>(items_.size()); }
    bool IsEmpty() const { return items_.empty(); }

    // Reports an index that does not exist.
    bool CheckIndex(int index) const
    {
        bool const exists = index >= 0 && index < GetSize();
        if (!exists)
            KIVUTILS::ReportAssertion("nIndex >= 0 && nIndex < m_nSize");
        return exists;
    }
    // Reports an index at which nothing can be inserted; the end is one at which it can.
    bool CheckPlace(int index) const
    {
        bool const exists = index >= 0 && index <= GetSize();
        if (!exists)
            KIVUTILS::ReportAssertion("Index >= 0 && Index <= m_nSize");
        return exists;
    }

    // Throws after the report.
    T& operator[](int index) { return items_[Checked(index)]; }
    const T& operator[](int index) const { return items_[Checked(index)]; }
    auto begin() { return items_.begin(); }
    auto end() { return items_.end(); }
    auto begin() const { return items_.begin(); }
    auto end() const { return items_.end(); }

    void Add(T item) { items_.push_back(std::move(item)); }
    bool InsertAt(int index, T item)
    {
        if (!CheckPlace(index))
            return false;
        items_.insert(items_.begin() + index, std::move(item));
        return true;
    }
    bool RemoveAt(int index)
    {
        if (!CheckIndex(index))
            return false;
        items_.erase(items_.begin() + index);
        return true;
    }
    void RemoveAll() { items_.clear(); }
    // Takes an item out and puts it back so that it ends at the other index.
    void Move(int from, int to)
    {
        if (!CheckIndex(from) || !CheckIndex(to))
            return;
        auto const first = items_.begin();
        if (from < to)
            std::rotate(first + from, first + from + 1, first + to + 1);
        else
            std::rotate(first + to, first + from, first + from + 1);
    }

    // -1 when there is none.
    template <class Key, class Projection = std::identity>
    int Find(const Key& key, Projection projection = {}) const
    {
        auto const found = std::ranges::find(items_, key, projection);
        return found == items_.end() ? -1 : static_cast<int>(found - items_.begin());
    }

private:
    int Checked(int index) const
    {
        if (!CheckIndex(index))
            throw std::out_of_range("index");
        return index;
    }

    std::vector<T> items_;
};

// Pairs in the order in which they were added. Adding does not look for a pair of the same key.
template <class K, class V>
class CMap : public CArray<std::pair<K, V>> {
public:
    using Pair = std::pair<K, V>;

    void Add(K key, V value) { CArray<Pair>::Add({std::move(key), std::move(value)}); }
    int FindKey(const K& key) const { return this->Find(key, &Pair::first); }
    bool Remove(const K& key)
    {
        int const index = FindKey(key);
        return index >= 0 && this->RemoveAt(index);
    }
};

}

namespace Structures {

struct POINTD {
    double x = 0;
    double y = 0;
};

struct RECTD {
    double left = 0;
    double top = 0;
    double right = 0;
    double bottom = 0;
};

}
