#pragma once

#include "platform/ui/core/closure.h"
#include "platform/ui/core/strings.h"

#include <string>
#include <vector>

namespace disctorch {

// The tabs of a tab set, and which one is selected.
class TKVZTabList {
public:
    static constexpr intptr_t kNoObject = -1;
    static constexpr int kNoImage = -1;

    TKVZTabList() = default;
    TKVZTabList(const TKVZTabList&) = delete;
    // Takes all tabs and which one is selected. The listeners stay.
    void operator=(const TKVZTabList& other);

    int Count() const { return static_cast<int>(tabs_.size()); }
    bool Has(int index) const { return index >= 0 && index < Count(); }
    // An index out of range gives an empty caption, kNoObject and kNoImage.
    const std::string& operator[](int index) const { return At(index).caption; }
    intptr_t Object(int index) const { return At(index).object; }
    // The number of the image in its low byte and where it lies in the next one.
    int Data(int index) const { return At(index).data; }

    int Add(const std::string& caption, intptr_t object = kNoObject);
    void Insert(int index, const std::string& caption, intptr_t object = kNoObject);
    void Put(int index, const std::string& caption);
    void PutObject(int index, intptr_t object);
    void SetData(int index, int data);
    void Move(int from, int to);
    void Delete(int index);
    void Clear();
    void AddStrings(const ui::TStringList& captions);

    // The selection stays on its tab while others come and go; when that tab goes, it moves to the one before. -1 is
    // none. OnShift tells the new index before it holds.
    int Selected() const { return selected_; }
    void Select(int index);
    ui::Closure<void(int index)> OnShift;

    ui::Closure<void()> OnChange;

private:
    struct Tab {
        std::string caption;
        intptr_t object = kNoObject;
        int data = kNoImage;
    };
    const Tab& At(int index) const;
    void Shift(int by);

    std::vector<Tab> tabs_;
    int selected_ = -1;
};

}
