#include "compilation.h"

#include <algorithm>
#include <unistd.h>

namespace disc {
namespace {

bool LiesIn(const base::Path& path, const base::Path& folder)
{
    return std::ranges::mismatch(folder, path).in1 == folder.end();
}

}

bool Compilation::Add(const base::Path& path)
{
    std::error_code error;
    auto const source = std::filesystem::canonical(path, error);
    if (error)
        return false;
    return path.has_filename() ? AddEntry(source, source, 0) : AddContent(source, source, 0);
}

// A link to a file inside the added folder stands for the file. The folders that links lead to are written where they
// are, so no link can lead in a circle.
bool Compilation::AddEntry(const base::Path& entry, const base::Path& top, int32_t parent)
{
    std::error_code error;
    bool const is_link = is_symlink(entry, error);
    auto const source = is_link ? canonical(entry, error) : entry;
    bool const is_folder = is_directory(source, error);
    if (error || (!is_folder && !is_regular_file(source, error)) || access(source.c_str(), R_OK) != 0)
        return false;
    if (is_link && (is_folder || !LiesIn(source, top)))
        return false;

    items_.push_back({source, entry.filename(), parent, is_folder});
    return !is_folder || AddContent(source, top, static_cast<int32_t>(items_.size() - 1));
}

bool Compilation::AddContent(const base::Path& folder, const base::Path& top, int32_t parent)
{
    std::error_code error;
    std::vector<base::Path> entries;
    for (std::filesystem::directory_iterator next(folder, error), end; !error && next != end; next.increment(error))
        entries.push_back(next->path());
    std::ranges::sort(entries);

    bool complete = !error;
    for (auto& entry : entries)
        complete &= AddEntry(entry, top, parent);
    return complete;
}

std::optional<int32_t> Compilation::NextWithParent(int32_t parent, int32_t first) const
{
    for (size_t item = first; item < items_.size(); item++) {
        if (items_[item].parent == parent)
            return static_cast<int32_t>(item);
    }
    return std::nullopt;
}

}
