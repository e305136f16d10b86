#pragma once

#include "platform/ui/shell/items.h"

#include <string_view>

namespace pictoreel {

using namespace ui;

struct TKVZFileFilter {
    std::string Name;
    std::vector<std::string> Extensions; // with their dots

    bool Has(std::string_view extension) const; // in either case
};
// From "Photos|*.jpg;*.png|Music|*.mp3".
std::vector<TKVZFileFilter> ParseFilters(const std::string& text);

// Which icon of a list stands for a file or folder. The text is like that of filters; the names of some of them, such
// as "Folder" or "My Music", say what they are for, and their icons come first.
class FileIcons {
public:
    explicit FileIcons(const std::string& text = "");
    // -1 for none.
    int OfFile(std::string_view extension) const;
    int OfFolder(const ShellItem& folder) const;
    int OfLevelUp() const;

private:
    struct Special {
        std::string name;
        int icon;
    };
    std::vector<Special> specials_;
    std::vector<TKVZFileFilter> filters_;
};

}
