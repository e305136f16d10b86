/*
 * Finds the container and default codecs for a file, and reads the writer's settings from XML. An
 * explicit file type outweighs the path's ending, which decides only for the automatic type and
 * between the two QuickTime containers. The file kinds handed out point into a constant table, so
 * nobody frees them and they can be compared by address.
 */
#include "settings.h"

#include "platform/base/numbers.h"
#include "platform/base/text.h"
#include "platform/media/video_file.h"
#include "platform/xml/document.h"

#include <algorithm>

namespace media::files {
namespace {

// Every ending has its dot in front and a space behind, so that a search for ".mp " does not hit
// ".mpg ". The entry without endings is found only by its type.
constexpr FileKind kKinds[] = {
    {"dvd", "", AV_CODEC_ID_MPEG2VIDEO, AV_CODEC_ID_AC3, AV_CODEC_ID_PCM_DVD},
    {"vob", ".mpg .mpeg .vob ", AV_CODEC_ID_MPEG2VIDEO, AV_CODEC_ID_MP2, AV_CODEC_ID_PCM_DVD},
    {"mpegts", ".ts .mts .m2ts ", AV_CODEC_ID_MPEG2VIDEO, AV_CODEC_ID_AC3, AV_CODEC_ID_NONE},
    {"mov", ".mov ", AV_CODEC_ID_H264, AV_CODEC_ID_AAC, AV_CODEC_ID_PCM_S16LE},
    {"mp4", ".mp4 .m4v ", AV_CODEC_ID_H264, AV_CODEC_ID_AAC, AV_CODEC_ID_NONE},
    {"asf", ".wmv .asf ", AV_CODEC_ID_WMV2, AV_CODEC_ID_WMAV2, AV_CODEC_ID_PCM_S16LE},
    {"avi", ".avi ", AV_CODEC_ID_MPEG4, AV_CODEC_ID_MP3, AV_CODEC_ID_PCM_S16LE},
    {"matroska", ".mkv ", AV_CODEC_ID_H264, AV_CODEC_ID_AC3, AV_CODEC_ID_PCM_S16LE},
};

const FileKind* ByContainer(std::string_view container)
{
    auto const found = std::ranges::find(kKinds, container, &FileKind::container);
    return found == std::end(kKinds) ? nullptr : found;
}

const FileKind* ByEnding(std::string_view path)
{
    // Looks for the slash too, so that a dot in a folder's name does not count: in "/a.b/film" the
    // slash is found last, and there is no ending.
    size_t const dot = path.find_last_of("./");
    if (dot == std::string_view::npos || path[dot] != '.')
        return nullptr;
    std::string const ending = base::LowerAscii(path.substr(dot)) + " ";
    auto const found = std::ranges::find_if(
        kKinds, [&](const FileKind& kind) { return std::string_view(kind.endings).find(ending) != std::string::npos; });
    return found == std::end(kKinds) ? nullptr : found;
}

}

const FileKind* FindFileKind(int32_t type, std::string_view path)
{
    const FileKind* const named = ByEnding(path);
    switch (static_cast<FileType>(type)) {
    case FileType::Automatic:
        return named;
    case FileType::ProgramStream:
        return ByContainer("vob");
    case FileType::WindowsMedia:
        return ByContainer("asf");
    case FileType::DvdFolder:
        return ByContainer("dvd");
    case FileType::TransportStream:
        return ByContainer("mpegts");
    default:
        if (!IsQuickTimeFamily(type))
            return nullptr;
        // Only a path that ends in .mov gets that container; any other ending, or none, gives mp4.
        return named && named == ByContainer("mov") ? named : ByContainer("mp4");
    }
}

bool ReadSettings(std::string_view xml, WriterSettings& settings)
{
    // No text is no error and leaves the settings as they are. Text that cannot be parsed fails
    // before anything is changed.
    if (xml.empty())
        return true;
    xml::Document document;
    if (!document.Load(xml))
        return false;

    xml::Node const root = document.Root();
    xml::Node const dvd = root.Child("DVDParam");
    // Without the attributes the folder is prepared and the title set is 0.
    settings.dvd.prepare_folder = base::ReadInt(dvd.Child("Params").Attribute("PrepareDVDFolder").value_or("1")) != 0;
    settings.dvd.title_set = base::ReadInt(dvd.Child("Titleset").Attribute("TitlesetNumber").value_or("0"));
    for (auto& parameters : {dvd, root.Child("QTParam"), root.Child("WMVParam")}) {
        for (auto& chapter : parameters.Child("Chapters").Children("Chapter"))
            settings.chapters.push_back(base::ReadDouble(chapter.Attribute("TimeStamp").value_or("0")));
    }
    // The chapters may come from several elements, one after the other, so their order is settled
    // only here.
    std::ranges::sort(settings.chapters);
    return true;
}

}
