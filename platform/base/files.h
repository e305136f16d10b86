#pragma once
// Files and folders. Paths are UTF-8.

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace base {

using Path = std::filesystem::path;

// The whole content; nothing when the file cannot be read to its end.
std::optional<std::string> ReadFile(const Path& path);

// Writes beside the file and renames, so that the old content stays until the new one is safely on the disk. A link is
// followed; the file keeps its access rights.
bool ReplaceFile(const Path& path, std::string_view content);

}
