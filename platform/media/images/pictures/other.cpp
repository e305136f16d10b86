#include "codecs.h"

#include "platform/media/pixels.h"

#include <algorithm>
#include <cstring>
#include <memory>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswscale/swscale.h>
}

namespace images {
namespace {

// Kinds that hold one picture and lead to no other file.
constexpr const char* kKinds = "bmp_pipe,dds_pipe,dpx_pipe,exr_pipe,gif,gif_pipe,ico,j2k_pipe,jpeg_pipe,jpegls_pipe,"
                               "mov,pam_pipe,pbm_pipe,pcx_pipe,pgm_pipe,pgmyuv_pipe,pictor_pipe,ppm_pipe,psd_pipe,"
                               "qdraw_pipe,sgi_pipe,sunrast_pipe,tiff_pipe,webp_pipe,xbm_pipe,xpm_pipe,"
                               "xwd_pipe,image2pipe";
constexpr int64_t kMostPixels = int64_t(1) << 28;

template <auto Free>
struct FreeBy {
    template <class T>
    void operator()(T* object) const
    {
        Free(&object);
    }
};
using Packet = std::unique_ptr<AVPacket, FreeBy<av_packet_free>>;
using Frame = std::unique_ptr<AVFrame, FreeBy<av_frame_free>>;
using Codec = std::unique_ptr<AVCodecContext, FreeBy<avcodec_free_context>>;

// Lets the library read a file that lies in memory, and nothing else.
class Container {
public:
    explicit Container(std::string_view file) : rest_(file), file_(file)
    {
        constexpr int kBlock = 1 << 16;
        io_ = avio_alloc_context(static_cast<uint8_t*>(av_malloc(kBlock)), kBlock, 0, this, &Read, nullptr, &Seek);
        context_ = avformat_alloc_context();
        if (!io_ || !context_)
            return;
        context_->pb = io_;
        AVDictionary* options = nullptr;
        av_dict_set(&options, "format_whitelist", kKinds, 0);
        // The context is freed and null when opening fails.
        avformat_open_input(&context_, nullptr, nullptr, &options);
        av_dict_free(&options);
    }
    Container(const Container&) = delete;
    ~Container()
    {
        avformat_close_input(&context_);
        if (io_)
            av_freep(&io_->buffer);
        avio_context_free(&io_);
    }

    AVFormatContext* Get() const { return context_; }

private:
    static int Read(void* opaque, uint8_t* buffer, int size)
    {
        auto& rest = static_cast<Container*>(opaque)->rest_;
        auto const taken = rest.substr(0, size);
        if (taken.empty())
            return AVERROR_EOF;
        std::memcpy(buffer, taken.data(), taken.size());
        rest.remove_prefix(taken.size());
        return static_cast<int>(taken.size());
    }
    static int64_t Seek(void* opaque, int64_t offset, int whence)
    {
        auto* const self = static_cast<Container*>(opaque);
        auto const size = static_cast<int64_t>(self->file_.size());
        if (whence == AVSEEK_SIZE)
            return size;
        int64_t const from = whence == SEEK_CUR ? size - int64_t(self->rest_.size()) : whence == SEEK_END ? size : 0;
        int64_t const position = std::clamp<int64_t>(from + offset, 0, size);
        self->rest_ = self->file_.substr(position);
        return position;
    }

    std::string_view rest_;
    std::string_view file_;
    AVIOContext* io_ = nullptr;
    AVFormatContext* context_ = nullptr;
};

Codec OpenDecoder(AVFormatContext& container, int& track)
{
    const AVCodec* decoder = nullptr;
    track = av_find_best_stream(&container, AVMEDIA_TYPE_VIDEO, -1, -1, &decoder, 0);
    if (track < 0 || !decoder)
        return nullptr;
    Codec codec(avcodec_alloc_context3(decoder));
    if (!codec || avcodec_parameters_to_context(codec.get(), container.streams[track]->codecpar) < 0)
        return nullptr;
    codec->max_pixels = kMostPixels;
    codec->thread_count = 1;
    return avcodec_open2(codec.get(), decoder, nullptr) >= 0 ? std::move(codec) : nullptr;
}

Frame DecodeFirst(AVFormatContext& container)
{
    int track = -1;
    Codec const codec = OpenDecoder(container, track);
    Packet const packet(av_packet_alloc());
    Frame frame(av_frame_alloc());
    if (!codec || !packet || !frame)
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

ComPtr<IKIVUncompressedVideoFrame> ReadOther(std::string_view file)
{
    Container const container(file);
    if (!container.Get())
        return nullptr;
    Frame const frame = DecodeFirst(*container.Get());
    return frame ? ToBgra(*frame) : nullptr;
}

}
