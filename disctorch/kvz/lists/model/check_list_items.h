#pragma once

#include "platform/ui/core/strings.h"

#include <memory>
#include <string>
#include <vector>

namespace disctorch {

// Texts that can be ticked and selected, each with a number or pointer of its user's. New ones are ticked.
class TCheckListItems {
public:
    TCheckListItems() = default;
    TCheckListItems(const TCheckListItems&) = delete;

    int Count() const { return static_cast<int>(entries_.size()); }
    bool Has(int index) const { return index >= 0 && index < Count(); }
    // An index out of range gives an empty text, the object 0, and neither ticked nor selected.
    const std::string& operator[](int index) const { return At(index).text; }
    intptr_t Object(int index) const { return At(index).object; }
    bool Checked(int index) const { return At(index).checked; }
    bool Selected(int index) const { return At(index).selected; }
    int IndexOf(std::string_view text) const; // -1 when there is none; the letters in either case

    // The first text to come is selected, unless it comes with an object.
    void Add(const std::string& text);
    void AddObject(const std::string& text, intptr_t object);
    // These append when the index is out of range. A sorted list refuses all other places.
    bool Insert(int index, const std::string& text);
    bool InsertObject(int index, const std::string& text, intptr_t object);
    // The new text is ticked and not selected. A sorted list refuses.
    bool Put(int index, const std::string& text);
    void Delete(int index);
    // Texts keep their ticks, selection and objects. A sorted list refuses.
    bool Move(int from, int to);
    bool Exchange(int first, int second);
    void Clear();
    // Only the texts are taken.
    void Assign(const ui::TStringList& texts);
    void operator=(const TCheckListItems& other) { Assign(other.Texts()); }
    void AddStrings(const ui::TStringList& texts); // with their objects
    ui::TStringList Texts() const; // with their objects
    // One line for each text.
    std::string Text() const { return Texts().Text(); }
    void SetText(std::string_view text);

    // A sorted list takes no text twice.
    bool Sorted() const { return sorted_; }
    void SetSorted(bool sorted);

    void SetSelected(int index, bool selected);
    void ToggleSelected(int index) { SetSelected(index, !Selected(index)); }
    void ToggleChecked(int index);

    // The index of the text that came or went, or one of these.
    static constexpr int kAppended = -1;
    static constexpr int kReplaced = -2;
    // Texts have moved: where each old index has gone, -1 for one that is deleted. Comes before OnListChange.
    ui::Closure<void(const std::vector<int>& indexes)> OnMove;
    ui::Closure<void(int index)> OnListChange;
    ui::Closure<void(int index, bool selected)> OnSelectChange;
    ui::Closure<void(int index)> OnCheckChange;

private:
    struct Entry {
        std::string text;
        intptr_t object = 0;
        bool checked = true;
        bool selected = false;
    };
    const Entry& At(int index) const;
    static const std::string& TextOf(const std::shared_ptr<Entry>& entry) { return entry->text; }
    void Place(const std::string& text, intptr_t object);
    void InsertAt(int index, std::shared_ptr<Entry> entry);
    int Deselect(int index);

    std::vector<std::shared_ptr<Entry>> entries_;
    bool sorted_ = false;
};

}
