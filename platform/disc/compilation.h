#pragma once

#include "platform/base/files.h"

#include <optional>
#include <set>

namespace disc {

// What is to be written, as a tree of files and folders. Every item is known by its place in the list; a folder comes
// before what it holds, and the root, which is none itself, before all.
class Compilation {
public:
    struct Item {
        base::Path source; // where it really lies
        std::string name;
        int32_t parent;
        bool folder;
    };
    // One for each file or folder that cannot be written, with the reason.
    using Complaints = std::vector<std::string>;

    // Adds a file or folder with all in it; of a folder whose path ends with a slash only what it holds. The complaints
    // are about what had to be left out.
    Complaints Add(const base::Path& path);
    // Lists again all that was added. Nothing changes when something is lost by that: the complaints are about items
    // that have gone, and about others than before that have to be left out.
    Complaints ListAgain();

    const std::vector<Item>& Items() const { return items_; }
    bool Empty() const { return items_.size() == 1; }
    bool HasChildren(int32_t item) const { return NextWithParent(item, item + 1).has_value(); }
    std::optional<int32_t> FirstChild(int32_t item) const { return NextWithParent(item, item + 1); }
    std::optional<int32_t> NextSibling(int32_t item) const { return NextWithParent(items_[item].parent, item + 1); }

    // The path of a source as it was named when it was added, be it through links.
    base::Path AsAdded(const base::Path& source) const;

private:
    void AddEntry(const base::Path& entry, const std::string& name, int32_t parent, Complaints& left_out);
    void AddContent(const base::Path& folder, int32_t parent, Complaints& left_out);
    std::optional<int32_t> NextWithParent(int32_t parent, int32_t first) const;

    struct Added {
        base::Path source;
        base::Path path; // as given
    };
    std::vector<Added> added_;
    std::set<std::string> left_out_;
    std::vector<Item> items_{{{}, {}, -1, true}};
};

}
