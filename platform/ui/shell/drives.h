#pragma once

#include "platform/base/files.h"

#include <string>
#include <vector>

namespace ui {

enum TDriveKind { dkFixed, dkRemovable, dkCDROM, dkRAMDisk, dkRemote };

struct Drive {
    std::string path; // where its folders begin
    TDriveKind kind;
    bool operator==(const Drive&) const = default;
};

// What is mounted now.
class DriveTable {
public:
    // Reads the system's own tables; a test has others.
    explicit DriveTable(
        const base::Path& mounts = "/proc/self/mountinfo", const base::Path& devices = "/sys/dev/block");

    // Those that people know as drives: the system's own disk, and what was plugged or put in or connected.
    std::vector<Drive> Listed() const;
    // The drive that a path lies on, listed or not.
    Drive Of(const std::string& path) const;

private:
    std::vector<Drive> drives_;
};

}
