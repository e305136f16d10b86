#include "deinterlace.h"

extern "C" {
#include <libavutil/imgutils.h>
#include <libavutil/pixdesc.h>
}

#include <algorithm>
#include <cstring>

namespace media::files {
namespace {

template <class Sample>
void FitBetween(const uint8_t* upper, const uint8_t* lower, const uint8_t* line, size_t bytes, uint8_t* fitting)
{
    auto const samples = [](auto* bytes) { return reinterpret_cast<const Sample*>(bytes); };
    const Sample *const above = samples(upper), *const below = samples(lower), *const own = samples(line);
    auto* const result = reinterpret_cast<Sample*>(fitting);
    for (size_t i = 0; i < bytes / sizeof(Sample); i++)
        result[i] = std::max(std::min(above[i], below[i]), std::min(std::max(above[i], below[i]), own[i]));
}

}

const AVFrame& Deinterlacer::Convert(const AVFrame& fields)
{
    auto const format = static_cast<AVPixelFormat>(fields.format);
    const AVPixFmtDescriptor* const kind = av_pix_fmt_desc_get(format);
    constexpr int kOthers = AV_PIX_FMT_FLAG_BE | AV_PIX_FMT_FLAG_PAL | AV_PIX_FMT_FLAG_BITSTREAM |
        AV_PIX_FMT_FLAG_HWACCEL | AV_PIX_FMT_FLAG_FLOAT;
    if (!kind || kind->flags & kOthers)
        return fields;
    auto* const fit = kind->comp[0].depth > 8 ? &FitBetween<uint16_t> : &FitBetween<uint8_t>;

    // New memory for each picture would cost more than all the rest.
    if (!whole_ || whole_->format != format || whole_->width != fields.width || whole_->height != fields.height)
        whole_ = NewPicture(format, fields.width, fields.height);
    while (whole_->nb_side_data > 0)
        av_frame_remove_side_data(whole_.get(), whole_->side_data[0]->type);
    if (av_frame_copy_props(whole_.get(), &fields) < 0)
        throw std::bad_alloc();
    for (int plane = 0; plane < av_pix_fmt_count_planes(format); plane++) {
        bool const is_chroma = plane == 1 || plane == 2;
        int const height = is_chroma ? AV_CEIL_RSHIFT(fields.height, kind->log2_chroma_h) : fields.height;
        auto const bytes = static_cast<size_t>(av_image_get_linesize(format, fields.width, plane));
        auto const line = [&](int y) { return fields.data[plane] + y * ptrdiff_t(fields.linesize[plane]); };
        for (int y = 0; y < height; y++) {
            uint8_t* const target = whole_->data[plane] + y * ptrdiff_t(whole_->linesize[plane]);
            if (y % 2 == 0)
                std::memcpy(target, line(y), bytes);
            else
                fit(line(y - 1), line(y + 1 < height ? y + 1 : y - 1), line(y), bytes, target);
        }
    }
    return *whole_;
}

}
