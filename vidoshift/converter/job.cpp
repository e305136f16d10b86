/*
 * Parses a converter document into one JobSettings, which the threads of a conversion then share
 * as const. Only malformed XML yields null; a missing composition or incomplete destination is
 * left empty in the result for its users to check.
 */
#include "job.h"

#include "platform/base/numbers.h"
#include "vidoshift/api/document_names.h"

namespace vidoshift::UniversalConverter {
namespace {

// The video's path comes from the destination node itself, all else from its thumbnail child.
Thumbnail ReadThumbnail(const CXMLReader& destination)
{
    CXMLReader const xml = destination.GetNode(names::Thumbnail);
    return {
        .video_path = destination.GetAttribute(names::FilePath),
        .path = xml.GetAttribute(names::FilePath),
        .file_type = xml.GetInt(names::FileType),
        .width = xml.GetInt(names::Width),
        .height = xml.GetInt(names::Height),
        .aspect_x = xml.GetInt(names::AspectX),
        .aspect_y = xml.GetInt(names::AspectY),
        .time = xml.GetDouble(names::Time),
    };
}

}

std::shared_ptr<const JobSettings> ReadJobSettings(std::string_view document)
{
    CXMLReader xml;
    if (!xml.LoadXml(document))
        return nullptr;
    auto const settings = std::make_shared<JobSettings>();
    settings->thread_type = xml.GetInt(names::ThreadType);
    // The cast keeps the bits, so -1 selects all 64 processors.
    settings->affinity_mask = static_cast<uint64_t>(base::ReadInt64(xml.GetAttribute(names::AffinityMask)));
    settings->temp_folder = xml.GetAttribute(names::TempFolder);
    if (CXMLReader const multi_source = xml.GetNode(names::MultiSource))
        settings->composition = ReadMultiSourceXml(multi_source);
    settings->destination = ReadDestination(xml.GetNode(names::Destination));
    // Reads the node again instead of settings->destination, which may be empty.
    settings->thumbnail = ReadThumbnail(xml.GetNode(names::Destination));
    return settings;
}

}
