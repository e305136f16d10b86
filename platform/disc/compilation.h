#pragma once

#include "platform/base/files.h"

#include <optional>

namespace disc {

// What is to be written, as a tree of files and folders. Every item is known by its place in the list; a folder comes
// before what it holds, and the root, which is none itself, before all.
class Compilation {
public:
    struct Item {
        base::Path source;
        std::string name;
        int32_t parent;
        bool folder;
    };

    // Adds a file or folder with all in it; of a folder whose path ends with a slash only what it holds. False when
    // anything had to be left out.
    bool Add(const base::Path& path);

    const std::vector<Item>& Items() const { return items_; }
    bool Empty() const { return items_.size() == 1; }
    bool HasChildren(int32_t item) const { return NextWithParent(item, item + 1).has_value(); }
    std::optional<int32_t> FirstChild(int32_t item) const { return NextWithParent(item, item + 1); }
    std::optional<int32_t> NextSibling(int32_t item) const { return NextWithParent(items_[item].parent, item + 1); }

private:
    bool AddEntry(const base::Path& entry, const base::Path& top, int32_t parent);
    bool AddContent(const base::Path& folder, const base::Path& top, int32_t parent);
    std::optional<int32_t> NextWithParent(int32_t parent, int32_t first) const;

    std::vector<Item> items_{{{}, {}, -1, true}};
};

}
