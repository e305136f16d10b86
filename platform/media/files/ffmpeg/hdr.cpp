#include "hdr.h"

extern "C" {
#include <libavfilter/buffersink.h>
#include <libavfilter/buffersrc.h>
}

#include <new>

namespace media::files {
namespace {

// White paper has 203 cd/m² in such films and becomes white here. What shines more, up to 1000 cd/m², shares the little
// room that is left above 0.8.
constexpr const char* kToScreen = "zscale=transfer=linear:primaries=bt709:npl=203,format=gbrpf32le,"
                                  "tonemap=mobius:param=0.8:peak=4.93:desat=0,"
                                  "zscale=transfer=bt709:range=full,format=gbrp";

}

bool HdrConverter::IsHdr(const AVFrame& picture)
{
    return picture.color_trc == AVCOL_TRC_ARIB_STD_B67 || picture.color_trc == AVCOL_TRC_SMPTE2084;
}

bool HdrConverter::Build(const AVFrame& picture)
{
    width_ = picture.width;
    height_ = picture.height;
    format_ = picture.format;
    filters_.reset(avfilter_graph_alloc());
    if (!filters_)
        throw std::bad_alloc();
    std::string const source = "width=" + std::to_string(width_) + ":height=" + std::to_string(height_) +
        ":pix_fmt=" + std::to_string(format_) + ":time_base=1/1";
    return CheckMemory(avfilter_graph_create_filter(
               &in_, avfilter_get_by_name("buffer"), "in", source.c_str(), nullptr, filters_.get())) >= 0 &&
        CheckMemory(avfilter_graph_create_filter(
            &out_, avfilter_get_by_name("buffersink"), "out", nullptr, nullptr, filters_.get())) >= 0 &&
        Connect(*filters_, kToScreen, in_, out_);
}

FrameHandle HdrConverter::Convert(const AVFrame& picture)
{
    bool const same = picture.width == width_ && picture.height == height_ && picture.format == format_;
    if ((!filters_ || !same) && !Build(picture)) {
        filters_.reset();
        return nullptr;
    }
    FrameHandle const tagged = Share(picture);
    if (tagged->colorspace == AVCOL_SPC_UNSPECIFIED)
        tagged->colorspace = AVCOL_SPC_BT2020_NCL;
    if (tagged->color_primaries == AVCOL_PRI_UNSPECIFIED)
        tagged->color_primaries = AVCOL_PRI_BT2020;
    FrameHandle converted = NewFrame();
    if (CheckMemory(av_buffersrc_add_frame(in_, tagged.get())) >= 0 &&
        CheckMemory(av_buffersink_get_frame(out_, converted.get())) >= 0)
        return converted;
    filters_.reset();
    return nullptr;
}

}
