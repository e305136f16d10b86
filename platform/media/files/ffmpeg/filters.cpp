#include "filters.h"

#include "handles.h"

extern "C" {
#include <libavutil/mem.h>
}

#include <new>

namespace media::files {
namespace {

AVFilterInOut* End(const char* name, AVFilterContext* filter)
{
    AVFilterInOut* const end = avfilter_inout_alloc();
    if (!end)
        throw std::bad_alloc();
    end->name = av_strdup(name);
    end->filter_ctx = filter;
    return end;
}

}

bool Connect(AVFilterGraph& filters, const std::string& description, AVFilterContext* source, AVFilterContext* sink)
{
    // The filters' outputs are the sink's inputs and the other way round.
    AVFilterInOut* before = End("in", source);
    AVFilterInOut* after = End("out", sink);
    int const answer = avfilter_graph_parse_ptr(&filters, description.c_str(), &after, &before, nullptr);
    avfilter_inout_free(&before);
    avfilter_inout_free(&after);
    return CheckMemory(answer) >= 0 && CheckMemory(avfilter_graph_config(&filters, nullptr)) >= 0;
}

}
