/*
 * Reads the XML of a composition into plain structures, without opening the files it names.
 * ReadMultiSourceXml takes the main composition, the subtitles, the overlays and the additional
 * tracks, and uses ReadSingleSourceXml wherever a "SingleSource" is nested. Elements that the
 * sources compare later or hand to other components are also kept as text.
 */
#include "composition.h"

#include "vidoshift/api/document_names.h"

namespace vidoshift {
namespace {

SubpictureSetting ReadSubpictureXml(const CXMLReader& xml)
{
    SubpictureSetting setting;
    setting.path = xml.GetAttribute(names::FilePath);
    setting.start_time = xml.GetDouble(names::StartTime);
    setting.end_time = xml.GetDouble(names::EndTime);
    setting.offset_in_file = xml.GetDouble(names::OffsetInFile);
    // Without a "Setting" element the look stays unset, which differs from a look with default
    // values.
    if (CXMLReader const look = xml.GetNode(names::Setting))
        setting.look = ReadSubPictureLook(look, "");
    return setting;
}

VideoOverlaySetting ReadVideoOverlayXml(const CXMLReader& xml)
{
    CXMLReader const setting = xml.GetNode(names::OverlaySetting);
    // The overlay's own picture and sound are a full composition of their own; when and how it is
    // shown stands beside it in "OverlaySetting", which is kept as text too.
    return {
        .composition = ReadSingleSourceXml(xml.GetNode(names::SingleSource)),
        .xml = setting.GetXml(),
        .start_time = setting.GetDouble(names::StartTime),
        .end_time = setting.GetDouble(names::EndTime),
        .loop = setting.GetInt(names::Loop) != 0,
        .audio_weight = setting.GetDouble(names::AudioWeight),
    };
}

}

Composition ReadSingleSourceXml(const CXMLReader& single_source)
{
    Composition composition;
    composition.settings.LoadFromXml(single_source.GetNode(names::VideoSources));
    composition.video_transforms = single_source.GetNode(names::VideoTransforms).GetXml();
    composition.audio_transforms = single_source.GetNode(names::AudioTransforms).GetXml();
    CXMLReader const format = single_source.GetNode(names::DestinationFormat);
    // The format is built from its element and then asked for its video interface, so a format of
    // another kind counts as none; likewise for the sound below.
    composition.video_format = media::FormatFromXml(format.GetNode(names::VideoFormat).Node()).As<IKIVVideoFormat>();
    composition.audio_format = media::FormatFromXml(format.GetNode(names::AudioFormat).Node()).As<IKIVAudioFormat>();
    return composition;
}

std::shared_ptr<const MultiComposition> ReadMultiSourceXml(const CXMLReader& multi_source)
{
    auto const composition = std::make_shared<MultiComposition>();
    // The main composition is set only if it has "VideoSources". Opening a multi source relies on
    // this to refuse a document without one.
    if (CXMLReader const main = multi_source.GetNode(names::SingleSource); main.GetNode(names::VideoSources))
        composition->main = ReadSingleSourceXml(main);

    CXMLReader const sub_pictures = multi_source.GetNode(names::Subpictures);
    // The text of the whole list, which Reopen compares to see whether the subtitles have changed.
    composition->sub_pictures_xml = sub_pictures.GetXml();
    for (const CXMLReader& element : sub_pictures.GetNodes(names::Subpicture))
        composition->sub_pictures.push_back(ReadSubpictureXml(element));

    CXMLReader const video_overlays = multi_source.GetNode(names::VideoOverlays);
    composition->video_overlays_xml = video_overlays.GetXml();
    for (const CXMLReader& element : video_overlays.GetNodes(names::VideoOverlay))
        composition->video_overlays.push_back(ReadVideoOverlayXml(element));

    CXMLReader const audio_overlays = multi_source.GetNode(names::AudioOverlays);
    composition->audio_overlays_xml = audio_overlays.GetXml();
    // The path stands two levels down, in the "Source" of an "AudioSource". These paths merely
    // name the files; the server gets the element as text.
    for (const CXMLReader& element : audio_overlays.GetNode(names::AudioSources).GetNodes(names::AudioSource))
        composition->overlay_sounds.push_back(element.GetNode(names::Source).GetAttribute(names::FilePath));

    // An additional track is written like a main composition and read in the same way.
    for (const CXMLReader& element : multi_source.GetNode(names::AddtionalAudioTracks).GetNodes(names::SingleSource))
        composition->additional_audio_tracks.push_back(ReadSingleSourceXml(element));
    return composition;
}

}
