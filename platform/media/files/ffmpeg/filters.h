#pragma once
// Chains of FFmpeg's filters.

#include "handles.h"

#include <memory>
#include <string>

extern "C" {
#include <libavfilter/avfilter.h>
}

namespace media::files {

struct FreeFilters {
    void operator()(AVFilterGraph* filters) const { avfilter_graph_free(&filters); }
};
using FiltersHandle = std::unique_ptr<AVFilterGraph, FreeFilters>;

// Puts the filters of a description ("highpass=f=100,vibrato") between a source and a sink of the graph, which is then
// ready. False when they do not exist or do not work together.
bool Connect(AVFilterGraph& filters, const std::string& description, AVFilterContext* source, AVFilterContext* sink);

// Some options have another name in another version of FFmpeg.
bool HasOption(const char* filter, const char* option);

// A chain for pictures. It is built anew whenever their size or kind changes.
class PictureFilters {
public:
    // 0 threads are as many as there are processors.
    PictureFilters(const char* description, int threads) : description_(description), threads_(threads) { }

    // What comes out when this picture goes in. Nothing when the filters keep it back, or do not take it.
    FrameHandle Pass(FrameHandle picture);

private:
    bool Build(const AVFrame& picture);

    const char* const description_;
    int const threads_;
    FiltersHandle filters_;
    AVFilterContext* in_ = nullptr;
    AVFilterContext* out_ = nullptr;
    int width_ = 0;
    int height_ = 0;
    int format_ = AV_PIX_FMT_NONE;
};

}
