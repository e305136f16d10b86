#include "codecs.h"

#include "platform/base/text.h"

#include <algorithm>

namespace media::files {
namespace {

// The first row of a codec is the one that names it in a format. MPEG-1 and 2 share their internal type.
constexpr VideoCodec kVideoCodecs[] = {
    {AV_CODEC_ID_MPEG2VIDEO, kMpegVideo, "MPG2"},
    {AV_CODEC_ID_MPEG1VIDEO, kMpegVideo, "MPG1"},
    {AV_CODEC_ID_H264, kH264, "H264"},
    {AV_CODEC_ID_H264, kH264, "AVC1"},
    {AV_CODEC_ID_H264, kH264, "X264"},
    {AV_CODEC_ID_MPEG4, kMpeg4, "MP4V"},
    {AV_CODEC_ID_MPEG4, kMpeg4, "DX50"},
    {AV_CODEC_ID_MPEG4, kDivx, "XVID"},
    {AV_CODEC_ID_MPEG4, kDivx, "DIVX"},
    {AV_CODEC_ID_MJPEG, kMotionJpeg, "MJPG"},
    {AV_CODEC_ID_DVVIDEO, kDv, "DVSD"},
    {AV_CODEC_ID_VC1, kVc1, "WVC1"},
    {AV_CODEC_ID_WMV1, kNoCodec, "WMV1"},
    {AV_CODEC_ID_WMV2, kNoCodec, "WMV2"},
    {AV_CODEC_ID_WMV3, kNoCodec, "WMV3"},
    {AV_CODEC_ID_HEVC, kNoCodec, "HEVC"},
    {AV_CODEC_ID_VP8, kNoCodec, "VP80"},
    {AV_CODEC_ID_VP9, kNoCodec, "VP90"},
    {AV_CODEC_ID_AV1, kNoCodec, "AV01"},
    {AV_CODEC_ID_THEORA, kNoCodec, "THEO"},
};

}

const VideoCodec* FindVideoCodec(AVCodecID id)
{
    auto const found = std::ranges::find(kVideoCodecs, id, &VideoCodec::id);
    return found == std::end(kVideoCodecs) ? nullptr : found;
}

std::optional<AVCodecID> VideoCodecOf(IKIVVideoFormat& format)
{
    int32_t const type = format.InternalCodecType();
    uint32_t const code = format.FccHandler();
    if (type == kNoCodec && code == 0) {
        return com::Query<IKIVMPEG2VideoFormat>(&format) ? AV_CODEC_ID_MPEG2VIDEO
            : com::Query<IKIVH264VideoFormat>(&format)   ? AV_CODEC_ID_H264
            : com::Query<IKIVMPEG4VideoFormat>(&format)  ? AV_CODEC_ID_MPEG4
                                                         : AV_CODEC_ID_NONE;
    }

    std::string four_cc;
    for (int i = 0; i < 4; i++)
        four_cc += static_cast<char>(code >> 8 * i);
    for (auto& codec : kVideoCodecs) {
        if (base::EqualIgnoringCase(four_cc, codec.four_cc) || (code == 0 && type == codec.internal_type))
            return codec.id;
    }
    return std::nullopt;
}

}
