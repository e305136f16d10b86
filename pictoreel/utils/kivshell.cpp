#include "kivshell.h"

#include "kivstrings.h"
#include "platform/base/files.h"
#include "platform/base/numbers.h"
#include "platform/base/process.h"
#include "platform/base/text.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdlib>
#include <fnmatch.h>
#include <fstream>
#include <vector>

namespace KIVUTILS {
namespace {

namespace fs = std::filesystem;

constexpr int64_t kNetworkSpace = 200 << 20;

// The path as the system knows it, without a delimiter at the end.
fs::path Native(std::string path)
{
    std::error_code error;
    if (!fs::exists(path, error))
        std::ranges::replace(path, '\\', '/');
    fs::path const native = path;
    return native.has_filename() || !native.has_relative_path() ? native : native.parent_path();
}

// What is at a path, or the first that fits its wildcards.
fs::directory_entry Find(const std::string& path)
{
    std::error_code error;
    fs::path const wanted = Native(path);
    fs::directory_entry const exact(wanted, error);
    if (exact.exists(error) || wanted.native().find_first_of("*?") == std::string::npos)
        return exact;

    std::string const pattern = wanted.filename() == "*.*" ? "*" : wanted.filename();
    for (auto& entry : fs::directory_iterator(wanted.has_parent_path() ? wanted.parent_path() : ".", error)) {
        if (fnmatch(pattern.c_str(), entry.path().filename().c_str(), 0) == 0)
            return entry;
    }
    return {};
}

constexpr auto kAllThatCanBeRead = fs::directory_options::skip_permission_denied;

bool IsFolder(const fs::directory_entry& entry)
{
    std::error_code error;
    return entry.is_directory(error) && !entry.is_symlink(error);
}

}

int FileExists(const std::string& path)
{
    std::error_code error;
    fs::directory_entry const found = Find(path);
    return !found.exists(error) ? 0 : found.is_directory(error) ? 2 : 1;
}

bool DirectoryExists(const std::string& path)
{
    std::error_code error;
    return fs::is_directory(Native(path), error);
}

int64_t FileSize(const std::string& path)
{
    std::error_code error;
    fs::directory_entry const found = Find(path);
    return found.is_regular_file(error) ? static_cast<int64_t>(found.file_size(error)) : 0;
}

uint64_t DirectorySize(const std::string& folder)
{
    std::error_code error;
    uint64_t size = 0;
    for (fs::recursive_directory_iterator entry(Native(folder), kAllThatCanBeRead, error), end; !error && entry != end;
        entry.increment(error)) {
        std::error_code missing;
        if (!entry->is_symlink(missing) && entry->is_regular_file(missing))
            size += entry->file_size(missing);
    }
    return size;
}

int32_t FileCount(const std::string& folder, bool recursive)
{
    std::error_code error;
    int32_t count = 0;
    for (fs::recursive_directory_iterator entry(Native(folder), kAllThatCanBeRead, error), end; !error && entry != end;
        entry.increment(error)) {
        if (!IsFolder(*entry))
            count++;
        else if (!recursive)
            entry.disable_recursion_pending();
    }
    return count;
}

bool IsDirectoryEmpty(const std::string& folder)
{
    std::error_code error;
    return !DirectoryExists(folder) || fs::is_empty(Native(folder), error);
}

int64_t DiskFree(const std::string& path)
{
    if (path.empty())
        return 0;
    if (path.starts_with('\\'))
        return kNetworkSpace;
    uint64_t free_bytes = 0;
    return GetDiskFreeSpaceA(path, free_bytes) ? static_cast<int64_t>(free_bytes) : -1;
}

bool GetDiskFreeSpaceA(const std::string& path, uint64_t& free_bytes)
{
    auto const space = base::FreeSpace(Native(path));
    free_bytes = space.value_or(free_bytes);
    return space.has_value();
}

namespace {

bool IsCancelled(const std::atomic<bool>* cancel)
{
    return cancel && *cancel;
}

bool CopyBytes(const fs::path& from, const fs::path& to, const CopyProgress& progress, const std::atomic<bool>* cancel)
{
    std::error_code error;
    uint64_t const total = fs::file_size(from, error);
    uint64_t copied = 0;
    std::ifstream in(from, std::ios::binary);
    std::ofstream out(to, std::ios::binary);
    std::vector<char> piece(1 << 20);
    while (in && out && !IsCancelled(cancel)) {
        in.read(piece.data(), piece.size());
        out.write(piece.data(), in.gcount());
        copied += in.gcount();
        if (progress)
            progress(total, copied);
    }
    out.close();
    return in.eof() && out && !IsCancelled(cancel);
}

bool CopyLink(const fs::path& from, const fs::path& to, uint32_t flags)
{
    std::error_code error;
    if (!(flags & COPY_FILE_FAIL_IF_EXISTS) && !fs::is_directory(fs::symlink_status(to, error)))
        fs::remove(to, error);
    fs::copy_symlink(from, to, error);
    return !error;
}

bool IsWithin(const fs::path& path, const fs::path& folder)
{
    std::error_code error;
    fs::path const inner = fs::weakly_canonical(path, error);
    fs::path const outer = fs::weakly_canonical(folder, error);
    return std::mismatch(outer.begin(), outer.end(), inner.begin(), inner.end()).first == outer.end();
}

bool CopyWhole(const fs::path& from, const fs::path& to, const CopyProgress& progress, const std::atomic<bool>* cancel,
    uint32_t flags)
{
    std::error_code error;
    if (!fs::is_regular_file(from, error) || fs::equivalent(from, to, error) || !base::CanBeReplaced(to) ||
        ((flags & COPY_FILE_FAIL_IF_EXISTS) && fs::exists(to, error)))
        return false;

    std::string part = to.parent_path() / ".KIVXXXXXX";
    if (!base::Descriptor(mkstemp(part.data())))
        return false;
    if (CopyBytes(from, part, progress, cancel)) {
        fs::permissions(part, fs::status(from, error).permissions(), error);
        fs::last_write_time(part, fs::last_write_time(from, error), error);
        fs::rename(part, to, error);
        if (!error)
            return true;
    }
    fs::remove(part, error);
    return false;
}

}

bool CopyFileA(const std::string& source, const std::string& destination, const CopyProgress& progress,
    const std::atomic<bool>* cancel, uint32_t flags)
{
    return CopyWhole(Native(source), Native(destination), progress, cancel, flags);
}

bool CopyDirectory(const std::string& source, const std::string& destination, const CopyProgress& progress,
    const std::atomic<bool>* cancel, uint32_t flags)
{
    std::error_code error;
    fs::path const from = Native(source);
    fs::path const to = Native(destination);
    if (!fs::is_directory(from, error) || IsWithin(to, from) || !base::CreateFolders(to))
        return false;

    uint64_t const total = DirectorySize(from);
    uint64_t copied = 0;
    auto const copy = [&](const fs::directory_entry& entry, const fs::path& target) {
        if (IsFolder(entry))
            return base::CreateFolders(target);
        if (entry.is_symlink(error))
            return CopyLink(entry, target, flags);
        uint64_t const before = copied;
        auto const tell = [&](uint64_t, uint64_t part) {
            copied = before + part;
            if (progress)
                progress(total, copied);
        };
        return CopyWhole(entry.path(), target, tell, cancel, flags);
    };
    fs::recursive_directory_iterator entry(from, error), end;
    for (; !error && entry != end; entry.increment(error)) {
        if (IsCancelled(cancel) || !copy(*entry, to / entry->path().lexically_relative(from)))
            return false;
    }
    return !error;
}

bool DeleteDirectory(const std::string& folder, bool keep_folder)
{
    std::error_code error;
    fs::path const path = Native(folder);
    fs::file_status const there = fs::status(path, error);
    if (!fs::is_directory(there))
        return there.type() == fs::file_type::not_found;

    bool deleted = true;
    if (keep_folder || !fs::is_symlink(path, error)) {
        std::vector<fs::directory_entry> entries;
        for (fs::directory_iterator entry(path, error), end; !error && entry != end; entry.increment(error))
            entries.push_back(*entry);
        deleted = !error;
        for (auto& entry : entries)
            deleted &= IsFolder(entry) ? DeleteDirectory(entry.path(), false) : fs::remove(entry, error);
    }
    return (keep_folder || fs::remove(path, error)) && deleted;
}

std::string GetVersionInfo(const std::string& file, const std::string& key)
{
    constexpr size_t kLongestLanguage = 7;
    std::string const text = base::ReadFile(Native(file).native() + ".version").value_or("");
    for (std::string_view rest = text; !rest.empty();) {
        std::string_view const line = rest.substr(0, rest.find('\n'));
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        if (!line.starts_with(key + "="))
            continue;
        std::string_view const value = line.substr(key.size() + 1);
        return key == "Language" ? base::ToUtf8(base::ToUtf16(value).substr(0, kLongestLanguage)) : std::string(value);
    }
    return "0.0.0.0";
}

std::string FileVersion(const std::string& file)
{
    return GetVersionInfo(file, "FileVersion");
}

std::string FileVersion(const std::string& file, int32_t parts)
{
    std::string const version = FileVersion(file);
    std::string_view rest = version;
    std::array<int32_t, 3> numbers{};
    size_t read = 0;
    for (int32_t& number : numbers) {
        auto const taken = base::TakeNumber<int32_t>(rest);
        if (!taken)
            break;
        number = *taken;
        read++;
        if (!rest.starts_with('.'))
            break;
        rest.remove_prefix(1);
    }
    if (read == 0 || parts < 1 || parts > 3)
        return version;
    std::string text = base::ToText(int64_t(numbers[0]));
    for (int32_t i = 1; i < parts; i++)
        text += "." + base::ToText(int64_t(numbers[i]));
    return text;
}

char FirstDriveFromMask(uint32_t drives)
{
    return static_cast<char>('A' + std::min(std::countr_zero(drives), 26));
}

namespace {

// "C:", "\\server\share" or nothing.
size_t DriveLength(std::string_view path)
{
    if (path.size() >= 2 && path[1] == ':')
        return 2;
    if (!path.starts_with("\\\\"))
        return 0;
    size_t const share = path.find('\\', 2);
    return share == path.npos ? 0 : std::min(path.find('\\', share + 1), path.size());
}

}

std::string ExtractDrive(const std::string& path)
{
    return path.substr(0, std::min<size_t>(DriveLength(path), 1));
}

std::string ExcludeDrive(const std::string& path)
{
    return path.substr(DriveLength(path));
}

bool CheckFileName(std::string_view name)
{
    return name.find_first_of("\\/:*?\"<>|") == name.npos;
}

std::string GenerateFileName(const std::string& folder, const std::string& base, const std::string& extension)
{
    for (int32_t number = 1; number < 100; number++) {
        std::string const path = Native(folder) / (base + "_" + LongToStr(number, 3) + extension);
        if (FileExists(path) == 0)
            return path;
    }
    return {};
}

std::string MinimizeFileSize(int64_t size)
{
    constexpr int64_t kKilo = 1024, kMega = kKilo * 1024, kGiga = kMega * 1024;
    if (size < kKilo)
        return base::ToText(size) + " bytes";
    if (size < kMega)
        return base::ToText(size / kKilo) + " kb";
    int64_t const unit = size < kGiga ? kMega : kGiga;
    int32_t const hundredths = static_cast<int32_t>(size % unit * 100 / unit);
    return base::ToText(size / unit) + "." + LongToStr(hundredths, 2) + (unit == kMega ? " Mb" : " Gb");
}

bool ValidFileTime(const FILETIME& time)
{
    return time.dwLowDateTime != 0 || time.dwHighDateTime != 0;
}

bool GetTempPathA(std::string& path)
{
    std::error_code error;
    fs::path const folder = fs::temp_directory_path(error);
    if (!error)
        path = folder / "";
    return !error;
}

bool GetTempFileNameA(std::string& path)
{
    std::string name;
    if (!GetTempPathA(name))
        return false;
    name += "KIVXXXXXX";
    if (!base::Descriptor(mkstemp(name.data())))
        return false;
    path = name;
    return true;
}

bool ShutdownWindows(bool reboot, bool force)
{
    std::vector<std::string> command = {"systemctl", reboot ? "reboot" : "poweroff"};
    if (force)
        command.push_back("--ignore-inhibitors");
    return base::RunProgram(command).exit_code == 0;
}

}
