#pragma once
// The "Destination" element of a converter document: which files to write, and what is in them.

#include "platform/media/formats.h"
#include "platform/media/video_file.h"
#include "vidoshift/xml_reader.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace vidoshift::UniversalConverter {

struct Destination {
    // Several paths are separated by "|".
    std::string file_path;
    // A FileType, or another number that the file writer knows.
    int32_t file_type = 0;
    // Bytes; 1 and less mean one file of any size.
    double max_file_size = 0;
    // Settings for the file writer, an "AdditionalParam" element or the empty text.
    std::string writer_settings;
    // The chapters among them, in ms and in order.
    std::vector<double> chapters;
    ComPtr<IKIVVideoFormat> video;
    std::vector<ComPtr<IKIVAudioFormat>> audio;
};

// Reads a "Destination" element; nothing when it is incomplete.
std::optional<Destination> ReadDestination(const CXMLReader& xml);

// The writer's settings for a file that begins at that time of the album: its chapters count from there.
std::string SettingsFrom(const Destination& destination, double begin);

// An empty piece counts, but not behind the last separator.
std::vector<std::string> SplitPaths(std::string_view file_path);

}
