/*
 * Reads the kernel's mount table into a list of drives and answers questions about it. The
 * constructor does the reading once, so a DriveTable is a snapshot, and a later mount shows in a
 * new object. Each mount gets its kind from its file system first and its device second. Of finds
 * the mount that a path lies on, and Listed calls it for the root and for each path it adds.
 */
#include "drives.h"

#include <algorithm>
#include <array>
#include <sstream>

namespace ui {
namespace {

namespace fs = std::filesystem;

template <size_t Count>
bool IsOneOf(std::string_view name, const std::array<std::string_view, Count>& names)
{
    return std::ranges::find(names, name) != names.end();
}

// Spaces and the like are written as "\040".
std::string Unescaped(std::string_view text)
{
    std::string plain;
    for (size_t i = 0; i < text.size(); i++) {
        if (text[i] == '\\' && i + 3 < text.size()) {
            plain += static_cast<char>((text[i + 1] - '0') * 64 + (text[i + 2] - '0') * 8 + text[i + 3] - '0');
            i += 3;
        } else
            plain += text[i];
    }
    return plain;
}

// A partition's own folder lies in that of its disk. Disks in a USB case don't say that they are removable.
bool IsRemovable(const fs::path& device)
{
    std::error_code error;
    // The device entry is a link; its real path names the buses and the disk above it, which the
    // search for "/usb" and the look into the parent folder need.
    fs::path const folder = fs::canonical(device, error);
    return folder.native().find("/usb") != std::string::npos || base::ReadFile(folder / "removable") == "1\n" ||
        base::ReadFile(folder.parent_path() / "removable") == "1\n";
}

TDriveKind KindOf(std::string_view file_system, const std::string& device, const fs::path& devices)
{
    using namespace std::literals;
    constexpr std::array kInMemory = {"tmpfs"sv, "ramfs"sv};
    constexpr std::array kRemote = {"nfs"sv, "nfs4"sv, "cifs"sv, "smb3"sv, "fuse.sshfs"sv, "fuse.gvfsd-fuse"sv,
        "fuse.rclone"sv, "davfs"sv, "9p"sv, "ceph"sv};
    if (IsOneOf(file_system, kInMemory))
        return dkRAMDisk;
    if (IsOneOf(file_system, kRemote))
        return dkRemote;
    // Block devices with major number 11 are optical drives on Linux, so a disc with a file system
    // other than iso9660 is known too.
    if (file_system == "iso9660" || device.starts_with("11:"))
        return dkCDROM;
    return IsRemovable(devices / device) ? dkRemovable : dkFixed;
}

bool IsWithin(std::string_view path, std::string_view folder)
{
    // The next character must be a slash, or "/media" would hold "/mediafiles" as well.
    return folder == "/" || (path.starts_with(folder) && (path.size() == folder.size() || path[folder.size()] == '/'));
}

}

DriveTable::DriveTable(const base::Path& mounts, const base::Path& devices)
{
    std::istringstream lines(base::ReadFile(mounts).value_or(""));
    for (std::string line; std::getline(lines, line);) {
        // 36 35 98:0 /root /mount/point options optional... - file-system source options
        std::string skipped, device, path, word, file_system;
        std::istringstream words(line);
        words >> skipped >> skipped >> device >> skipped >> path;
        while (words >> word && word != "-") { }
        if (words >> file_system)
            drives_.push_back({Unescaped(path), KindOf(file_system, device, devices)});
    }
}

std::vector<Drive> DriveTable::Listed() const
{
    std::vector<Drive> listed = {Of("/")};
    for (const Drive& drive : drives_) {
        bool const plugged_in = IsWithin(drive.path, "/media") || IsWithin(drive.path, "/run/media") ||
            IsWithin(drive.path, "/mnt") || drive.kind == dkCDROM;
        // Two mounts may share a path. It is listed once, and Of gives the one that was mounted
        // last.
        if (plugged_in && std::ranges::find(listed, drive.path, &Drive::path) == listed.end())
            listed.push_back(Of(drive.path));
    }
    return listed;
}

Drive DriveTable::Of(const std::string& path) const
{
    std::error_code error;
    std::string const real = fs::weakly_canonical(path, error);
    Drive found{"/", dkFixed};
    // What was mounted later lies over what was there before.
    for (const Drive& drive : drives_) {
        // The longest path that holds the place wins: for "/media/disk/a", "/media/disk" beats
        // "/". At equal length the later entry does.
        if (drive.path.size() >= found.path.size() && IsWithin(error ? path : real, drive.path))
            found = drive;
    }
    return found;
}

}
