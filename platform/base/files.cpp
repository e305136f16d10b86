/*
 * Reads files whole or in part, replaces them by renaming a finished temporary file over the
 * target, and makes temporary folders that stay locked while in use. A replacement runs from
 * FollowLinks through WriteBeside, which checks the target and then creates, fills and syncs a
 * file in the same folder, to a rename by FileBeside, whose destructor deletes what was not
 * renamed. Failures of system calls mostly come back as false or an empty result with the reason
 * in errno, so the order of clean-up calls matters. A new TempFolder first removes folders in its
 * parent whose lock it can take.
 */
#include "files.h"

#include "reason.h"

#include <atomic>
#include <cerrno>
#include <cstdlib>
#include <fcntl.h>
#include <pwd.h>
#include <ranges>
#include <stdexcept>
#include <sys/file.h>
#include <sys/stat.h>

namespace base {
namespace {

constexpr char kSuite[] = "pictoreel";
constexpr int kMostLinks = 40; // as many as the system follows

Path HomeFolder()
{
    if (const char* const home = getenv("HOME"); home && *home == '/')
        return home;
    char buffer[4096];
    struct passwd entry;
    struct passwd* found = nullptr;
    return getpwuid_r(getuid(), &entry, buffer, sizeof buffer, &found) == 0 && found ? found->pw_dir : "/";
}

// A new, empty file in the folder, under a name that no one else has.
std::pair<Descriptor, Path> CreateBeside(const Path& path)
{
    // Shared by all threads; with the process number it gives names such as
    // ".pictoreel-unfinished-4711-0". If a killed process of the same number left that file,
    // O_EXCL makes open fail with EEXIST and the loop tries the next number.
    static std::atomic<unsigned> number = 0;
    for (;;) {
        Path const name = path.parent_path() /
            ("." + std::string(kUnfinished) + std::to_string(getpid()) + "-" + std::to_string(number++));
        Descriptor file(open(name.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666));
        if (file || errno != EEXIST)
            return {std::move(file), name};
    }
}

// A temporary file beside its target, deleted unless it is renamed to the target.
class FileBeside {
public:
    explicit FileBeside(Path name) : name_(std::move(name)) { }
    // A moved-from path has an unspecified value; the exchange leaves it empty, so that only one
    // object deletes the file.
    FileBeside(FileBeside&& other) noexcept : name_(std::exchange(other.name_, Path())) { }
    FileBeside& operator=(FileBeside&& other) noexcept
    {
        std::swap(name_, other.name_);
        return *this;
    }
    ~FileBeside()
    {
        int const reason = errno; // of what failed before
        if (!name_.empty())
            unlink(name_.c_str());
        errno = reason;
    }

    bool MoveTo(const Path& target)
    {
        if (!MoveQuicklyTo(target))
            return false;
        // The content is in place; a file system that cannot sync folders is no failure.
        Sync(target.parent_path());
        return true;
    }
    bool MoveQuicklyTo(const Path& target)
    {
        if (rename(name_.c_str(), target.c_str()) != 0)
            return false;
        name_.clear();
        return true;
    }
    // It stays where it is.
    Path Keep() { return std::exchange(name_, Path()); }

private:
    Path name_;
};

constexpr std::string_view kRandomEnd = "XXXXXX";

// Where the file system knows no locks, every folder counts as used.
bool IsAbandoned(const std::filesystem::directory_entry& entry, Descriptor& lock)
{
    std::string const name = entry.path().filename();
    // Matches the 21 + 6 = 27 characters of a name from TempFolder::Make; the files of
    // CreateBeside begin with a dot and are left alone.
    if (name.size() != kUnfinished.size() + kRandomEnd.size() || !name.starts_with(kUnfinished))
        return false;
    lock = OpenFolder(entry.path());
    // The lock belongs to the open file description, so a TempFolder in use is recognised even
    // within this same process.
    return lock && flock(lock.Number(), LOCK_EX | LOCK_NB) == 0;
}

void RemoveAbandonedFolders(const Path& parent)
{
    std::error_code none;
    for (auto& entry : std::filesystem::directory_iterator(parent, none)) {
        // The lock stays held until the folder is removed; a TempFolder::Make that waits for it
        // then finds its folder gone and makes another.
        if (Descriptor lock; IsAbandoned(entry, lock))
            RemoveFolder(entry.path(), lock);
    }
}

// Lets the disk begin.
int StartSync(int file)
{
    // Offset 0 and length 0 mean the whole file. The call starts the writing without waiting for
    // its end, and its result does not count.
    sync_file_range(file, 0, 0, SYNC_FILE_RANGE_WRITE);
    return 0;
}

// The content on the disk, with the access rights of the target.
std::optional<FileBeside> WriteBeside(const Path& target, std::string_view content, int (*sync)(int file) = fsync)
{
    if (!CanBeReplaced(target))
        return std::nullopt;
    auto [file, name] = CreateBeside(target);
    if (!file)
        return std::nullopt;
    FileBeside beside(name);
    // The rights come before the content, so that nothing is written under the default rights of a
    // new file. Close is checked too, because some file systems report a failed write only then.
    if (!CopyRights(target, file) || !WriteAll(file, content) || sync(file.Number()) != 0 || !file.Close())
        return std::nullopt;
    return beside;
}

struct Replacement {
    Path target;
    FileBeside written;
    std::optional<FileBeside> old;
};

[[noreturn]] void ThrowNotReplaced(const Path& path)
{
    throw std::filesystem::filesystem_error("", path, LastError());
}

// The last one first. Gives a line for each that stays where it is.
std::string PutBack(std::vector<Replacement>& replaced)
{
    std::string kept;
    for (auto& [target, written, old] : replaced | std::views::reverse) {
        // A target without an old copy was not there before, so putting back means removing it. If
        // a copy cannot be renamed back, Keep saves it from its destructor, which would delete the
        // old content.
        if (!old)
            unlink(target.c_str());
        else if (!old->MoveTo(target))
            kept += "\nThe old content of '" + target.string() + "' is now in '" + old->Keep().string() + "'";
    }
    return kept;
}

}

Descriptor OpenFile(const Path& path, uintmax_t& size)
{
    // O_NONBLOCK lets open return at once for a pipe without a writer, so that the type can be
    // checked below.
    Descriptor file(open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK));
    struct stat about;
    if (!file || fstat(file.Number(), &about) != 0)
        return {};
    if (!S_ISREG(about.st_mode)) {
        // Closed first, because closing could overwrite errno.
        file.Close();
        errno = EINVAL;
        return {};
    }
    size = static_cast<uintmax_t>(about.st_size);
    return file;
}

std::optional<size_t> ReadUpTo(const Descriptor& file, char* bytes, size_t count)
{
    size_t done = 0;
    while (done < count) {
        ssize_t const got = read(file.Number(), bytes + done, count - done);
        if (got < 0 && errno == EINTR)
            continue;
        if (got < 0)
            return std::nullopt;
        if (got == 0)
            break;
        done += got;
    }
    return done;
}

bool WriteAll(const Descriptor& file, std::string_view content)
{
    while (!content.empty()) {
        ssize_t const written = write(file.Number(), content.data(), content.size());
        if (written < 0 && errno == EINTR)
            continue;
        if (written <= 0)
            return false;
        content.remove_prefix(written);
    }
    return true;
}

std::optional<std::string> ReadFile(const Path& path)
{
    uintmax_t size = 0;
    Descriptor const file = OpenFile(path, size);
    if (!file)
        return std::nullopt;

    std::string content;
    size_t length = 0;
    // A file of 10000 bytes gets room for 14096; the 10000 read do not fill it, and the loop ends.
    // A full buffer means that there may be more, as when the file has grown meanwhile.
    do {
        // With room for more than expected, the first time reaches the end of the file.
        content.resize(length + static_cast<size_t>(size) + 4096);
        auto const got = ReadUpTo(file, content.data() + length, content.size() - length);
        if (!got)
            return std::nullopt;
        length += *got;
    } while (length == content.size());
    content.resize(length);
    return content;
}

std::optional<std::string> ReadBeginning(const Path& path, size_t bytes)
{
    uintmax_t size = 0;
    Descriptor const file = OpenFile(path, size);
    if (!file)
        return std::nullopt;
    std::string beginning(bytes, '\0');
    auto const length = ReadUpTo(file, beginning.data(), bytes);
    if (!length)
        return std::nullopt;
    beginning.resize(*length);
    return beginning;
}

Path FollowLinks(const Path& path)
{
    Path place = path;
    std::error_code none;
    // A relative link counts from its own folder: /a/x with the content ../b/y leads to /a/../b/y;
    // an absolute one replaces the path. The limit ends the loop for links that lead in a circle.
    for (int links = 0; links < kMostLinks && std::filesystem::is_symlink(place, none); links++)
        place = place.parent_path() / std::filesystem::read_symlink(place, none);
    return place;
}

bool CanBeReplaced(const Path& path)
{
    struct stat about;
    if (stat(path.c_str(), &about) != 0 || S_ISREG(about.st_mode))
        return true;
    errno = S_ISDIR(about.st_mode) ? EISDIR : EINVAL;
    return false;
}

bool ReplaceFile(const Path& path, std::string_view content)
{
    // Links are followed first, or the rename would replace the link itself instead of the file
    // behind it.
    Path const target = FollowLinks(path);
    auto written = WriteBeside(target, content);
    return written && written->MoveTo(target);
}

bool ReplaceFileQuickly(const Path& path, std::string_view content)
{
    Path const target = FollowLinks(path);
    auto written = WriteBeside(target, content, StartSync);
    return written && written->MoveQuicklyTo(target);
}

void ReplaceFiles(const std::vector<FileContent>& files)
{
    // Everything that may need room on the disk comes first.
    std::vector<Replacement> replacements;
    for (auto& [path, content] : files) {
        Path const target = FollowLinks(path);
        auto written = WriteBeside(target, content);
        if (!written)
            ThrowNotReplaced(path);
        std::optional<FileBeside> old;
        if (std::error_code none; exists(target, none)) {
            auto const old_content = ReadFile(target);
            // The old content is copied in advance, so that putting it back takes only a rename
            // and no new room for the content.
            old = old_content ? WriteBeside(target, *old_content) : std::nullopt;
            if (!old)
                ThrowNotReplaced(path);
        }
        replacements.push_back({target, std::move(*written), std::move(old)});
    }

    for (size_t done = 0; done < replacements.size(); done++) {
        if (replacements[done].written.MoveTo(replacements[done].target))
            continue;
        // Built before the clean-up can change errno. Of three files with the second failing, done
        // is 1: entries 1 and 2 are erased, which deletes their temporary files, and PutBack
        // restores entry 0.
        std::filesystem::filesystem_error const error("", files[done].path, LastError());
        replacements.erase(replacements.begin() + done, replacements.end());
        if (std::string const kept = PutBack(replacements); !kept.empty())
            throw std::runtime_error(ReasonOf(error) + kept);
        throw error;
    }
}

bool CopyRights(const Path& from, const Descriptor& to)
{
    struct stat about;
    // The mask drops the file type: 0100644 becomes 0644.
    return stat(from.c_str(), &about) != 0 || fchmod(to.Number(), about.st_mode & 07777) == 0 || errno == EPERM ||
        errno == ENOTSUP || errno == ENOSYS;
}

bool Sync(const Path& path)
{
    // parent_path gives an empty path for a bare file name, which means the current folder.
    Descriptor const opened(open(path.empty() ? "." : path.c_str(), O_RDONLY | O_CLOEXEC));
    return opened && fsync(opened.Number()) == 0;
}

bool CreateFolders(const Path& folder)
{
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    return std::filesystem::is_directory(folder, error);
}

Descriptor OpenFolder(const Path& folder)
{
    return Descriptor(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC));
}

Path PathTo(const Descriptor& opened)
{
    return "/proc/self/fd/" + std::to_string(opened.Number());
}

std::error_code RemoveFolder(const Path& folder, const Descriptor& opened)
{
    std::error_code error;
    std::filesystem::directory_iterator entry(PathTo(opened), error), end;
    while (!error && entry != end) {
        std::filesystem::remove_all(entry->path(), error);
        if (!error)
            entry.increment(error);
    }
    // rmdir follows no link, so it needs the folder's name and not the link from PathTo.
    if (!error && rmdir(folder.c_str()) != 0)
        error = LastError();
    return error;
}

std::optional<uint64_t> FreeSpace(const Path& path)
{
    std::error_code error;
    Path existing = std::filesystem::absolute(path, error);
    // Climbs to the nearest folder that exists: for /data/new/x with only /data there, to /data.
    // At the root has_relative_path is false, which ends the loop.
    while (!std::filesystem::exists(existing, error) && existing.has_relative_path())
        existing = existing.parent_path();
    auto const space = std::filesystem::space(existing, error);
    return error ? std::nullopt : std::optional<uint64_t>(space.available);
}

Path UserConfigFolder()
{
    const char* const configured = getenv("XDG_CONFIG_HOME");
    if (configured && Path(configured).is_absolute())
        return Path(configured) / kSuite;
    return HomeFolder() / ".config" / kSuite;
}

Path SystemConfigFolder()
{
    const char* const configured = getenv("XDG_CONFIG_DIRS");
    std::string_view const folders = configured && *configured == '/' ? configured : "/etc/xdg";
    return Path(folders.substr(0, folders.find(':'))) / kSuite;
}

bool IsUnfinished(std::string_view name)
{
    // The bool serves as the number of characters to skip, 1 for a leading dot and 0 otherwise.
    return name.substr(name.starts_with(".")).starts_with(kUnfinished);
}

TempFolder::TempFolder()
{
    std::error_code error;
    Make(std::filesystem::temp_directory_path(error));
}

TempFolder::TempFolder(const Path& parent)
{
    Make(parent);
}

void TempFolder::Make(const Path& parent)
{
    RemoveAbandonedFolders(parent);
    std::string name;
    std::error_code none;
    do {
        name = parent / std::string(kUnfinished).append(kRandomEnd);
        if (!mkdtemp(name.data()))
            return;
        lock_ = OpenFolder(name);
        while (lock_ && flock(lock_.Number(), LOCK_EX) != 0 && errno == EINTR) { }
        // Until then another program may have taken it for abandoned.
    } while (!std::filesystem::exists(name, none));
    // Without an open descriptor there is no lock, and the next TempFolder could take the folder
    // for abandoned, so it is given up.
    if (lock_)
        path_ = name;
    else
        rmdir(name.c_str());
}

TempFolder::~TempFolder()
{
    std::error_code error;
    // lock_ is released only after this body, when the removal is over.
    if (!path_.empty())
        std::filesystem::remove_all(path_, error);
}

}
