#pragma once

#include "vidoshift/api/files.h"
#include "vidoshift/converter/output/destination.h"
#include "vidoshift/sources/composition.h"

namespace vidoshift::UniversalConverter {

// A still picture to be taken from the finished output.
struct Thumbnail {
    std::string video_path;
    std::string path;
    int32_t file_type = 0;
    int32_t width = 0;
    int32_t height = 0;
    int32_t aspect_x = 0;
    int32_t aspect_y = 0;
    double time = 0;
};

// The contents of a converter document, read once for all threads of the conversion.
struct JobSettings {
    int32_t thread_type = 0;
    // 0 for all processors of the process.
    uint64_t affinity_mask = 0;
    // Empty for the system's temporary folder.
    std::string temp_folder;
    // Null when the document has none.
    std::shared_ptr<const MultiComposition> composition;
    // Nothing when it is incomplete.
    std::optional<Destination> destination;
    Thumbnail thumbnail;

    // A DVD folder carries sub-pictures as tracks of their own.
    bool WritesDvdFolder() const { return destination && destination->file_type == FileType::DvdFolder; }
};

// Null for a text that is not well-formed.
std::shared_ptr<const JobSettings> ReadJobSettings(std::string_view document);

struct Job {
    std::shared_ptr<const JobSettings> settings;
    ComPtr<IKIVVideoFilesCache> video_files;
    ComPtr<IKIVImageFilesCache> image_files;
};

}
