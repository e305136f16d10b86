/*
 * Makes and frees FFmpeg's objects so that a null from an allocating function becomes
 * std::bad_alloc. It also sorts FFmpeg's answers into want of memory, which throws or becomes
 * E_OUTOFMEMORY, and the rest, which is left for the caller to judge. ReadPacket keeps the same
 * split while it steps over discarded streams.
 */
#include "handles.h"

#include "platform/com/results.h"
#include "platform/media/video_file.h"

#include <algorithm>
#include <new>
#include <span>

namespace media::files {
namespace {

template <class T>
T* Allocated(T* object)
{
    if (!object)
        throw std::bad_alloc();
    return object;
}

}

void Free::operator()(AVIOContext* bytes) const
{
    // avio_context_free() leaves the buffer alone, so that goes first. It is taken from the
    // context, as FFmpeg may have put another in place of the one from NewBytes.
    av_freep(&bytes->buffer);
    avio_context_free(&bytes);
}

FrameHandle Share(const AVFrame& frame)
{
    return FrameHandle(Allocated(av_frame_clone(&frame)));
}

PacketHandle Share(const AVPacket& packet)
{
    return PacketHandle(Allocated(av_packet_clone(&packet)));
}

FrameHandle NewFrame()
{
    return FrameHandle(Allocated(av_frame_alloc()));
}

FrameHandle NewPicture(int format, int width, int height)
{
    FrameHandle picture = NewFrame();
    picture->format = format;
    picture->width = width;
    picture->height = height;
    // A format or size that FFmpeg refuses also ends as std::bad_alloc, so both must be valid.
    if (av_frame_get_buffer(picture.get(), 0) < 0)
        throw std::bad_alloc();
    return picture;
}

PacketHandle NewPacket()
{
    return PacketHandle(Allocated(av_packet_alloc()));
}

BytesHandle NewBytes(int block, void* owner, decltype(AVIOContext::read_packet) read,
    decltype(AVIOContext::write_packet) write, decltype(AVIOContext::seek) seek)
{
    void* const buffer = Allocated(av_malloc(block));
    AVIOContext* const bytes =
        avio_alloc_context(static_cast<uint8_t*>(buffer), block, write != nullptr, owner, read, write, seek);
    // The context owns the buffer only once it exists; until then it has to be freed here, before
    // Allocated throws.
    if (!bytes)
        av_free(buffer);
    return BytesHandle(Allocated(bytes));
}

int CheckMemory(int answer)
{
    if (answer == AVERROR(ENOMEM))
        throw std::bad_alloc();
    return answer;
}

// FFmpeg also answers with want of memory where a damaged index names a packet of 512 MB or more, which it counts as a
// size below 0.
static bool HasImpossiblePacket(const AVFormatContext& file)
{
    // The index keeps a size in 30 bits with a sign: 536870912 (2^29) reads back as -536870912.
    return std::ranges::any_of(std::span(file.streams, file.nb_streams), [](AVStream* stream) {
        int const entries = avformat_index_get_entries_count(stream);
        for (int i = 0; i < entries; i++) {
            if (avformat_index_get_entry(stream, i)->size < 0)
                return true;
        }
        return false;
    });
}

bool ReadPacket(AVFormatContext& file, AVPacket& packet)
{
    constexpr int kMostFailures = 1000;
    // Only EAGAIN counts, and the count is not set back after a success. Packets of discarded
    // streams do not count; the next round frees them.
    for (int failures = 0; failures < kMostFailures;) {
        av_packet_unref(&packet);
        int const error = av_read_frame(&file, &packet);
        if (error == AVERROR(ENOMEM) && !HasImpossiblePacket(file))
            throw std::bad_alloc();
        if (error == AVERROR(EAGAIN))
            failures++;
        else if (error < 0)
            return false;
        else if (file.streams[packet.stream_index]->discard != AVDISCARD_ALL)
            return true;
    }
    return false;
}

HRESULT ToResult(int error, HRESULT otherwise)
{
    return error == AVERROR(ENOMEM) ? E_OUTOFMEMORY : error < 0 ? otherwise : S_OK;
}

HRESULT SystemResult(std::error_code error)
{
    return error == std::errc::no_space_on_device ? kDiskFull : com::SystemFailure(error);
}

}
