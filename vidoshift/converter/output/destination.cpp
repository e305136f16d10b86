#include "destination.h"

#include "platform/base/numbers.h"
#include "vidoshift/xml_reader.h"

namespace UniversalConverter {
namespace {

template <class Format>
ComPtr<Format> ReadFormat(std::string_view xml)
{
    auto const format = media::FormatFromXml(xml);
    return format ? format.As<Format>() : nullptr;
}

}

std::optional<Destination> ReadDestination(std::string_view document)
{
    CXMLReader reader;
    if (!reader.LoadXml(document) || !reader.SelectNode("Destination"))
        return std::nullopt;
    std::string const element = reader.GetXml();
    if (!reader.LoadXml(element))
        return std::nullopt;

    Destination destination;
    destination.file_path = reader.GetAttribute("FilePath", "");
    if (destination.file_path.empty())
        return std::nullopt;
    destination.file_type = base::ReadInt(reader.GetAttribute("FileType", ""));
    destination.max_file_size = base::ReadDouble(reader.GetAttribute("MaxFileSize", ""));
    if (reader.SelectNode("AdditionalParam"))
        destination.writer_settings = reader.GetXml();

    reader.SelectRoot();
    if (reader.SelectNode("VideoFormat"))
        destination.video = ReadFormat<IKIVVideoFormat>(reader.GetXml());
    if (!destination.video)
        return std::nullopt;

    reader.SelectRoot();
    reader.SelectNodes("AudioFormat");
    for (int i = 0; i < reader.GetNodesCount(); i++) {
        auto const format = ReadFormat<IKIVAudioFormat>(reader.GetNodeXml(i, ""));
        if (!format)
            return std::nullopt;
        destination.audio.push_back(format);
    }
    return destination;
}

std::vector<std::string> SplitPaths(std::string_view file_path)
{
    std::vector<std::string> paths;
    for (size_t end; (end = file_path.find('|')) != std::string_view::npos; file_path.remove_prefix(end + 1))
        paths.emplace_back(file_path.substr(0, end));
    if (!file_path.empty())
        paths.emplace_back(file_path);
    return paths;
}

}
