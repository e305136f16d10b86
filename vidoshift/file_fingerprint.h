#pragma once

#include <cstdint>
#include <filesystem>
#include <string>

namespace vidoshift {

// The CRC-32 of a file's first 1024 bytes; -1, all bits set, when it cannot be read.
uint32_t ComputeFileHeadCrc(const std::string& path);

// Differs when a file was changed or replaced.
struct FileFingerprint {
    uintmax_t size = 0;
    std::filesystem::file_time_type written;
    uint32_t head_crc = 0;

    bool IsOfExistingFile() const { return size != uintmax_t(-1); }
    bool operator==(const FileFingerprint&) const = default;
};

FileFingerprint ReadFileFingerprint(const std::string& path);

}
