#include "source_files.h"

#include "platform/base/numbers.h"
#include "vidoshift/xml_reader.h"

#include <algorithm>
#include <filesystem>

namespace UniversalConverter {
namespace {

namespace fs = std::filesystem;

constexpr double kDayMs = 86'400'000;

double ClipDuration(const CXMLReader& clips, int i)
{
    double const end = base::ReadDouble(clips.GetNodeAttribute(i, "EndTime", ""));
    if (end < 0)
        return kDayMs;
    double const speed = base::ReadDouble(clips.GetNodeAttribute(i, "Speed", ""));
    return (end - base::ReadDouble(clips.GetNodeAttribute(i, "StartTime", ""))) / (speed < 0.01 ? 1 : speed);
}

// Adds the files of one composition and returns how long it lasts.
double AddComposition(std::string_view single_source, SourceFiles& files)
{
    CXMLReader reader;
    if (!reader.LoadXml(single_source) || !reader.SelectNode("VideoSources"))
        return -1;
    double duration = 0;
    reader.SelectNodes("VideoSource");
    for (int i = 0; i < reader.GetNodesCount(); i++) {
        std::string path = reader.GetNodeAttribute(i, "FilePath", "");
        if (path.empty())
            continue;
        files.media.push_back(std::move(path));
        duration += ClipDuration(reader, i);
    }
    reader.SelectNodes("ImageSource");
    for (int i = 0; i < reader.GetNodesCount(); i++) {
        files.others.push_back(reader.GetNodeAttribute(i, "FilePath", ""));
        duration += base::ReadDouble(reader.GetNodeAttribute(i, "Duration", ""));
    }
    return duration;
}

// The XML texts of a node's children of one name.
std::vector<std::string> Children(std::string_view xml, std::string_view path, std::string_view name)
{
    std::vector<std::string> children;
    CXMLReader reader;
    if (!reader.LoadXml(xml) || (!path.empty() && !reader.SelectNode(path)) || !reader.SelectNodes(name))
        return children;
    for (int i = 0; i < reader.GetNodesCount(); i++)
        children.push_back(reader.GetNodeXml(i, ""));
    return children;
}

// The file that an element names, or a child of it.
std::string PathIn(std::string_view element, std::string_view child = {})
{
    CXMLReader reader;
    return reader.LoadXml(element) && (child.empty() || reader.SelectNode(child)) ? reader.GetAttribute("FilePath", "")
                                                                                  : "";
}

bool Holds(const fs::path& folder, const fs::path& file)
{
    std::error_code none;
    fs::path outer = fs::weakly_canonical(folder, none);
    if (outer.filename().empty())
        outer = outer.parent_path();
    fs::path const inner = fs::weakly_canonical(file, none);
    return std::ranges::mismatch(outer, inner).in1 == outer.end();
}

// "film_0.mpg" and so on come after "film.mpg".
bool IsNumbered(const fs::path& file, const fs::path& first)
{
    std::error_code none;
    std::string const name = file.stem(), start = first.stem().string() + "_";
    return name.starts_with(start) && name.find_first_not_of("0123456789", start.size()) == std::string::npos &&
        file.extension() == first.extension() && fs::equivalent(file.parent_path(), first.parent_path(), none);
}

}

SourceFiles ReadSourceFiles(std::string_view document)
{
    SourceFiles files;
    CXMLReader reader;
    if (!reader.LoadXml(document) || !reader.SelectNode("MultiSource"))
        return files;
    std::string const multi_source = reader.GetXml();
    if (!reader.SelectNode("SingleSource"))
        return files;
    files.duration = AddComposition(reader.GetXml(), files);
    files.readable = files.duration >= 0;

    for (auto& overlay : Children(multi_source, "VideoOverlays", "VideoOverlay")) {
        for (auto& single_source : Children(overlay, "", "SingleSource"))
            AddComposition(single_source, files);
    }
    for (auto& sound : Children(multi_source, "AudioOverlays/AudioSources", "AudioSource"))
        files.media.push_back(PathIn(sound, "Source"));
    for (auto& track : Children(multi_source, "AddtionalAudioTracks", "SingleSource"))
        AddComposition(track, files);
    for (auto& subtitles : Children(multi_source, "Subpictures", "Subpicture"))
        files.others.push_back(PathIn(subtitles));
    return files;
}

bool WouldOverwriteSource(const SourceFiles& sources, const OutputFiles& outputs)
{
    auto const endangers = [&](const std::string& output, const std::string& source) {
        std::error_code missing;
        if (output.empty() || !fs::exists(source, missing))
            return false;
        if (outputs.are_folders)
            return Holds(output, source);
        return fs::equivalent(output, source, missing) ||
            (outputs.may_be_cut && IsNumbered(fs::absolute(source), fs::absolute(output)));
    };
    for (auto* files : {&sources.media, &sources.others}) {
        for (auto& source : *files) {
            if (std::ranges::any_of(outputs.paths, [&](auto& output) { return endangers(output, source); }))
                return true;
        }
    }
    return false;
}

}
