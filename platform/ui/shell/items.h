#pragma once
// Folders and files in the order in which people think of them: the desktop at the top, on it the computer with its
// drives, the user's own folders, and what else lies there.

#include "platform/base/files.h"

#include <chrono>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace ui {

enum TKnownFolder { kfHome, kfDesktop, kfDocuments, kfMusic, kfPictures, kfVideos };

// The path of one of the user's own folders; empty when there is none.
std::string KnownFolder(TKnownFolder folder);

struct FileDetails {
    using Time = std::chrono::system_clock::time_point;
    int64_t size = 0;
    std::optional<Time> created; // not every disk keeps it
    std::optional<Time> modified;
};

// One place in that tree. Two items are equal when they lead to the same folder or file, whichever way.
class ShellItem {
public:
    ShellItem() = default; // the desktop
    static ShellItem Computer();
    // Takes what ParsingName gives, and the absolute path of anything that exists.
    static std::optional<ShellItem> Parse(const std::string& name);

    bool IsDesktop() const { return place_ == kDesktop; }
    std::string DisplayName() const;
    std::string ParsingName() const; // a path; the desktop's is empty
    std::string Path() const; // empty for the desktop and the computer, which hold more than one folder

    // The folder one came from; the desktop's is the desktop.
    ShellItem Parent() const;
    // All that is in it, hidden entries too, in no order. Nothing when it cannot be read.
    std::optional<std::vector<ShellItem>> Children() const;
    // What a folder on a disk holds under that name; nothing when it isn't there.
    std::optional<ShellItem> Child(const std::string& name) const;

    bool IsFolder() const;
    bool IsDrive() const; // the folder where a drive begins
    bool HasChildrenFolders() const;
    // What people call files of this kind, by the name alone.
    std::string TypeName() const;
    FileDetails Details() const;

    bool operator==(const ShellItem& other) const;

private:
    enum Place { kDesktop, kComputer, kDisk };
    ShellItem(Place place, base::Path path = {}, base::Path top = {})
        : place_(place)
        , path_(std::move(path))
        , top_(std::move(top))
    {
    }

    Place place_ = kDesktop;
    base::Path path_;
    base::Path top_; // what lies on the desktop itself and led here; empty when the way led through the computer
};

}
