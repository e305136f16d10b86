/*
 * Builds the XML that describes a slideshow to the converter: the photos in order, a transition
 * between neighbours, music over the whole if there is a file for it, and a DVD folder as the
 * destination. The loop over the photos also sums the show's length, which AddMusic needs, so the
 * music is added after it. One video and one audio format are made at the start and written for
 * both source and destination, so that the two agree.
 */
#include "document.h"

#include "platform/base/numbers.h"
#include "platform/media/formats.h"
#include "platform/xml/document.h"

#include <algorithm>

namespace slideshow {
namespace {

constexpr double kLongestTransitionMs = 1000;

// The format is available as text, so it is parsed into a document of its own and that document's
// root is appended to the parent.
xml::Node AddFormat(xml::Node parent, IVODUzuruFormat* format, const char* name)
{
    xml::Document document;
    document.Load(media::FormatToXml(format, name));
    xml::Node const element = document.Root();
    parent.Append(element);
    return element;
}

void AddMusic(xml::Node multi_source, const Options& options, double duration, IKIVAudioFormat* audio)
{
    xml::Node overlays = multi_source.AddChild("AudioOverlays");
    AddFormat(overlays.AddChild("DestinationFormat"), audio, "AudioFormat");
    xml::Node sound = overlays.AddChild("AudioSources").AddChild("AudioSource");
    sound.SetAttribute("StartTime", "0");
    sound.SetAttribute("Duration", base::ToText(duration));
    // The fade takes three seconds but at most half of the show: 13000 ms gives 3000, while 4000
    // ms gives 2000.
    sound.SetAttribute("FadeOut", base::ToText(std::min(3000.0, duration / 2)));
    sound.AddChild("Source").SetAttribute("FilePath", options.music);
}

}

std::string ConverterDocument(const Options& options)
{
    auto const video = media::DvdVideoFormat(
        options.ntsc ? media::TvSystem::Ntsc : media::TvSystem::Pal, options.wide ? 16 : 4, options.wide ? 9 : 3);
    auto const audio = media::DvdAudioFormat();

    xml::Node converter = xml::CreateElement("VideoConverter");
    converter.SetAttribute("ThreadType", "-1");
    xml::Node multi_source = converter.AddChild("MultiSource");
    xml::Node single_source = multi_source.AddChild("SingleSource");
    xml::Node sources = single_source.AddChild("VideoSources");
    double const shown = options.seconds * 1000;
    // A photo may have a transition at both ends, so each takes at most a third of its time:
    // photos of 5 s get 1000 ms, photos of 1 s get 333.
    double const transition = std::min(kLongestTransitionMs, shown / 3);
    double duration = 0;
    for (auto& photo : options.photos) {
        // The length is still 0 at the first photo, which therefore gets no transition. A later
        // one overlaps its predecessor, which shortens the show: three photos of 5000 ms with
        // transitions of 1000 make 5000, 9000, then 13000.
        if (duration > 0 && options.transition > 0) {
            xml::Node compose = sources.AddChild("VideoCompose");
            compose.SetAttribute("Time", base::ToText(transition));
            compose.SetAttribute("effectid", std::to_string(options.transition));
            duration -= transition;
        }
        xml::Node image = sources.AddChild("ImageSource");
        image.SetAttribute("FilePath", photo);
        image.SetAttribute("ResizeType", "1");
        image.SetAttribute("Duration", base::ToText(shown));
        duration += shown;
    }
    xml::Node formats = single_source.AddChild("DestinationFormat");
    AddFormat(formats, video.Get(), "VideoFormat");
    AddFormat(formats, audio.Get(), "AudioFormat");
    if (!options.music.empty())
        AddMusic(multi_source, options, duration, audio.Get());

    xml::Node destination = converter.AddChild("Destination");
    destination.SetAttribute("FilePath", options.folder + "/");
    destination.SetAttribute("FileType", "11");
    xml::Node settings = destination.AddChild("AdditionalParam").AddChild("DVDParam");
    settings.AddChild("Params").SetAttribute("PrepareDVDFolder", "1");
    settings.AddChild("Titleset").SetAttribute("TitlesetNumber", "1");
    AddFormat(destination, video.Get(), "VideoFormat");
    AddFormat(destination, audio.Get(), "AudioFormat");
    return converter.Xml();
}

}
