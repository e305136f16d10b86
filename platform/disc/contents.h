#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <map>
#include <string>

namespace disc {

inline constexpr int32_t kSectorSize = 2048;

// What the image of a disc (ISO 9660) says of itself.
struct Contents {
    int32_t sectors = 0;
    // The first sector of each file and folder, by its path.
    std::map<std::string, uint32_t> entries;
};

// The lists of files come before the files, so the beginning of an image is enough. Bytes that are missing count as a
// damaged image, which has fewer entries.
Contents ReadContents(const std::function<std::string(uint64_t place, size_t size)>& read);

}
