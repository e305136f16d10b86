#include "hdr.h"

namespace media::files {
namespace {

// White paper has 203 cd/m² in such films and becomes white here. What shines more, up to 1000 cd/m², shares the little
// room that is left above 0.8.
constexpr const char* kToScreen = "zscale=transfer=linear:primaries=bt709:npl=203,format=gbrpf32le,"
                                  "tonemap=mobius:param=0.8:peak=4.93:desat=0,"
                                  "zscale=transfer=bt709:range=full,format=gbrp";

}

HdrConverter::HdrConverter() : filters_(kToScreen, 0) { }

bool HdrConverter::IsHdr(const AVFrame& picture)
{
    return picture.color_trc == AVCOL_TRC_ARIB_STD_B67 || picture.color_trc == AVCOL_TRC_SMPTE2084;
}

FrameHandle HdrConverter::Convert(const AVFrame& picture)
{
    FrameHandle tagged = Share(picture);
    if (tagged->colorspace == AVCOL_SPC_UNSPECIFIED)
        tagged->colorspace = AVCOL_SPC_BT2020_NCL;
    if (tagged->color_primaries == AVCOL_PRI_UNSPECIFIED)
        tagged->color_primaries = AVCOL_PRI_BT2020;
    return filters_.Pass(std::move(tagged));
}

}
