#pragma once

#include "drives.h"

#include "platform/ui/core/set.h"

namespace ui {

// Folders that can't be selected: on drives of some kinds, a drive itself, a link, one that this user can't write to.
enum KIVSelDirParam {
    sdpExcludeRemovable,
    sdpExcludeCDROM,
    sdpExcludeRAMDisk,
    sdpExcludeRemote,
    sdpExcludeDrive,
    sdpExcludeLink,
    sdpExcludeReadOnly,
};
using KIVSelDirParams = Set<KIVSelDirParam>;
bool MaySelect(const std::string& folder, KIVSelDirParams excluded, const DriveTable& drives = DriveTable());

// Lets the person select a folder, beginning at `path`, which it then becomes. False when they don't.
bool SelectDirectory(const std::string& caption, std::string& path, KIVSelDirParams excluded = {});

}
