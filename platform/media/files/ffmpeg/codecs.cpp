/*
 * Matches the codecs that video formats name, by four characters or by internal type, with
 * FFmpeg's codec ids and pixel formats. Two fixed tables hold the pairs, and searches take the
 * first row that fits, so the order of rows decides where an id or type occurs more than once.
 */
#include "codecs.h"

#include "platform/base/text.h"

#include <algorithm>

namespace media::files {
namespace {

// The first row of a codec is the one that names it in a format, and the first row of a type is its usual codec. MPEG-1
// and 2 share theirs.
constexpr VideoCodec kVideoCodecs[] = {
    {AV_CODEC_ID_MPEG2VIDEO, kMpegVideo, "MPG2"},
    {AV_CODEC_ID_MPEG1VIDEO, kMpegVideo, "MPG1"},
    {AV_CODEC_ID_MPEG1VIDEO, kMpegVideo, "PIM1"},
    {AV_CODEC_ID_H264, kH264, "H264"},
    {AV_CODEC_ID_MPEG4, kMpeg4, "MP4V"},
    {AV_CODEC_ID_MPEG4, kDivx, "XVID"},
    {AV_CODEC_ID_MSMPEG4V2, kMsMpeg4v2, "MP42"},
    {AV_CODEC_ID_MSMPEG4V3, kMsMpeg4v3, "MP43"},
    {AV_CODEC_ID_MJPEG, kMotionJpeg, "MJPG"},
    {AV_CODEC_ID_LJPEG, kLosslessJpeg, "LJPG"},
    {AV_CODEC_ID_DVVIDEO, kDv, "DVSD"},
    {AV_CODEC_ID_SVQ1, kSorenson1, "SVQ1"},
    {AV_CODEC_ID_CINEPAK, kCinepak, "CVID"},
    {AV_CODEC_ID_H263, kH263, "H263"},
    {AV_CODEC_ID_FLV1, kSorensonH263, "S263"},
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

// Shorter codes are padded with spaces, since IsCode compares all four characters. The pixels of
// "RGB " lie blue first, hence BGR24.
constexpr struct {
    char four_cc[5];
    AVPixelFormat colors;
} kUncompressed[] = {
    {"YUY2", AV_PIX_FMT_YUYV422},
    {"YUNV", AV_PIX_FMT_YUYV422},
    {"UYVY", AV_PIX_FMT_UYVY422},
    {"UYNV", AV_PIX_FMT_UYVY422},
    {"IYUV", AV_PIX_FMT_YUV420P},
    {"NV12", AV_PIX_FMT_NV12},
    {"NV21", AV_PIX_FMT_NV21},
    {"Y41B", AV_PIX_FMT_YUV411P},
    {"Y42B", AV_PIX_FMT_YUV422P},
    {"Y800", AV_PIX_FMT_GRAY8},
    {"Y8  ", AV_PIX_FMT_GRAY8},
    {"RGB ", AV_PIX_FMT_BGR24},
    {"DIB ", AV_PIX_FMT_BGRA},
};

// The lowest byte is the first character: 0x34363248 reads as "H264". Case doesn't count, so
// "xvid" finds "XVID". A code of 0 becomes four null characters and fits no row.
bool IsCode(uint32_t four_cc, std::string_view code)
{
    std::string text;
    for (int i = 0; i < 4; i++)
        text += static_cast<char>(four_cc >> 8 * i);
    return base::EqualIgnoringCase(text, code);
}

}

// Points into the static table, so the result stays valid and is not to be freed. MPEG-1 gives the
// "MPG1" row, not "PIM1".
const VideoCodec* FindVideoCodec(AVCodecID id)
{
    auto const found = std::ranges::find(kVideoCodecs, id, &VideoCodec::id);
    return found == std::end(kVideoCodecs) ? nullptr : found;
}

// With neither code nor type, the interface of the format decides. Otherwise uncompressed formats
// are tried first, then the four characters, and the type only when those are not known.
std::optional<AVCodecID> VideoCodecOf(IKIVVideoFormat& format)
{
    uint32_t const code = format.FccHandler();
    if (code == 0 && format.InternalCodecType() == kNoCodec) {
        return com::Query<IKIVMPEG2VideoFormat>(&format) ? AV_CODEC_ID_MPEG2VIDEO
            : com::Query<IKIVH264VideoFormat>(&format)   ? AV_CODEC_ID_H264
            : com::Query<IKIVMPEG4VideoFormat>(&format)  ? AV_CODEC_ID_MPEG4
                                                         : AV_CODEC_ID_NONE;
    }

    if (UncompressedColors(format) != AV_PIX_FMT_NONE)
        return AV_CODEC_ID_RAWVIDEO;
    for (auto& codec : kVideoCodecs) {
        if (IsCode(code, codec.four_cc))
            return codec.id;
    }
    int32_t const type = CodecOf(format);
    auto const found = std::ranges::find(kVideoCodecs, type, &VideoCodec::internal_type);
    // Several rows have kNoCodec as their type, so without this test a format of no known codec
    // would be taken for the first of them, WMV1.
    return type == kNoCodec || found == std::end(kVideoCodecs) ? std::nullopt : std::optional(found->id);
}

AVPixelFormat UncompressedColors(const IKIVVideoFormat& format)
{
    uint32_t const code = format.FccHandler();
    // The type counts only when there is no code; a code that is set has to be in the table.
    if (code == 0 && format.InternalCodecType() == kYuv420)
        return AV_PIX_FMT_YUV420P;
    for (auto& [four_cc, colors] : kUncompressed) {
        if (IsCode(code, four_cc))
            return colors;
    }
    return AV_PIX_FMT_NONE;
}

}
