/*
 * Translates what FFmpeg knows about an opened file into the program's format settings and
 * numbers. The functions keep no state and read the codec parameters as they are, so these must
 * have been completed before. For video, PictureConverter is asked first, since turned pictures
 * change the kind of format, the sides and whether a codec is named.
 */
#include "formats.h"

#include "picture_converter.h"

#include "platform/com/server.h"
#include "platform/media/files/ffmpeg/codecs.h"
#include "platform/media/files/ffmpeg/samples.h"
#include "platform/media/video_file.h"

#include <cmath>
#include <string_view>

namespace media::files {
namespace {

ComPtr<IKIVVideoFormat> NewFormat(AVCodecID codec)
{
    switch (codec) {
    case AV_CODEC_ID_MPEG1VIDEO:
    case AV_CODEC_ID_MPEG2VIDEO: {
        auto const format = com::Create<CKIVMPEG2VideoFormat>();
        format.As<IKIVMPEG2VideoFormat>()->SetKind(codec == AV_CODEC_ID_MPEG1VIDEO ? kMpeg1 : kMpeg2);
        return format;
    }
    case AV_CODEC_ID_H264:
        return com::Create<CKIVH264VideoFormat>();
    case AV_CODEC_ID_MPEG4:
        return com::Create<CKIVMPEG4VideoFormat>();
    default:
        return com::Create<CKIVVideoFormat>();
    }
}

// Whole pictures and an unknown order give the same answer.
FieldOrder FieldOrderOf(const AVCodecParameters& parameters)
{
    switch (parameters.field_order) {
    case AV_FIELD_TT:
    case AV_FIELD_TB:
        return kTopFieldFirst;
    case AV_FIELD_BB:
    case AV_FIELD_BT:
        return kBottomFieldFirst;
    default:
        return kWholeFrames;
    }
}

// Where the stream does not say, the whole file's has to do.
int32_t BitrateOf(const AVFormatContext& context, const AVCodecParameters& parameters)
{
    int64_t const bitrate = parameters.bit_rate > 0 ? parameters.bit_rate : context.bit_rate;
    // The setting has 32 bits: 3,000,000,000 becomes 2,147,483,647, and a negative rate 0.
    return static_cast<int32_t>(std::clamp<int64_t>(bitrate, 0, INT32_MAX));
}

}

ComPtr<IKIVVideoFormat> VideoFormatOf(AVFormatContext& context, int index)
{
    AVStream& stream = *context.streams[index];
    auto const& parameters = *stream.codecpar;
    PictureConverter const pictures(context, stream);
    // Turned pictures cannot be passed on as they lie in the file: their format names no codec.
    auto const format = NewFormat(pictures.IsTurned() ? AV_CODEC_ID_NONE : parameters.codec_id);

    AVRational shape =
        PictureShape(parameters.width, parameters.height, av_guess_sample_aspect_ratio(&context, &stream, nullptr));
    // The shape was worked out from the sides as stored, so it has to turn with them: 1920 by 1080
    // at 16:9 becomes 1080 by 1920 at 9:16.
    if (pictures.SwapsSides())
        shape = av_inv_q(shape);
    format->SetWidth(pictures.SwapsSides() ? parameters.height : parameters.width);
    format->SetHeight(pictures.SwapsSides() ? parameters.width : parameters.height);
    format->SetAspectRatioX(shape.num);
    format->SetAspectRatioY(shape.den);
    // An unknown rate may come with a denominator of 0, which must not be divided by; the setting
    // is then 0.
    AVRational const rate = av_guess_frame_rate(&context, &stream, nullptr);
    // Settings write 29.97 for 30000/1001.
    format->SetFrameRate(rate.den > 0 ? std::round(av_q2d(rate) * 1000) / 1000 : 0);
    format->SetInterlace(FieldOrderOf(parameters));
    format->SetColorSpace(kBgra);
    format->SetBitrate(BitrateOf(context, parameters));
    // For a codec that FindVideoCodec does not know, both settings stay as the new format has
    // them.
    if (const VideoCodec* const codec = FindVideoCodec(parameters.codec_id); codec && !pictures.IsTurned()) {
        format->SetFccHandler(FourCc(codec->four_cc));
        format->SetInternalCodecType(codec->internal_type);
    }
    return format;
}

ComPtr<IKIVAudioFormat> AudioFormatOf(AVFormatContext& context, int index)
{
    auto const& parameters = *context.streams[index]->codecpar;
    auto const format = com::Create<CKIVAudioFormat>();
    format->SetSampleRate(parameters.sample_rate);
    format->SetChannels(parameters.ch_layout.nb_channels);
    format->SetSampleSize(BitsOf(static_cast<AVSampleFormat>(parameters.format)));
    format->SetBitrate(BitrateOf(context, parameters));
    // The mask shares a union with the map of a custom layout, so it may be read only in native
    // order. Stereo gives 3.
    if (parameters.ch_layout.order == AV_CHANNEL_ORDER_NATIVE)
        format->SetChannelMask(static_cast<int32_t>(parameters.ch_layout.u.mask));
    // Names such as pcm_s16le are shortened to pcm; the sample size is already told above.
    std::string_view const name = avcodec_get_name(parameters.codec_id);
    format->SetCodec(name.starts_with("pcm_") ? "pcm" : name);
    return format;
}

uint16_t LanguageOf(const AVStream& stream)
{
    const AVDictionaryEntry* const tag = av_dict_get(stream.metadata, "language", nullptr, 0);
    std::string_view const code = tag ? tag->value : "";
    // "en" gives 0x656E; a missing tag or one of another length gives 0. Without the casts to
    // uint8_t, a negative char would spoil the high byte.
    return code.size() == 2 ? uint16_t(uint8_t(code[0]) << 8 | uint8_t(code[1])) : 0;
}

int32_t FileTypeOf(const AVFormatContext& context)
{
    struct {
        std::string_view format;
        FileType type;
    } constexpr kTypes[] = {{"mpeg", FileType::ProgramStream}, {"mpegts", FileType::TransportStream},
        {"asf", FileType::WindowsMedia}, {"mov,mp4,m4a,3gp,3g2,mj2", FileType::QuickTime}};
    for (auto& known : kTypes) {
        // Compares the whole name, as "mpegts" also begins with "mpeg", and the demuxer for
        // QuickTime and MP4 has the entire list as its name.
        if (known.format == context.iformat->name)
            return static_cast<int32_t>(known.type);
    }
    return 0;
}

}
