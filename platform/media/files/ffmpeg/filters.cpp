/*
 * Runs pictures through a chain of FFmpeg filters given as text. Pass puts a picture in at the
 * source and takes one out at the sink; Build makes the graph for the first picture and again
 * whenever size or pixel format changes, which drops the pictures that the old filters still held.
 */
#include "filters.h"

extern "C" {
#include <libavfilter/buffersink.h>
#include <libavfilter/buffersrc.h>
#include <libavutil/mem.h>
#include <libavutil/opt.h>
}

#include <new>

namespace media::files {
namespace {

// The name is a copy because avfilter_inout_free frees it along with the end.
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
    // Parsing takes the ends it has linked off these lists and leaves the rest, so both are freed
    // whatever the answer.
    int const answer = avfilter_graph_parse_ptr(&filters, description.c_str(), &after, &before, nullptr);
    avfilter_inout_free(&before);
    avfilter_inout_free(&after);
    return CheckMemory(answer) >= 0 && CheckMemory(avfilter_graph_config(&filters, nullptr)) >= 0;
}

// Needs no instance of the filter: with AV_OPT_SEARCH_FAKE_OBJ, a pointer to its class pointer
// stands in for one. False also for an unknown filter.
bool HasOption(const char* filter, const char* option)
{
    const AVFilter* const found = avfilter_get_by_name(filter);
    return found && av_opt_find(const_cast<AVClass**>(&found->priv_class), option, nullptr, 0, AV_OPT_SEARCH_FAKE_OBJ);
}

bool PictureFilters::Build(const AVFrame& picture)
{
    width_ = picture.width;
    height_ = picture.height;
    format_ = picture.format;
    filters_.reset(avfilter_graph_alloc());
    if (!filters_)
        throw std::bad_alloc();
    // Must be set before filters are added to the graph.
    filters_->nb_threads = threads_;
    std::string const source = "width=" + std::to_string(width_) + ":height=" + std::to_string(height_) +
        ":pix_fmt=" + std::to_string(format_) + ":time_base=1/1";
    return CheckMemory(avfilter_graph_create_filter(
               &in_, avfilter_get_by_name("buffer"), "in", source.c_str(), nullptr, filters_.get())) >= 0 &&
        CheckMemory(avfilter_graph_create_filter(
            &out_, avfilter_get_by_name("buffersink"), "out", nullptr, nullptr, filters_.get())) >= 0 &&
        Connect(*filters_, description_, in_, out_);
}

// The source takes over the picture's data and leaves the AVFrame empty, so the same one receives
// the output. Null with EAGAIN means that the filters want more pictures first, and the graph
// stays. After other failures it is dropped, and the next call builds a new one.
FrameHandle PictureFilters::Pass(FrameHandle picture)
{
    bool const same = picture->width == width_ && picture->height == height_ && picture->format == format_;
    if (((filters_ && same) || Build(*picture)) && CheckMemory(av_buffersrc_add_frame(in_, picture.get())) >= 0) {
        int const answer = CheckMemory(av_buffersink_get_frame(out_, picture.get()));
        if (answer >= 0 || answer == AVERROR(EAGAIN))
            return answer >= 0 ? std::move(picture) : nullptr;
    }
    filters_.reset();
    return nullptr;
}

}
