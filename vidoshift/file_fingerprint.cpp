#include "file_fingerprint.h"

#include <array>
#include <fstream>

namespace vidoshift {

uint32_t ComputeFileHeadCrc(const std::string& path)
{
    std::ifstream file(path, std::ios::binary);
    if (!file)
        return 0xFFFFFFFF;
    std::array<char, 1024> head;
    file.read(head.data(), head.size());

    uint32_t crc = 0xFFFFFFFF;
    for (std::streamsize i = 0; i < file.gcount(); i++) {
        crc ^= static_cast<uint8_t>(head[i]);
        for (int bit = 0; bit < 8; bit++)
            crc = crc >> 1 ^ (crc & 1 ? 0xEDB88320 : 0);
    }
    return ~crc;
}

FileFingerprint ReadFileFingerprint(const std::string& path)
{
    std::error_code error;
    FileFingerprint fingerprint;
    fingerprint.size = std::filesystem::file_size(path, error);
    fingerprint.written = std::filesystem::last_write_time(path, error);
    fingerprint.head_crc = ComputeFileHeadCrc(path);
    return fingerprint;
}

}
