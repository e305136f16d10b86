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

// What a converter document asks for, read once for all threads of the conversion.
struct Order {
    int32_t thread_type = 0;
    // 0 for all processors of the process.
    uint64_t affinity_mask = 0;
    // Empty for one of the system's.
    std::string temp_folder;
    // Null without one in the document.
    std::shared_ptr<const MultiComposition> composition;
    // Nothing when it cannot be written.
    std::optional<Destination> destination;
    Thumbnail thumbnail;

    // A DVD folder carries sub-pictures as tracks of their own.
    bool WritesDvdFolder() const { return destination && destination->file_type == FileType::DvdFolder; }
};

// Null for a text that is no document.
std::shared_ptr<const Order> ReadOrder(std::string_view document);

struct Job {
    std::shared_ptr<const Order> order;
    ComPtr<IKIVVideoFilesCache> video_files;
    ComPtr<IKIVImageFilesCache> image_files;
};

}
