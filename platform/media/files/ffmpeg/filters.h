#pragma once
// Chains of FFmpeg's filters.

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

}
