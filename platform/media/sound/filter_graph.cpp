/*
 * Runs interleaved doubles through a chain of libavfilter filters described by text. The
 * constructor builds source, chain and sink; Push then feeds samples and returns whatever is
 * ready, which may be nothing. Finish ends the stream and collects the rest, so it comes last.
 */
#include "filter_graph.h"

#include "platform/media/files/ffmpeg/samples.h"

extern "C" {
#include <libavfilter/buffersink.h>
#include <libavfilter/buffersrc.h>
#include <libavutil/channel_layout.h>
}

#include <cstring>
#include <new>

namespace media {

using files::CheckMemory;

FilterGraph::FilterGraph(const std::string& description, const StreamFormat& format)
    : format_(format)
    , graph_(avfilter_graph_alloc())
{
    if (!graph_)
        throw std::bad_alloc();
    graph_->nb_threads = 1;
    if (!Build(description))
        out_ = nullptr;
}

bool FilterGraph::Build(const std::string& description)
{
    AVChannelLayout const layout = files::LayoutOf(format_.channels);
    char layout_name[64];
    av_channel_layout_describe(&layout, layout_name, sizeof layout_name);
    std::string const rate = std::to_string(format_.sample_rate);
    std::string const source =
        "sample_fmt=dbl:sample_rate=" + rate + ":time_base=1/" + rate + ":channel_layout=" + layout_name;
    if (CheckMemory(avfilter_graph_create_filter(
            &in_, avfilter_get_by_name("abuffer"), "in", source.c_str(), nullptr, graph_.get())) < 0 ||
        CheckMemory(avfilter_graph_create_filter(
            &out_, avfilter_get_by_name("abuffersink"), "out", nullptr, nullptr, graph_.get())) < 0)
        return false;

    // Whatever format the filters produce, the chain ends in interleaved doubles of the original
    // rate and layout, as Pull expects.
    std::string const chain =
        description + ",aformat=sample_fmts=dbl:sample_rates=" + rate + ":channel_layouts=" + layout_name;
    return files::Connect(*graph_, chain, in_, out_);
}

Samples FilterGraph::Push(const Samples& samples)
{
    Samples ready;
    if (samples.empty())
        return ready;
    // 960 doubles in stereo are 480 samples of each channel. The input must hold whole groups of
    // channels, since the copy below takes all of it.
    auto const count = static_cast<int32_t>(samples.size() / format_.channels);
    auto const frame =
        files::NewSound({AV_SAMPLE_FMT_DBL, format_.sample_rate, files::LayoutOf(format_.channels)}, count);
    // The time base is one sample, so the running count is the time stamp.
    frame->pts = pushed_;
    std::memcpy(frame->data[0], samples.data(), samples.size() * sizeof(double));
    pushed_ += count;
    if (CheckMemory(av_buffersrc_add_frame(in_, frame.get())) >= 0)
        Pull(ready);
    return ready;
}

Samples FilterGraph::Finish()
{
    Samples rest;
    // A null frame marks the end of the stream, upon which filters release what they still hold.
    if (CheckMemory(av_buffersrc_add_frame(in_, nullptr)) >= 0)
        Pull(rest);
    return rest;
}

void FilterGraph::Pull(Samples& samples)
{
    files::FrameHandle const frame = files::NewFrame();
    // A negative result ends the loop, both when the filters want more input and when the stream
    // is over.
    while (CheckMemory(av_buffersink_get_frame(out_, frame.get())) >= 0) {
        auto const first = reinterpret_cast<const double*>(frame->data[0]);
        samples.insert(samples.end(), first, first + size_t(frame->nb_samples) * format_.channels);
        av_frame_unref(frame.get());
    }
}

}
