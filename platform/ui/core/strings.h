#pragma once
// A list of texts, each with a number or pointer of its user's.

#include "closure.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace ui {

class TStringList {
public:
    int Count() const { return static_cast<int>(entries_.size()); }
    bool Has(int index) const { return index >= 0 && index < Count(); }
    // An index out of range gives an empty text and the object 0.
    const std::string& operator[](int index) const;
    intptr_t Object(int index) const;
    // -1 when there is none; the letters in either case.
    int IndexOf(std::string_view text) const;

    // A sorted list puts the text where it belongs and returns that index.
    int Add(std::string text, intptr_t object = 0);
    // A sorted list refuses.
    bool Insert(int index, std::string text, intptr_t object = 0);
    void Put(int index, std::string text);
    void PutObject(int index, intptr_t object);
    void Delete(int index);
    void Move(int from, int to);
    void Clear();

    // One line for each text.
    std::string Text() const;
    void SetText(std::string_view text);

    bool Sorted() const { return sorted_; }
    void SetSorted(bool sorted);

    void BeginUpdate() { updates_++; }
    void EndUpdate();

    // Texts and objects; the listener stays.
    TStringList& operator=(const TStringList& other);
    TStringList() = default;
    TStringList(const TStringList& other) { *this = other; }
    TStringList(std::initializer_list<std::string_view> texts);
    bool operator==(const TStringList& other) const { return entries_ == other.entries_; }

    Closure<void()> OnChange;

private:
    struct Entry {
        std::string text;
        intptr_t object;
        bool operator==(const Entry&) const = default;
    };
    void Sort();
    void Changed();

    std::vector<Entry> entries_;
    bool sorted_ = false;
    int updates_ = 0;
    bool waiting_ = false;
};

}
