/*
 * Hands encoded packets to an FFmpeg output context, which interleaves them and sends the bytes to
 * an Output. Streams and chapters are registered first, Start writes the header, Write takes one
 * packet at a time, and Finish adds the trailer. FFmpeg reaches the Output through two callbacks;
 * a failed write there is kept and takes precedence over FFmpeg's own codes in the results. Time
 * stamps come in the time base given for the stream and are converted to the one that FFmpeg
 * settled on with the header.
 */
#include "muxer.h"

#include "coding.h"

#include "platform/media/files/ffmpeg/versions.h"
#include "platform/media/video_file.h"

#include <algorithm>
#include <cmath>
#include <new>
#include <string_view>

extern "C" {
#include <libavutil/opt.h>
}

namespace media::files {
namespace {

constexpr int kBufferSize = 1 << 18;
constexpr int kDvdMuxRate = 10'080'000;

// FFmpeg writes anything into the streams of MPEG, and finds again only what they have a number for.
constexpr AVCodecID kInProgramStreams[] = {AV_CODEC_ID_MPEG1VIDEO, AV_CODEC_ID_MPEG2VIDEO, AV_CODEC_ID_MPEG4,
    AV_CODEC_ID_H264, AV_CODEC_ID_HEVC, AV_CODEC_ID_MP2, AV_CODEC_ID_MP3, AV_CODEC_ID_AC3, AV_CODEC_ID_PCM_DVD,
    AV_CODEC_ID_PCM_S16BE};
constexpr AVCodecID kInTransportStreams[] = {AV_CODEC_ID_MPEG1VIDEO, AV_CODEC_ID_MPEG2VIDEO, AV_CODEC_ID_MPEG4,
    AV_CODEC_ID_H264, AV_CODEC_ID_HEVC, AV_CODEC_ID_VC1, AV_CODEC_ID_MP2, AV_CODEC_ID_MP3, AV_CODEC_ID_AC3,
    AV_CODEC_ID_EAC3, AV_CODEC_ID_AAC, AV_CODEC_ID_OPUS};

constexpr AVPixelFormat kUncompressedInQuickTime[] = {
    AV_PIX_FMT_YUYV422, AV_PIX_FMT_UYVY422, AV_PIX_FMT_BGR24, AV_PIX_FMT_BGRA};

// How far a program stream may run ahead of what is shown.
void TellBuffer(AVStream& stream)
{
    size_t size = 0;
    AVCPBProperties* const buffer = av_cpb_properties_alloc(&size);
    if (!buffer)
        throw std::bad_alloc();
    buffer->buffer_size = kDvdBuffer;
    // On success the buffer goes with the stream, so only the failed path frees it.
    if (!AddSideData(stream, AV_PKT_DATA_CPB_PROPERTIES, buffer, size)) {
        av_free(buffer);
        throw std::bad_alloc();
    }
}

}

Muxer::Muxer(const char* container, Output& output) : output_(output)
{
    AVFormatContext* context = nullptr;
    if (avformat_alloc_output_context2(&context, nullptr, container, nullptr) < 0)
        throw std::bad_alloc();
    context_.reset(context);

    // The bytes are const since FFmpeg 7.
    auto const write = [](void* muxer, auto* bytes, int count) {
        auto& self = *static_cast<Muxer*>(muxer);
        // After one failed write nothing more reaches the output, and later calls get EIO as well,
        // so the file never goes on behind a gap.
        if (Succeeded(self.output_result_))
            self.output_result_ = self.output_.Write(bytes, count);
        return Succeeded(self.output_result_) ? count : AVERROR(EIO);
    };
    auto const seek = [](void* muxer, int64_t offset, int whence) -> int64_t {
        // AVSEEK_SIZE asks for the size and not for a move, which is refused. AVSEEK_FORCE is only
        // a hint, masked off so that the output sees a plain whence.
        return whence & AVSEEK_SIZE ? AVERROR(ENOSYS)
                                    : static_cast<Muxer*>(muxer)->output_.Seek(offset, whence & ~AVSEEK_FORCE);
    };
    // Moving by nothing tests whether the output can seek at all. Without a seek callback FFmpeg
    // treats it as a stream and does not go back to patch what it wrote.
    bool const seekable = output.Seek(0, SEEK_CUR) >= 0;
    // The callbacks get this object's address, so it must stay where it is.
    bytes_ = NewBytes(kBufferSize, this, nullptr, write, seekable ? +seek : nullptr);
    context_->pb = bytes_.get();
    context_->flags |= AVFMT_FLAG_CUSTOM_IO;
    // In microseconds: 1,000,000 * 7 / 10 = 700,000, which is 0.7 s.
    context_->max_delay = AV_TIME_BASE * 7 / 10;
    if (container == std::string_view("dvd") || container == std::string_view("vob"))
        av_opt_set_int(context_->priv_data, "muxrate", kDvdMuxRate, 0);
}

// Only a 1 from FFmpeg's query counts as yes: 0 means no, and a negative number means that it
// cannot tell.
bool Muxer::CanHold(AVCodecID codec, AVPixelFormat colors) const
{
    std::string_view const container = context_->oformat->name;
    if (container == "mpegts")
        return std::ranges::count(kInTransportStreams, codec) > 0;
    if (container == "dvd" || container == "vob")
        return std::ranges::count(kInProgramStreams, codec) > 0;
    if (container == "mov" && codec == AV_CODEC_ID_RAWVIDEO)
        return std::ranges::count(kUncompressedInQuickTime, colors) > 0;
    // Matroska takes whatever AVI files can hold, too, but FFmpeg does not list that.
    return container == "matroska" || avformat_query_codec(context_->oformat, codec, FF_COMPLIANCE_NORMAL) == 1;
}

int Muxer::AddStream(const AVCodecParameters& parameters, AVRational time_base)
{
    AVStream* const stream = avformat_new_stream(context_.get(), nullptr);
    if (!stream || avcodec_parameters_copy(stream->codecpar, &parameters) < 0)
        throw std::bad_alloc();
    // The tag belongs to the file that the parameters come from. That of pixels tells how they lie.
    if (parameters.codec_id != AV_CODEC_ID_RAWVIDEO)
        stream->codecpar->codec_tag = 0;
    // Only a wish: writing the header may replace it. Write therefore converts from the copy in
    // time_bases_, which has the same order as FFmpeg's streams.
    stream->time_base = time_base;
    stream->sample_aspect_ratio = parameters.sample_aspect_ratio;
    if (parameters.codec_type == AVMEDIA_TYPE_VIDEO)
        TellBuffer(*stream);
    time_bases_.push_back(time_base);
    return stream->index;
}

// The begins must ascend, as each chapter ends where the next one begins. The last ends at end_ms,
// or at its own begin if that is infinite. Begins of 0 and 60000 with an end of 90000.4 give 0 to
// 60000 and 60000 to 90000.
void Muxer::WriteChapters(double end_ms)
{
    std::erase_if(chapters_, [end_ms](double begin) { return begin >= end_ms; });
    if (chapters_.empty())
        return;
    auto** const list = static_cast<AVChapter**>(av_calloc(chapters_.size(), sizeof(AVChapter*)));
    if (!list)
        return;
    context_->chapters = list;
    for (size_t i = 0; i < chapters_.size(); i++) {
        list[i] = static_cast<AVChapter*>(av_mallocz(sizeof(AVChapter)));
        if (!list[i])
            throw std::bad_alloc();
        // Counts only chapters that exist, so that freeing the context also works when a later
        // allocation throws.
        context_->nb_chapters++;
        list[i]->id = static_cast<int64_t>(i);
        list[i]->time_base = {1, 1000};
        list[i]->start = std::llround(chapters_[i]);
        bool const is_last = i + 1 == chapters_.size();
        list[i]->end = std::llround(is_last && std::isfinite(end_ms) ? end_ms : chapters_[is_last ? i : i + 1]);
    }
}

// For ASF the length is not known yet, so an infinite end keeps all chapters.
HRESULT Muxer::Start()
{
    // Other containers take the chapters when all is written.
    if (context_->oformat->name == std::string_view("asf"))
        WriteChapters(HUGE_VAL);
    return Result(avformat_write_header(context_.get(), nullptr));
}

HRESULT Muxer::Write(int stream, const AVPacket& packet)
{
    PacketHandle const own = Share(packet);
    own->stream_index = stream;
    own->pos = -1;
    // Must come before the rescaling, as it counts in the caller's time base. At 1/90000, a pts of
    // 180000 and a duration of 3000 end at 2033.3 ms.
    if (own->pts != AV_NOPTS_VALUE)
        end_ = std::max(end_, (own->pts + own->duration) * av_q2d(time_bases_[stream]) * 1000);
    av_packet_rescale_ts(own.get(), time_bases_[stream], context_->streams[stream]->time_base);
    return Result(av_interleaved_write_frame(context_.get(), own.get()));
}

HRESULT Muxer::Finish()
{
    // Chapters that went out with the header are not made twice.
    if (context_->nb_chapters == 0)
        WriteChapters(end_);
    int const error = av_write_trailer(context_.get());
    avio_flush(context_->pb);
    // Flushing pushes out what is still buffered, so the error of pb is read only afterwards.
    return Result(error < 0 ? error : context_->pb->error);
}

HRESULT Muxer::Result(int error) const
{
    return Failed(output_result_) ? output_result_ : ToResult(error, kFormatNotSupported);
}

}
