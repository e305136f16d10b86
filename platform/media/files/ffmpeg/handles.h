#pragma once
// FFmpeg's objects with an owner, and its errors as results.

#include "platform/base/reason.h"
#include "platform/com/unknown.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavcodec/bsf.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
}

#include <memory>

namespace media::files {

struct Free {
    void operator()(AVFrame* frame) const { av_frame_free(&frame); }
    void operator()(AVPacket* packet) const { av_packet_free(&packet); }
    void operator()(AVCodecContext* codec) const { avcodec_free_context(&codec); }
    void operator()(AVCodecParameters* parameters) const { avcodec_parameters_free(&parameters); }
    void operator()(AVCodecParserContext* parser) const { av_parser_close(parser); }
    void operator()(AVBSFContext* filter) const { av_bsf_free(&filter); }
    void operator()(AVIOContext* bytes) const;
    void operator()(SwrContext* resampler) const { swr_free(&resampler); }
};
template <class T>
using Handle = std::unique_ptr<T, Free>;

using FrameHandle = Handle<AVFrame>;
using PacketHandle = Handle<AVPacket>;
using CodecHandle = Handle<AVCodecContext>;
using BytesHandle = Handle<AVIOContext>;

// Each shares the bytes of what it copies.
FrameHandle Share(const AVFrame& frame);
PacketHandle Share(const AVPacket& packet);
// They throw std::bad_alloc rather than give nothing.
FrameHandle NewFrame();
PacketHandle NewPacket();
// Lets FFmpeg read or write by functions that get `owner`. It must outlive the file context that uses it.
BytesHandle NewBytes(int block, void* owner, decltype(AVIOContext::read_packet) read,
    decltype(AVIOContext::write_packet) write, decltype(AVIOContext::seek) seek);
// With room for its pixels.
FrameHandle NewPicture(int format, int width, int height);

// Throws std::bad_alloc for want of memory, and gives any other answer of FFmpeg's back. Callers leave out what is
// damaged; this is no damage.
int CheckMemory(int answer);

// The next packet that is not discarded; false at the end. What is damaged ends where it cannot be read further.
bool ReadPacket(AVFormatContext& file, AVPacket& packet);

// What FFmpeg answered: want of memory, or else `otherwise`, when that is an error.
HRESULT ToResult(int error, HRESULT otherwise);
// Why the system refused a call. A full disk has a result of its own.
HRESULT SystemResult(std::error_code error = base::LastError());

}
