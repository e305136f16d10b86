#pragma once
// FFmpeg 5.1 and its successors keep some things in different places. Each condition names the version with which the
// newer place came.

#include "handles.h"

#include <span>

namespace media::files {

#if LIBAVUTIL_VERSION_INT >= AV_VERSION_INT(57, 30, 100)
// In the time base of its stream.
inline int64_t DurationOf(const AVFrame& picture)
{
    return picture.duration;
}
#else
inline int64_t DurationOf(const AVFrame& picture)
{
    return picture.pkt_duration;
}
#endif

#if LIBAVUTIL_VERSION_INT >= AV_VERSION_INT(58, 7, 100)
inline bool IsKeyFrame(const AVFrame& picture)
{
    return picture.flags & AV_FRAME_FLAG_KEY;
}
inline bool IsInterlaced(const AVFrame& picture)
{
    return picture.flags & AV_FRAME_FLAG_INTERLACED;
}
inline void SetInterlaced(AVFrame& picture, bool interlaced, bool top_field_first)
{
    picture.flags &= ~(AV_FRAME_FLAG_INTERLACED | AV_FRAME_FLAG_TOP_FIELD_FIRST);
    picture.flags |= interlaced * AV_FRAME_FLAG_INTERLACED | top_field_first * AV_FRAME_FLAG_TOP_FIELD_FIRST;
#if FF_API_INTERLACED_FRAME
    // As long as the older place is there, filters take what it says for true.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wdeprecated-declarations"
    picture.interlaced_frame = interlaced;
    picture.top_field_first = top_field_first;
#pragma GCC diagnostic pop
#endif
}
#else
inline bool IsKeyFrame(const AVFrame& picture)
{
    return picture.key_frame;
}
inline bool IsInterlaced(const AVFrame& picture)
{
    return picture.interlaced_frame;
}
inline void SetInterlaced(AVFrame& picture, bool interlaced, bool top_field_first)
{
    picture.interlaced_frame = interlaced;
    picture.top_field_first = top_field_first;
}
#endif

// Lets all threads of a decoder ask for memory.
#if LIBAVCODEC_VERSION_MAJOR >= 60
inline void ShareCallbacks(AVCodecContext&) { }
#else
inline void ShareCallbacks(AVCodecContext& decoder)
{
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wdeprecated-declarations"
    decoder.thread_safe_callbacks = 1;
#pragma GCC diagnostic pop
}
#endif

// What belongs to a stream as a whole, such as how its pictures are turned; empty where there is none.
#if LIBAVCODEC_VERSION_INT >= AV_VERSION_INT(60, 30, 100)
inline std::span<const uint8_t> SideDataOf(const AVStream& stream, AVPacketSideDataType type)
{
    AVCodecParameters const& codec = *stream.codecpar;
    auto const* const found = av_packet_side_data_get(codec.coded_side_data, codec.nb_coded_side_data, type);
    return found ? std::span<const uint8_t>(found->data, found->size) : std::span<const uint8_t>();
}
// Takes the bytes over, which av_malloc() has to have given, unless it fails.
inline bool AddSideData(AVStream& stream, AVPacketSideDataType type, void* bytes, size_t size)
{
    AVCodecParameters& codec = *stream.codecpar;
    return av_packet_side_data_add(&codec.coded_side_data, &codec.nb_coded_side_data, type, bytes, size, 0);
}
#else
inline std::span<const uint8_t> SideDataOf(const AVStream& stream, AVPacketSideDataType type)
{
    size_t size = 0;
    const uint8_t* const bytes = av_stream_get_side_data(&stream, type, &size);
    return {bytes, bytes ? size : 0};
}
inline bool AddSideData(AVStream& stream, AVPacketSideDataType type, void* bytes, size_t size)
{
    return av_stream_add_side_data(&stream, type, static_cast<uint8_t*>(bytes), size) >= 0;
}
#endif

// The formats that an encoder takes, the usual one first; empty where it takes any.
#if LIBAVCODEC_VERSION_INT >= AV_VERSION_INT(61, 13, 100)
template <class Format>
std::span<const Format> ListOf(const AVCodec& encoder, AVCodecConfig kind)
{
    const void* formats = nullptr;
    int count = 0;
    avcodec_get_supported_config(nullptr, &encoder, kind, 0, &formats, &count);
    return {static_cast<const Format*>(formats), formats ? size_t(count) : 0};
}
inline auto ColorsOf(const AVCodec& encoder)
{
    return ListOf<AVPixelFormat>(encoder, AV_CODEC_CONFIG_PIX_FORMAT);
}
inline auto SampleFormatsOf(const AVCodec& encoder)
{
    return ListOf<AVSampleFormat>(encoder, AV_CODEC_CONFIG_SAMPLE_FORMAT);
}
#else
template <class Format>
std::span<const Format> ListOf(const Format* formats, Format end)
{
    size_t count = 0;
    while (formats && formats[count] != end)
        count++;
    return {formats, count};
}
inline auto ColorsOf(const AVCodec& encoder)
{
    return ListOf(encoder.pix_fmts, AV_PIX_FMT_NONE);
}
inline auto SampleFormatsOf(const AVCodec& encoder)
{
    return ListOf(encoder.sample_fmts, AV_SAMPLE_FMT_NONE);
}
#endif

}
