#include "other.h"

#include "container.h"

#include "platform/media/frames.h"

extern "C" {
#include <libswscale/swscale.h>
}

namespace images {
namespace {

// Kinds that hold one picture and lead to no other file.
constexpr const char* kKinds = "bmp_pipe,dds_pipe,dpx_pipe,exr_pipe,gif,gif_pipe,ico,j2k_pipe,jpeg_pipe,jpegls_pipe,"
                               "pam_pipe,pbm_pipe,pcx_pipe,pgm_pipe,pgmyuv_pipe,pictor_pipe,ppm_pipe,psd_pipe,"
                               "qdraw_pipe,sgi_pipe,sunrast_pipe,tiff_pipe,webp_pipe,xbm_pipe,xpm_pipe,"
                               "xwd_pipe,image2pipe";
constexpr int64_t kMostPixels = int64_t(1) << 28;

// AVIF pictures lie in the same kind of file as many films.
const char* KindsFor(std::string_view file)
{
    return file.size() >= 12 && file.substr(4, 8) == "ftypavif" ? "mov" : kKinds;
}

media::files::CodecHandle OpenDecoder(AVFormatContext& container, int& track)
{
    const AVCodec* decoder = nullptr;
    track = av_find_best_stream(&container, AVMEDIA_TYPE_VIDEO, -1, -1, &decoder, 0);
    if (track < 0 || !decoder)
        return nullptr;
    media::files::CodecHandle codec(avcodec_alloc_context3(decoder));
    if (!codec || avcodec_parameters_to_context(codec.get(), container.streams[track]->codecpar) < 0)
        return nullptr;
    codec->max_pixels = kMostPixels;
    codec->thread_count = 1;
    return avcodec_open2(codec.get(), decoder, nullptr) >= 0 ? std::move(codec) : nullptr;
}

media::files::FrameHandle DecodeFirst(AVFormatContext& container)
{
    int track = -1;
    media::files::CodecHandle const codec = OpenDecoder(container, track);
    media::files::PacketHandle const packet = media::files::NewPacket();
    media::files::FrameHandle frame = media::files::NewFrame();
    if (!codec)
        return nullptr;
    while (av_read_frame(&container, packet.get()) >= 0) {
        bool const sent = packet->stream_index == track && avcodec_send_packet(codec.get(), packet.get()) >= 0;
        av_packet_unref(packet.get());
        if (sent && avcodec_receive_frame(codec.get(), frame.get()) >= 0)
            return frame;
    }
    avcodec_send_packet(codec.get(), nullptr);
    return avcodec_receive_frame(codec.get(), frame.get()) >= 0 ? std::move(frame) : nullptr;
}

ComPtr<IKIVUncompressedVideoFrame> ToBgra(const AVFrame& frame)
{
    auto picture = media::MakeFrame(frame.width, frame.height, frame.width, frame.height);
    std::unique_ptr<SwsContext, decltype(&sws_freeContext)> const scaler(
        sws_getContext(frame.width, frame.height, static_cast<AVPixelFormat>(frame.format), frame.width, frame.height,
            AV_PIX_FMT_BGRA, SWS_BILINEAR | SWS_FULL_CHR_H_INT | SWS_ACCURATE_RND, nullptr, nullptr, nullptr),
        &sws_freeContext);
    if (!picture || !scaler)
        return nullptr;
    uint8_t* const planes[] = {picture->Buffer()};
    int const strides[] = {picture->Stride()};
    if (sws_scale(scaler.get(), frame.data, frame.linesize, 0, frame.height, planes, strides) != frame.height)
        return nullptr;
    return picture;
}

}

bool IsOther(std::string_view beginning)
{
    return Container(beginning, KindsFor(beginning)).Get();
}

ComPtr<IKIVUncompressedVideoFrame> ReadOther(std::string_view file)
{
    Container const container(file, KindsFor(file));
    if (!container.Get())
        return nullptr;
    media::files::FrameHandle const frame = DecodeFirst(*container.Get());
    return frame ? ToBgra(*frame) : nullptr;
}

}
