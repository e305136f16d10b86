#pragma once

#include <cstdint>
#include <filesystem>
#include <string>

namespace vidoshift {

// The CRC-32 of a file's first 1024 bytes; -1, all bits set, when it cannot be read.
uint32_t ComputeFileHeadCrc(const std::string& path);

// By what one sees that a file is still the one that was opened.
struct FileMark {
    uintmax_t size = 0;
    std::filesystem::file_time_type written;
    uint32_t head_crc = 0;

    bool operator==(const FileMark&) const = default;
};

FileMark ReadFileMark(const std::string& path);

}
