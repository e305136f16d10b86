/*
 * Turns the paths that somebody adds into one flat list, in which each item names its parent by
 * index. Add resolves the path and goes down through AddEntry and AddContent, which call each
 * other; what cannot be taken along becomes a complaint instead of an item. ListAgain repeats that
 * walk into a fresh object, which replaces this one only when nothing was lost.
 */
#include "compilation.h"

#include <algorithm>
#include <cerrno>
#include <unistd.h>

namespace disc {
namespace {

// Compares whole parts of the paths, so /a/bc does not lie in /a/b. A folder lies in itself.
bool LiesIn(const base::Path& path, const base::Path& folder)
{
    return std::ranges::mismatch(folder, path).in1 == folder.end();
}

std::string Complaint(const base::Path& path, const std::string& reason)
{
    return path.string() + ": " + reason;
}

// Empty when the file or folder can be read.
std::string WhyUnreadable(const base::Path& path)
{
    std::error_code error;
    auto const kind = status(path, error).type();
    if (!error && access(path.c_str(), R_OK) != 0)
        error.assign(errno, std::generic_category());
    if (error)
        return error.message();
    using std::filesystem::file_type;
    return kind == file_type::regular || kind == file_type::directory ? "" : "neither a file nor a folder";
}

}

Compilation::Complaints Compilation::Add(const base::Path& path)
{
    std::error_code error;
    auto const source = canonical(path, error);
    if (error)
        return {Complaint(path, error.message())};

    // Must come before AddEntry, which checks links against the source added last. Since the
    // resolved source is handed on, an added path that is itself a link is followed wherever it
    // leads.
    added_.push_back({source, path});
    bool const has_name = path.filename() != "." && path.filename() != "..";
    Complaints left_out;
    // The path film/ has no file name, so its content goes right under the root, item 0.
    if (path.has_filename())
        AddEntry(source, has_name ? path.filename() : source.filename(), 0, left_out);
    else
        AddContent(source, 0, left_out);
    left_out_.insert(left_out.begin(), left_out.end());
    return left_out;
}

// A link to a file inside the added folder stands for the file. The folders that links lead to are written where they
// are, so no link can lead in a circle.
void Compilation::AddEntry(const base::Path& entry, const std::string& name, int32_t parent, Complaints& left_out)
{
    std::string reason = WhyUnreadable(entry);
    std::error_code error;
    bool const is_folder = is_directory(entry, error);
    base::Path source = entry;
    if (reason.empty() && is_symlink(entry, error)) {
        source = canonical(entry, error);
        if (is_folder || !LiesIn(source, added_.back().source))
            reason = "a link to a folder or out of the added one";
    }
    if (!reason.empty()) {
        left_out.push_back(Complaint(entry, reason));
        return;
    }
    // The item enters the list before its content, which needs its index as parent. A link gives
    // the name, its target the source.
    items_.push_back({source, name, parent, is_folder});
    if (is_folder)
        AddContent(source, static_cast<int32_t>(items_.size() - 1), left_out);
}

void Compilation::AddContent(const base::Path& folder, int32_t parent, Complaints& left_out)
{
    std::error_code error;
    std::vector<base::Path> entries;
    for (std::filesystem::directory_iterator next(folder, error), end; !error && next != end; next.increment(error))
        entries.push_back(next->path());
    // Folders are read in no certain order. What was found before an error is still added.
    std::ranges::sort(entries);

    if (error)
        left_out.push_back(Complaint(folder, error.message()));
    for (auto& entry : entries) {
        // Nobody wants what a killed program has left, often gigabytes.
        if (!base::IsUnfinished(entry.filename().native()))
            AddEntry(entry, entry.filename(), parent, left_out);
    }
}

Compilation::Complaints Compilation::ListAgain()
{
    Compilation now;
    std::set<std::string> lost;
    for (auto& added : added_)
        std::ranges::copy(now.Add(added.path), std::inserter(lost, lost.end()));
    std::erase_if(lost, [&](auto& complaint) { return left_out_.contains(complaint); });
    // A new complaint probably explains the missing items too, so the vague one below is for the
    // case that there is none.
    bool const has_reason = !lost.empty();

    // With the kind in the key, a file that became a folder counts as gone.
    std::set<std::pair<base::Path, bool>> there;
    for (auto& item : now.items_)
        there.emplace(item.source, item.folder);
    for (auto& item : items_) {
        if (there.contains({item.source, item.folder}))
            continue;
        std::string const reason = WhyUnreadable(item.source);
        if (!reason.empty())
            lost.insert(Complaint(item.source, reason));
        else if (!has_reason)
            lost.insert(Complaint(item.source, "not what it was any more"));
    }
    if (lost.empty())
        *this = std::move(now);
    return {lost.begin(), lost.end()};
}

base::Path Compilation::AsAdded(const base::Path& source) const
{
    // If /home/film is a link to /mnt/a, then /mnt/a/1.vob becomes /home/film/1.vob. The added
    // source itself is a separate case, as its relative path would be a dot.
    for (auto& added : added_) {
        if (LiesIn(source, added.source))
            return source == added.source ? added.path : added.path / source.lexically_relative(added.source);
    }
    return source;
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
