#pragma once
// What a composition's document says, read once. No file has been opened yet: it may be missing, and what could
// not be read is empty.

#include "vidoshift/producers/settings_array.h"

#include <memory>
#include <optional>

namespace vidoshift {

// A "SingleSource": items one after another, and the formats in which they are delivered.
struct Composition {
    CVideoSourceSettingArray settings;
    // Settings of the components that change pictures and sound; empty for none.
    std::string video_transforms;
    std::string audio_transforms;
    ComPtr<IKIVVideoFormat> video_format;
    ComPtr<IKIVAudioFormat> audio_format;
};

struct SubpictureSetting {
    std::string path;
    double start_time = 0;
    double end_time = 0;
    // What the file shows at the start.
    double offset_in_file = 0;
    std::optional<SubPictureLook> look;
};

struct VideoOverlaySetting {
    Composition composition;
    // The whole "OverlaySetting" element; the component that lays the picture over the other reads it too.
    std::string xml;
    double start_time = 0;
    double end_time = 0;
    bool loop = false;
    // Percent.
    double audio_weight = 0;
};

// A "MultiSource": a main composition with everything that is laid over it.
struct MultiComposition {
    // Nothing without one that has "VideoSources".
    std::optional<Composition> main;
    std::vector<SubpictureSetting> sub_pictures;
    std::vector<VideoOverlaySetting> video_overlays;
    std::vector<Composition> additional_audio_tracks;
    // The files that the audio overlay server will play.
    std::vector<std::string> overlay_sounds;

    // The elements as they were written. The audio overlay server reads its own; by the others one sees what changed.
    std::string sub_pictures_xml;
    std::string video_overlays_xml;
    std::string audio_overlays_xml;
};

Composition ReadSingleSourceXml(const CXMLReader& single_source);
std::shared_ptr<const MultiComposition> ReadMultiSourceXml(const CXMLReader& multi_source);

}
