/*
 * Reads the destination element and derives what each output file needs from it: the paths, and
 * writer settings whose chapters count from the file's beginning. Chapters are held twice, as
 * sorted numbers and inside the settings text; SettingsFrom rewrites the text and uses the numbers
 * only to see whether there are any. It also relies on ReadDestination having refused a
 * destination without video.
 */
#include "destination.h"

#include "platform/base/numbers.h"
#include "platform/xml/document.h"
#include "vidoshift/api/document_names.h"

#include <algorithm>

namespace vidoshift::UniversalConverter {

std::optional<Destination> ReadDestination(const CXMLReader& xml)
{
    Destination destination;
    destination.file_path = xml.GetAttribute(names::FilePath);
    destination.file_type = xml.GetInt(names::FileType);
    destination.max_file_size = xml.GetDouble(names::MaxFileSize);
    destination.writer_settings = xml.GetNode(names::AdditionalParam).GetXml();
    for (const CXMLReader& parameters : xml.GetNode(names::AdditionalParam).GetNodes()) {
        for (const CXMLReader& chapter : parameters.GetNode(names::Chapters).GetNodes(names::Chapter))
            destination.chapters.push_back(chapter.GetDouble(names::TimeStamp));
    }
    std::ranges::sort(destination.chapters);
    destination.video = media::FormatFromXml(xml.GetNode(names::VideoFormat).Node()).As<IKIVVideoFormat>();
    for (const CXMLReader& element : xml.GetNodes(names::AudioFormat))
        destination.audio.push_back(media::FormatFromXml(element.Node()).As<IKIVAudioFormat>());
    // One unusable audio format refuses the whole destination, but having no audio at all is
    // accepted.
    if (destination.file_path.empty() || !destination.video || std::ranges::count(destination.audio, nullptr))
        return std::nullopt;
    if (auto const bitrate = media::UncompressedBitrate(*destination.video))
        destination.video->SetBitrate(*bitrate);
    return destination;
}

std::string SettingsFrom(const Destination& destination, double begin)
{
    xml::Document settings;
    if (begin <= 0 || destination.chapters.empty() || !settings.Load(destination.writer_settings))
        return destination.writer_settings;
    // A chapter begins with the frame that is nearest to it.
    double const half_frame = destination.video->FrameRate() > 0 ? 500 / destination.video->FrameRate() : 20;
    for (xml::Node chapters : settings.Root().Select(std::string("*/") + names::Chapters)) {
        for (xml::Node chapter : chapters.Children(names::Chapter)) {
            double const time = base::ReadDouble(chapter.Attribute(names::TimeStamp).value_or("0")) - begin;
            // At 25 frames per second half a frame is 20 ms. For a file beginning at 60000, a
            // chapter at 59990 gives -10 and moves to 0, while one at 59970 gives -30 and is
            // removed.
            if (time < -half_frame)
                chapters.Remove(chapter);
            else
                chapter.SetAttribute(names::TimeStamp, base::ToText(std::max(time, 0.0)));
        }
    }
    return settings.Xml();
}

std::vector<std::string> SplitPaths(std::string_view file_path)
{
    std::vector<std::string> paths;
    // "a||b|" gives "a", an empty path and "b"; an empty text gives no paths, which
    // CDstWraper::Init refuses.
    for (size_t end; (end = file_path.find('|')) != std::string_view::npos; file_path.remove_prefix(end + 1))
        paths.emplace_back(file_path.substr(0, end));
    if (!file_path.empty())
        paths.emplace_back(file_path);
    return paths;
}

}
