#pragma once

#include "job.h"

#include <optional>
#include <vector>

namespace vidoshift::UniversalConverter {

// How a composition is cut into segments that are encoded side by side.
struct SegmentPlan {
    // Where the segments end, in ms; the last one with the composition.
    std::vector<double> ends{};
    int32_t encoders = 1;
    // For each clip that an encoder reads; 0 for as many as there are processors.
    int32_t decoder_threads = 0;
    // More threads would be of use, but pictures are too large for that.
    bool saves_memory = false;
};

// Cut after each minute.
SegmentPlan PlanPictures(const Job& job, double duration, double frame_rate);

// A composition with clips is cut into smaller pieces, for decoding takes most of the time. Cuts lie where a clip can
// be entered without decoding what comes before. Nothing for a composition without clips,
// or when it becomes something else than an MPEG-1 or 2 stream.
std::optional<SegmentPlan> PlanClips(const Job& job, double frame_rate);

int32_t ProcessorCount();

}
