#include "codecs.h"

#include "platform/base/text.h"

#include <algorithm>

namespace media::files {
namespace {

// The first row of a codec is the one that names it in a format. MPEG-1 and 2 share their internal type.
constexpr VideoCodec kVideoCodecs[] = {
    {AV_CODEC_ID_MPEG2VIDEO, 21, "MPG2"},
    {AV_CODEC_ID_MPEG1VIDEO, 21, "MPG1"},
    {AV_CODEC_ID_H264, 257, "H264"},
    {AV_CODEC_ID_H264, 257, "AVC1"},
    {AV_CODEC_ID_H264, 257, "X264"},
    {AV_CODEC_ID_MPEG4, 262, "MP4V"},
    {AV_CODEC_ID_MPEG4, 262, "DX50"},
    {AV_CODEC_ID_MPEG4, 1, "XVID"},
    {AV_CODEC_ID_MPEG4, 1, "DIVX"},
    {AV_CODEC_ID_MJPEG, 261, "MJPG"},
    {AV_CODEC_ID_DVVIDEO, 260, "DVSD"},
    {AV_CODEC_ID_VC1, 277, "WVC1"},
    {AV_CODEC_ID_WMV1, 0, "WMV1"},
    {AV_CODEC_ID_WMV2, 0, "WMV2"},
    {AV_CODEC_ID_WMV3, 0, "WMV3"},
    {AV_CODEC_ID_HEVC, 0, "HEVC"},
    {AV_CODEC_ID_VP8, 0, "VP80"},
    {AV_CODEC_ID_VP9, 0, "VP90"},
    {AV_CODEC_ID_AV1, 0, "AV01"},
    {AV_CODEC_ID_THEORA, 0, "THEO"},
};

}

uint32_t ToFourCc(std::string_view code)
{
    uint32_t value = 0;
    for (size_t i = 0; i < 4 && i < code.size(); i++)
        value |= uint32_t(uint8_t(code[i])) << 8 * i;
    return value;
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
    if (type == 0 && code == 0) {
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
