#pragma once
// Files, folders and disks. Paths may have "\" between their names, and one more delimiter at the end.

#include <atomic>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

struct FILETIME {
    uint32_t dwLowDateTime = 0;
    uint32_t dwHighDateTime = 0;
};

namespace KIVUTILS {

// 0 nothing is there, 1 a file, 2 a folder. The name may have wildcards; then the first that fits counts.
int FileExists(const std::string& path);
bool DirectoryExists(const std::string& path);
// 0 when there is no such file.
int64_t FileSize(const std::string& path);

// Links inside a folder are files of their own here, wherever they lead.
uint64_t DirectorySize(const std::string& folder);
int32_t FileCount(const std::string& folder, bool recursive);
// A folder that does not exist is empty.
bool IsDirectoryEmpty(const std::string& folder);

// What this user may still write where the path lies; -1 when that is not known.
int64_t DiskFree(const std::string& path);
bool GetDiskFreeSpaceA(const std::string& path, uint64_t& free_bytes);

// Told how many bytes there are and how many of them are copied.
using CopyProgress = std::function<void(uint64_t total, uint64_t copied)>;
inline constexpr uint32_t COPY_FILE_FAIL_IF_EXISTS = 1;

// Once `cancel` is set, the copy ends with false. What was at the destination stays until its copy is whole.
bool CopyFileA(const std::string& source, const std::string& destination, const CopyProgress& progress = {},
    const std::atomic<bool>* cancel = nullptr, uint32_t flags = 0);
// The progress is that of the whole folder. Files that were copied before a failure stay. A folder is not copied into
// itself.
bool CopyDirectory(const std::string& source, const std::string& destination, const CopyProgress& progress = {},
    const std::atomic<bool>* cancel = nullptr, uint32_t flags = 0);
// Deletes all it can; false when something is left. Links go, what they lead to stays. A file is no folder and stays.
bool DeleteDirectory(const std::string& folder, bool keep_folder);

// A fact about a program, such as "ProductName", from the lines "name=value" of the file beside it that has its name
// and ".version"; "0.0.0.0" when it is not told.
std::string GetVersionInfo(const std::string& file, const std::string& key);
std::string FileVersion(const std::string& file);
// Only the first 1, 2 or 3 numbers.
std::string FileVersion(const std::string& file, int32_t parts);

// Paths of drives, such as C:\folder or \\server\share\folder.
char FirstDriveFromMask(uint32_t drives);
std::string ExtractDrive(const std::string& path);
std::string ExcludeDrive(const std::string& path);

// Whether a name can be a file's on every disk.
bool CheckFileName(std::string_view name);
// The first of folder/base_001.ext to _099 that is free; empty when none is. The extension has its dot.
std::string GenerateFileName(const std::string& folder, const std::string& base, const std::string& extension);
// "1023 bytes", "1 kb", "1.04 Mb", "3.00 Gb"
std::string MinimizeFileSize(int64_t size);
bool ValidFileTime(const FILETIME& time);

// With a delimiter at the end.
bool GetTempPathA(std::string& path);
// Makes a new, empty file.
bool GetTempFileNameA(std::string& path);

// Restarts the computer or turns it off; `force` does not wait for programs that object.
bool ShutdownWindows(bool reboot, bool force);

}
