/*
 * Lets a person choose a folder through the host, with MaySelect as the test for the folders it
 * offers.
 */
#include "select_directory.h"

#include "items.h"

#include "platform/ui/control/application.h"

#include <unistd.h>

namespace ui {

bool MaySelect(const std::string& folder, KIVSelDirParams excluded, const DriveTable& drives)
{
    constexpr std::pair<TDriveKind, KIVSelDirParam> kDrives[] = {{dkRemovable, sdpExcludeRemovable},
        {dkCDROM, sdpExcludeCDROM}, {dkRAMDisk, sdpExcludeRAMDisk}, {dkRemote, sdpExcludeRemote}};
    // Of gives the innermost mount, so its kind decides for folders deep inside a drive too.
    Drive const drive = drives.Of(folder);
    for (auto [kind, exclude] : kDrives) {
        if (drive.kind == kind && excluded.Has(exclude))
            return false;
    }
    std::error_code error;
    return !(excluded.Has(sdpExcludeDrive) && drive.path == folder) &&
        !(excluded.Has(sdpExcludeLink) && std::filesystem::is_symlink(folder, error)) &&
        !(excluded.Has(sdpExcludeReadOnly) && access(folder.c_str(), W_OK) != 0);
}

bool SelectDirectory(const std::string& caption, std::string& path, KIVSelDirParams excluded)
{
    // No table is passed on, so each test reads the mounts anew and knows a drive plugged in
    // meanwhile.
    auto const selected = Application().GetHost().ChooseFolder(
        caption, path, [=](const std::string& folder) { return MaySelect(folder, excluded); });
    path = selected.value_or(path);
    return selected.has_value();
}

}
