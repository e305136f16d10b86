#pragma once
// Files and folders, beyond what std::filesystem does itself (exists, file_size, equivalent for "the same file").
// Paths are UTF-8.

#include "descriptor.h"

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace base {

using Path = std::filesystem::path;

// Opens a file to read it. What is none fails at once with EINVAL: a pipe would keep us waiting for its other end.
Descriptor OpenFile(const Path& path, uintmax_t& size);
// Reads so many bytes, or up to the end of the file; gives how many there were, or nothing when reading fails.
std::optional<size_t> ReadUpTo(const Descriptor& file, char* bytes, size_t count);
// False when not all could be written.
bool WriteAll(const Descriptor& file, std::string_view content);

// The whole content; nothing when the file cannot be read to its end.
std::optional<std::string> ReadFile(const Path& path);
// The first bytes, as many as there are; nothing when the file cannot be read.
std::optional<std::string> ReadBeginning(const Path& path, size_t bytes);

// The place that a link leads to, be something there or not; any other path as it is.
Path FollowLinks(const Path& path);
// Whether a new file may take that place: a pipe, a device or a folder stays what it is. The reason is in errno.
bool CanBeReplaced(const Path& path);

// Writes beside the file and renames, so that the old content stays until the new one is safely on the disk. A link is
// followed; the file keeps its access rights.
bool ReplaceFile(const Path& path, std::string_view content);
// The same without waiting for the disk, for what is written often: a power cut may take the last changes back.
bool ReplaceFileQuickly(const Path& path, std::string_view content);

struct FileContent {
    Path path;
    std::string content;
};
// The same for files that belong together, one after another. Throws when one cannot be replaced; then the others get
// their old content back. Should even that fail, what() tells in further lines where the old content is now.
void ReplaceFiles(const std::vector<FileContent>& files);

// Gives an open file or folder the access rights of another one, if that is there. On memory cards and network shares
// everything has those of the whole disk; that is no failure.
bool CopyRights(const Path& from, const Descriptor& to);

// Waits until a file, or the list of a folder's files, is safely on the disk.
bool Sync(const Path& path);

// Makes the folder and all above it that are missing; true when it is there afterwards.
bool CreateFolders(const Path& folder);

// Holds on to a folder. Nothing, and errno tells why, for what is none; a link is none either.
Descriptor OpenFolder(const Path& folder);
// Leads to what is open, even when something else has its name by now.
Path PathTo(const Descriptor& opened);
// Removes that very folder with all it holds.
std::error_code RemoveFolder(const Path& folder, const Descriptor& opened);

// What this user may still write where the path lies, be it there already or not.
std::optional<uint64_t> FreeSpace(const Path& path);

// The suite's own folders for settings: this user's, and the one that the system's administrator keeps.
Path UserConfigFolder();
Path SystemConfigFolder();

// So begin the names of unfinished work, behind a dot or not: so long that nobody gives such a name to a thing of his
// own.
inline constexpr std::string_view kUnfinished = "pictoreel-unfinished-";
// Whether a program that was killed, or could not clear up, may have left something of that name.
bool IsUnfinished(std::string_view name);

// A new folder that only this user can enter, removed with all it holds. One that a killed program left behind goes
// when the next is made beside it.
class TempFolder {
public:
    // Below the system's folder for temporary files, or below another one.
    TempFolder();
    explicit TempFolder(const Path& parent);
    TempFolder(const TempFolder&) = delete;
    ~TempFolder();

    // Empty when the folder could not be made; right after the attempt errno tells why.
    const Path& Location() const { return path_; }

private:
    void Make(const Path& parent);

    Path path_;
    Descriptor lock_; // tells others that the folder is in use
};

}
