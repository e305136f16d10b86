#include "replacement.h"

#include "platform/base/files.h"
#include "platform/base/reason.h"
#include "platform/base/text.h"
#include "platform/dvd/folder.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace slideshow {
namespace {

namespace fs = std::filesystem;

// All but a disc's own, and what killed programs have left.
std::vector<std::string> OtherFiles(const fs::path& folder)
{
    std::vector<std::string> names = dvd::FileNames(folder);
    std::erase_if(names, [](auto& name) { return dvd::TitleSetOf(name) || base::IsUnfinished(name); });
    return names;
}

// Throws for a link: whoever has put it there may want us to move or remove somebody else's files.
base::Descriptor Open(const fs::path& folder)
{
    base::Descriptor opened = base::OpenFolder(folder);
    if (!opened)
        throw fs::filesystem_error("", folder, base::LastError());
    return opened;
}

// "Thumbs (2).db" when there is a "Thumbs.db".
fs::path FreePlace(const fs::path& folder, const fs::path& name)
{
    fs::path place = folder / name;
    for (int number = 2; fs::exists(fs::symlink_status(place)); number++)
        place = folder / (name.stem().string() + " (" + std::to_string(number) + ")" + name.extension().string());
    return place;
}

void MoveOtherFiles(const base::Descriptor& from, const base::Descriptor& to)
{
    fs::path const source = base::PathTo(from), target = base::PathTo(to);
    for (auto& name : OtherFiles(source))
        fs::rename(source / name, FreePlace(target, name));
}

// In a shared folder such as /tmp only its owner may move something, and the owner of the folder.
bool IsKeptFromUs(const fs::path& path)
{
    struct stat shared, kept;
    if (stat(path.parent_path().c_str(), &shared) != 0 || stat(path.c_str(), &kept) != 0)
        return false;
    uid_t const user = geteuid();
    return (shared.st_mode & S_ISVTX) && user != 0 && user != shared.st_uid && user != kept.st_uid;
}

}

Replacement::Replacement(const fs::path& videos)
    : place_(fs::weakly_canonical(base::FollowLinks(videos)))
    , waiting_(place_.parent_path() /
          (std::string(base::kUnfinished) + "exchange-" + base::LowerAscii(place_.filename().native())))
{
}

void Replacement::CheckThatOldCanGo() const
{
    if (IsKeptFromUs(place_))
        throw fs::filesystem_error("", place_, std::make_error_code(std::errc::operation_not_permitted));
    // A folder that moves into another one changes, too.
    for (auto& name : OtherFiles(place_)) {
        fs::path const other = place_ / name;
        if (fs::is_directory(fs::symlink_status(other)) && access(other.c_str(), W_OK) != 0)
            throw fs::filesystem_error("", other, base::LastError());
    }
}

void Replacement::Sync(const fs::path& made)
{
    for (auto& name : dvd::FileNames(made)) {
        if (!base::Sync(made / name))
            throw fs::filesystem_error("", made / name, base::LastError());
    }
    base::Sync(made); // not every file system can
}

void Replacement::Exchange(const fs::path& made) const
{
    fs::create_directory(place_); // somebody may have removed the old one to make room
    base::Descriptor const videos = Open(made);
    if (!base::CopyRights(place_, videos))
        throw fs::filesystem_error("", made, base::LastError());
    fs::rename(made, waiting_);
    MoveOtherFiles(Open(place_), videos);
    TakePlace(made);
    base::Sync(place_.parent_path());
}

void Replacement::TakePlace(const fs::path& spare) const
{
    if (renameat2(AT_FDCWD, waiting_.c_str(), AT_FDCWD, place_.c_str(), RENAME_EXCHANGE) == 0)
        return;
    // Simple file systems need two steps. Between them the new folder is whole, though it still waits.
    fs::rename(place_, spare);
    std::error_code error, none;
    fs::rename(waiting_, place_, error);
    if (!error)
        return;
    fs::rename(spare, place_, none);
    throw fs::filesystem_error("", place_, error);
}

void Replacement::CleanUp() const
{
    if (!fs::exists(fs::symlink_status(waiting_)))
        return;
    base::Descriptor const left = Open(waiting_);
    if (!fs::exists(place_)) {
        fs::rename(waiting_, place_);
        return;
    }
    MoveOtherFiles(left, Open(place_));
    if (std::error_code const error = base::RemoveFolder(waiting_, left))
        throw fs::filesystem_error("", waiting_, error);
}

}
