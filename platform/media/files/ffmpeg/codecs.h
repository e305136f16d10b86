#pragma once
// How our format settings name codecs, and how FFmpeg does.

#include "platform/media/formats.h"

extern "C" {
#include <libavcodec/codec_id.h>
#include <libavutil/pixfmt.h>
}

#include <optional>

namespace media::files {

inline bool IsMpeg12(AVCodecID codec)
{
    return codec == AV_CODEC_ID_MPEG1VIDEO || codec == AV_CODEC_ID_MPEG2VIDEO;
}

struct VideoCodec {
    AVCodecID id;
    CodecType internal_type;
    char four_cc[5];
};

// Nothing for codecs that our formats have no name for.
const VideoCodec* FindVideoCodec(AVCodecID id);
// What a format names by its four characters, else by its internal type: AV_CODEC_ID_NONE when it leaves the codec
// open, nothing when it names one we do not know.
std::optional<AVCodecID> VideoCodecOf(IKIVVideoFormat& format);
// How the pixels of AV_CODEC_ID_RAWVIDEO lie; AV_PIX_FMT_NONE for a format that names another codec.
AVPixelFormat UncompressedColors(const IKIVVideoFormat& format);

}
