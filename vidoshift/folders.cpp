#include "folders.h"

#include <algorithm>
#include <filesystem>

namespace vidoshift {

bool CreateFolderPath(std::string path)
{
    constexpr size_t kTooLong = 249;
    if (path.empty() || path.size() >= kTooLong)
        return false;
    std::ranges::replace(path, '\\', '/');
    // A relative name without a separator is refused.
    if (path.find('/') == std::string::npos)
        return false;

    // The answer of create_directories is whether it had to make one.
    std::error_code error;
    std::filesystem::create_directories(path, error);
    return std::filesystem::is_directory(path, error);
}

}
