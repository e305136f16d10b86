/*
 * Cuts a part out of a planar YUV picture and scales it with zimg to 4:4:4 of the same depth.
 * Scale answers with null where it cannot do this, describes the work as a Task, and has Build
 * make a new filter graph only when the Task differs from the last one. Graph and scratch memory
 * stay between calls, so a Scaler serves one call at a time.
 */
#include "scaler.h"

#include <algorithm>
#include <memory>
#include <new>

extern "C" {
#include <libavutil/pixdesc.h>
}

namespace media::files {
namespace {

// Where rows and planes must begin.
constexpr size_t kAlignment = 64;
// A little sharper than the usual cubic curve, as FFmpeg's.
constexpr double kSharpness = 0.6;

// With a colour for each pixel; none for what can't be scaled.
AVPixelFormat FullColors(const AVPixFmtDescriptor* format)
{
    constexpr uint64_t kOther = AV_PIX_FMT_FLAG_BE | AV_PIX_FMT_FLAG_RGB | AV_PIX_FMT_FLAG_ALPHA |
        AV_PIX_FMT_FLAG_FLOAT | AV_PIX_FMT_FLAG_HWACCEL;
    // Each component needs a plane of its own. NV12 fails the last test, as both its chroma
    // components lie in plane 1.
    if (!format || format->nb_components != 3 || format->flags & kOther || !(format->flags & AV_PIX_FMT_FLAG_PLANAR) ||
        format->comp[1].plane != 1 || format->comp[2].plane != 2)
        return AV_PIX_FMT_NONE;
    switch (format->comp[0].depth) {
    case 8:
        return AV_PIX_FMT_YUV444P;
    case 10:
        return AV_PIX_FMT_YUV444P10;
    case 12:
        return AV_PIX_FMT_YUV444P12;
    default:
        return AV_PIX_FMT_NONE;
    }
}

zimg_chroma_location_e ChromaLocation(AVChromaLocation location)
{
    switch (location) {
    case AVCHROMA_LOC_CENTER:
        return ZIMG_CHROMA_CENTER;
    case AVCHROMA_LOC_TOPLEFT:
        return ZIMG_CHROMA_TOP_LEFT;
    case AVCHROMA_LOC_TOP:
        return ZIMG_CHROMA_TOP;
    default:
        // An unspecified location counts as left, as it does in H.264; so do the bottom ones.
        return ZIMG_CHROMA_LEFT;
    }
}

zimgxx::zimage_format Describe(const AVPixFmtDescriptor& format, int32_t width, int32_t height)
{
    zimgxx::zimage_format description;
    description.width = width;
    description.height = height;
    description.pixel_type = format.comp[0].depth > 8 ? ZIMG_PIXEL_WORD : ZIMG_PIXEL_BYTE;
    description.depth = format.comp[0].depth;
    description.subsample_w = format.log2_chroma_w;
    description.subsample_h = format.log2_chroma_h;
    description.color_family = ZIMG_COLOR_YUV;
    description.pixel_range = ZIMG_RANGE_LIMITED; // either is left as it is
    return description;
}

bool IsAligned(const AVFrame& picture)
{
    return std::ranges::all_of(std::initializer_list<int>{0, 1, 2}, [&](int plane) {
        // The sign is tested apart: a picture stored bottom up has negative strides, and -64 would
        // pass the modulo.
        return reinterpret_cast<uintptr_t>(picture.data[plane]) % kAlignment == 0 && picture.linesize[plane] > 0 &&
            picture.linesize[plane] % kAlignment == 0;
    });
}

}

void Scaler::Build(const Task& task)
{
    task_ = {}; // should this fail halfway
    auto const format = static_cast<AVPixelFormat>(task.format);
    zimgxx::zimage_format from = Describe(*av_pix_fmt_desc_get(format), task.width, task.height);
    from.chroma_location = ChromaLocation(task.chroma);
    // The graph is told of the part instead of getting moved plane pointers. These stay aligned,
    // and chroma may begin between two samples: left = 3 is 1.5 chroma samples in 4:2:0.
    from.active_region.left = task.left;
    from.active_region.top = task.top;
    from.active_region.width = task.part_width;
    from.active_region.height = task.part_height;
    // Scale has already turned away formats for which this would be AV_PIX_FMT_NONE, which has no
    // descriptor.
    auto const* const full = av_pix_fmt_desc_get(FullColors(av_pix_fmt_desc_get(format)));
    zimgxx::zimage_format const to = Describe(*full, task.new_width, task.new_height);

    zimgxx::zfilter_graph_builder_params parameters;
    parameters.resample_filter = parameters.resample_filter_uv = ZIMG_RESIZE_BICUBIC;
    // These are B and C of the bicubic curve; with B = 0 it passes through the samples themselves.
    parameters.filter_param_a = parameters.filter_param_a_uv = 0;
    parameters.filter_param_b = parameters.filter_param_b_uv = kSharpness;
    parameters.cpu_type = ZIMG_CPU_AUTO_64B;
    graph_ = zimgxx::FilterGraph::build(from, to, &parameters);
    memory_.resize(graph_.get_tmp_size() + kAlignment);
    task_ = task;
}

FrameHandle Scaler::Scale(const AVFrame& picture, const graphics::PixelWindow& part, int32_t width, int32_t height)
{
    AVPixelFormat const full = FullColors(av_pix_fmt_desc_get(static_cast<AVPixelFormat>(picture.format)));
    if (full == AV_PIX_FMT_NONE || !IsAligned(picture))
        return nullptr;
    Task const task{picture.format, picture.width, picture.height, picture.chroma_location, part.left, part.top,
        part.width, part.height, width, height};
    FrameHandle scaled = NewFrame();
    scaled->format = full;
    scaled->width = width;
    scaled->height = height;
    // The copied properties bring timestamps and colour tags along; format and size stay as set
    // above.
    if (av_frame_get_buffer(scaled.get(), kAlignment) < 0 || av_frame_copy_props(scaled.get(), &picture) < 0)
        throw std::bad_alloc();
    try {
        if (task != task_)
            Build(task);
        zimgxx::zimage_buffer_const from;
        zimgxx::zimage_buffer to;
        for (int i = 0; i < 3; i++) {
            // ZIMG_BUFFER_MAX says that the whole plane is there, not a few rows used in turn.
            from.plane[i] = {picture.data[i], picture.linesize[i], ZIMG_BUFFER_MAX};
            to.plane[i] = {scaled->data[i], scaled->linesize[i], ZIMG_BUFFER_MAX};
        }
        void* memory = memory_.data();
        size_t space = memory_.size();
        // Aligning moves the start by at most 63 bytes, which the 64 added in Build make up for,
        // so the graph still gets all it asked for.
        graph_.process(from, to, std::align(kAlignment, space - kAlignment, memory, space));
    } catch (const zimgxx::zerror&) {
        // Only zimg's own errors become null; std::bad_alloc goes on to the caller.
        return nullptr;
    }
    return scaled;
}

}
