#include "jobs.h"

#include "platform/base/files.h"
#include "platform/base/text.h"

#include <algorithm>
#include <optional>

namespace disctorch {
namespace {

using base::EqualIgnoringCase;
using base::Path;

std::optional<JobType> SwitchWord(const std::string& argument)
{
    constexpr std::pair<const char*, JobType> kWords[] = {
        {"vcd", kDataJob}, {"svcd", kDataJob}, {"dvd", kDvdVideoJob}, {"bd", kBluRayJob}};
    for (auto& [word, type] : kWords) {
        if (EqualIgnoringCase(argument, word))
            return type;
    }
    return std::nullopt;
}

// The drive that "f:nowait" names, an empty one for "nowait", and nothing for other words.
std::optional<std::string> StartWord(const std::string& argument)
{
    if (EqualIgnoringCase(argument, "nowait"))
        return "";
    if (argument.empty() || !EqualIgnoringCase(argument.substr(1), ":nowait"))
        return std::nullopt;
    char const letter = argument[0];
    return std::string(1, letter >= 'a' && letter <= 'z' ? char(letter - 'a' + 'A') : letter);
}

// A folder that may not be read seems to hold nothing.
bool Holds(const Path& folder, const char* name)
{
    std::error_code error;
    return std::ranges::any_of(std::filesystem::directory_iterator(folder, error),
        [&](auto& entry) { return EqualIgnoringCase(entry.path().filename().string(), name); });
}

// The whole path with the names that the person gave. Only ".." needs to know where links lead.
Path WholePath(const Path& given)
{
    Path path;
    for (const Path& name : absolute(given)) {
        if (name == "..")
            path = canonical(path / name);
        else if (!name.empty() && name != ".")
            path /= name;
    }
    return path;
}

std::optional<Job> ReadJob(const std::string& argument, JobType type_of_files)
try {
    std::error_code error;
    Path const target = canonical(Path(argument), error);
    if (error == std::errc::permission_denied)
        return Job{absolute(Path(argument)), type_of_files}; // whoever loads it is told so
    if (error)
        return std::nullopt;
    Path path = WholePath(argument);
    if (!is_directory(target))
        return Job{path, type_of_files};

    auto const is = [&](const char* name) { return EqualIgnoringCase(target.filename().string(), name); };
    // Players know these folders by their names only.
    if ((is("BDMV") || is("VIDEO_TS") || is("AUDIO_TS")) && path.filename() != target.filename())
        path = target;
    if (is("BDMV"))
        return Job{path, kBluRayJob};
    if (is("VIDEO_TS") || is("AUDIO_TS"))
        path = path.parent_path();
    JobType const type = Holds(path, "VIDEO_TS") ? kDvdVideoJob : Holds(path, "BDMV") ? kBluRayJob : kDataJob;
    return Job{path / "", type};
} catch (const std::filesystem::filesystem_error&) {
    return std::nullopt; // it has gone in the meantime
}

}

std::string NameOf(const Job& job)
{
    Path const path = job.path;
    return path.has_filename() ? path.stem() : path.parent_path().filename();
}

CommandLine ParseCommandLine(const std::vector<std::string>& arguments)
{
    CommandLine line;
    JobType type_of_files = kDataJob;
    for (const std::string& argument : arguments) {
        auto const start = StartWord(argument);
        if (auto const type = SwitchWord(argument)) {
            type_of_files = *type;
        } else if (start && (!line.start_at_once || (line.drive.empty() && !start->empty()))) {
            line.start_at_once = true;
            line.drive = *start;
        } else if (auto const job = ReadJob(argument, type_of_files)) {
            line.jobs.push_back(*job);
        } else if (!start) { // said twice, it is still no path
            line.missing.push_back(argument);
        }
    }
    return line;
}

}
