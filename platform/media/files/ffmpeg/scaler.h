#pragma once

#include "handles.h"

#include "platform/graphics/resample.h"

#include <zimg++.hpp>

#include <vector>

namespace media::files {

// Makes decoded pictures smaller or larger, in their own colours. It is much quicker than FFmpeg's scaler, but knows
// only pictures whose three colour planes lie apart, which is how films are decoded.
class Scaler {
public:
    // A part of the picture, with a colour for each pixel. Nothing for other kinds of pictures.
    FrameHandle Scale(const AVFrame& picture, const graphics::PixelWindow& part, int32_t width, int32_t height);

private:
    // All that a graph is built for.
    struct Task {
        int format;
        int width, height;
        AVChromaLocation chroma;
        double left, top, part_width, part_height;
        int32_t new_width, new_height;

        bool operator==(const Task&) const = default;
    };

    void Build(const Task& task);

    Task task_{};
    zimgxx::FilterGraph graph_;
    std::vector<uint8_t> memory_;
};

}
