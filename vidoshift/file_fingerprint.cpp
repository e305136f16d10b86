/*
 * Identifies the state of a file cheaply by its size, write time and a checksum of its head, so
 * that two readings can be compared.
 */
#include "file_fingerprint.h"

#include "platform/base/files.h"

namespace vidoshift {

uint32_t ComputeFileHeadCrc(const std::string& path)
{
    auto const head = base::ReadBeginning(path, 1024);
    if (!head)
        return 0xFFFFFFFF;

    uint32_t crc = 0xFFFFFFFF;
    for (char const byte : *head) {
        crc ^= static_cast<uint8_t>(byte);
        for (int bit = 0; bit < 8; bit++)
            crc = crc >> 1 ^ (crc & 1 ? 0xEDB88320 : 0);
    }
    return ~crc;
}

FileFingerprint ReadFileFingerprint(const std::string& path)
{
    std::error_code error;
    FileFingerprint fingerprint;
    // On failure file_size gives uintmax_t(-1), which is what IsOfExistingFile() tests for.
    fingerprint.size = std::filesystem::file_size(path, error);
    fingerprint.written = std::filesystem::last_write_time(path, error);
    fingerprint.head_crc = ComputeFileHeadCrc(path);
    return fingerprint;
}

}
