/*
 * Maps a tree of desktop, computer and disk entries onto the file system. An item holds its place,
 * its path and top_, the entry on the desktop through which it was reached. Children and Child
 * hand top_ down, and Parent uses it to climb back to the desktop or, when it is empty, to the
 * computer. Nothing is cached: what an item tells about its folder or file is looked up when
 * asked, so answers may change between calls.
 */
#include "items.h"

#include "drives.h"
#include "platform/base/text.h"

#include <QMimeDatabase>
#include <QStandardPaths>
#include <algorithm>
#include <fcntl.h>
#include <sys/stat.h>

namespace ui {
namespace {

namespace fs = std::filesystem;

constexpr char kComputerName[] = "computer:";

std::optional<std::vector<base::Path>> Entries(const base::Path& folder)
{
    std::error_code error;
    std::vector<base::Path> paths;
    // An error on the way ends the loop, and the paths read so far are dropped, so a half-read
    // folder counts as unreadable.
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error))
        paths.push_back(entry->path());
    if (error)
        return std::nullopt;
    return paths;
}

std::optional<FileDetails::Time> TimeOf(const statx_timestamp& time, bool known)
{
    if (!known)
        return std::nullopt;
    // Whole microseconds, rounded down: 123456789 nanoseconds become 123456.
    return FileDetails::Time(std::chrono::seconds(time.tv_sec) + std::chrono::microseconds(time.tv_nsec / 1000));
}

}

std::string KnownFolder(TKnownFolder folder)
{
    // In the order of TKnownFolder, which is the index.
    constexpr QStandardPaths::StandardLocation kLocations[] = {QStandardPaths::HomeLocation,
        QStandardPaths::DesktopLocation, QStandardPaths::DocumentsLocation, QStandardPaths::MusicLocation,
        QStandardPaths::PicturesLocation, QStandardPaths::MoviesLocation};
    std::string const path = QStandardPaths::writableLocation(kLocations[folder]).toStdString();
    std::error_code error;
    // A user who wants no such folder has it set to the home folder.
    bool const own = folder == kfHome || path != KnownFolder(kfHome);
    return own && fs::is_directory(path, error) ? path : "";
}

ShellItem ShellItem::Computer()
{
    return ShellItem(kComputer);
}

std::optional<ShellItem> ShellItem::Parse(const std::string& name)
{
    if (name.empty())
        return ShellItem();
    if (name == kComputerName)
        return Computer();

    std::error_code error;
    base::Path path = base::Path(name).lexically_normal();
    if (!path.is_absolute() || !fs::exists(path, error))
        return std::nullopt;
    // A trailing slash goes, so that "/home/user/" and "/home/user" give the same path and name;
    // "/" has no relative part and stays.
    if (!path.has_filename() && path.has_relative_path())
        path = path.parent_path();
    return ShellItem(kDisk, path);
}

std::string ShellItem::DisplayName() const
{
    if (place_ == kDesktop)
        return "Desktop";
    if (place_ == kComputer)
        return "Computer";
    if (!path_.has_relative_path())
        return "File system";
    return base::ToUtf8(base::ToUtf16(path_.filename().native()));
}

std::string ShellItem::ParsingName() const
{
    return place_ == kComputer ? kComputerName : path_.native();
}

std::string ShellItem::Path() const
{
    return path_;
}

ShellItem ShellItem::Parent() const
{
    // An entry on the desktop is its own top: from "/home/user/Music/a" with the top
    // "/home/user/Music" the way up is that folder, then the desktop.
    if (place_ != kDisk || path_ == top_)
        return ShellItem();
    if (top_.empty() && IsDrive())
        return Computer();
    return ShellItem(kDisk, path_.parent_path(), top_);
}

std::optional<std::vector<ShellItem>> ShellItem::Children() const
{
    std::vector<ShellItem> items;
    if (place_ == kComputer) {
        for (const Drive& drive : DriveTable().Listed())
            items.push_back(ShellItem(kDisk, drive.path));
        return items;
    }
    if (place_ == kDisk) {
        auto const paths = Entries(path_);
        if (!paths)
            return std::nullopt;
        for (const base::Path& path : *paths)
            items.push_back(ShellItem(kDisk, path, top_));
        return items;
    }

    items.push_back(Computer());
    // The desktop folder is left out here because its contents follow directly.
    for (TKnownFolder folder : {kfHome, kfDocuments, kfMusic, kfPictures, kfVideos}) {
        if (std::string const path = KnownFolder(folder); !path.empty())
            items.push_back(ShellItem(kDisk, path, path));
    }
    if (std::string const desktop = KnownFolder(kfDesktop); !desktop.empty()) {
        // Each entry is its own top; if the folder can't be read, the rest of the desktop still
        // shows.
        for (const base::Path& path : Entries(desktop).value_or(std::vector<base::Path>()))
            items.push_back(ShellItem(kDisk, path, path));
    }
    return items;
}

std::optional<ShellItem> ShellItem::Child(const std::string& name) const
{
    std::error_code error;
    base::Path const path = path_ / name;
    // The link itself is looked at, so one that leads nowhere is found here, though Parse refuses
    // it.
    if (place_ != kDisk || !fs::exists(fs::symlink_status(path, error)))
        return std::nullopt;
    return ShellItem(kDisk, path, top_);
}

bool ShellItem::IsFolder() const
{
    std::error_code error;
    return place_ != kDisk || fs::is_directory(path_, error);
}

bool ShellItem::IsDrive() const
{
    // A folder on the same device as the one above it isn't taken for the beginning of a drive.
    // The root is its own parent with the same inode, so it goes on to the full search.
    struct stat own, above;
    // Most folders need no look at all drives.
    if (place_ != kDisk || stat(path_.c_str(), &own) != 0 || stat((path_ / "..").c_str(), &above) != 0 ||
        (own.st_dev == above.st_dev && own.st_ino != above.st_ino))
        return false;
    auto const drives = DriveTable().Listed();
    return std::ranges::find(drives, path_.native(), &Drive::path) != drives.end();
}

bool ShellItem::HasChildrenFolders() const
{
    if (place_ != kDisk)
        return true;
    // A folder that can't be read counts as having none.
    auto const paths = Entries(path_);
    return paths && std::ranges::any_of(*paths, [](const base::Path& path) {
        std::error_code error;
        return fs::is_directory(path, error);
    });
}

std::string ShellItem::TypeName() const
{
    QMimeDatabase const types;
    QMimeType const type = IsFolder() ? types.mimeTypeForName("inode/directory")
                                      : types.mimeTypeForFile(path_.c_str(), QMimeDatabase::MatchExtension);
    return type.comment().toStdString();
}

FileDetails ShellItem::Details() const
{
    struct statx about;
    // No flags, so a link gives the size and times of its target.
    if (place_ != kDisk || statx(AT_FDCWD, path_.c_str(), 0, STATX_BASIC_STATS | STATX_BTIME, &about) != 0)
        return {};
    return {static_cast<int64_t>(about.stx_size), TimeOf(about.stx_btime, about.stx_mask & STATX_BTIME),
        TimeOf(about.stx_mtime, about.stx_mask & STATX_MTIME)};
}

bool ShellItem::operator==(const ShellItem& other) const
{
    std::error_code error;
    // Equal paths are compared first, since equivalent fails for a file that is gone. top_ doesn't
    // count, so the way there makes no difference.
    return place_ == other.place_ && (path_ == other.path_ || fs::equivalent(path_, other.path_, error));
}

}
