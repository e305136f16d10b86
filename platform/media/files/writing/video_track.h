#pragma once

#include "coding.h"
#include "output_queue.h"

#include <functional>
#include <memory>

namespace media::files {

// Turns the frames of a file into packets. The packets are handed on by tasks of the queue, in the order in which they
// belong into the file.
class VideoTrack {
public:
    using Deliver = std::function<HRESULT(const AVPacket&)>;

    virtual ~VideoTrack() = default;

    // What the packets are, and what their time stamps count in.
    virtual const AVCodecParameters& Parameters() const = 0;
    virtual AVRational TimeBase() const = 0;
    // The first frame's time stamp is the file's beginning.
    virtual HRESULT Write(const ComPtr<IVODUzuruData>& frame) = 0;
    // Has everything encoded that can be, although more frames will come.
    virtual HRESULT Flush() { return S_OK; }
    virtual HRESULT Finish() = 0;
};

// Groups of pictures are encoded side by side. For MPEG-1 and 2. Once `abandoned` is set, nothing more is encoded.
std::unique_ptr<VideoTrack> MakeParallelTrack(
    const VideoCoding& coding, OutputQueue& queue, VideoTrack::Deliver deliver, const std::atomic<bool>& abandoned);
// One encoder takes frame after frame. Nothing when the encoder refuses the settings.
std::unique_ptr<VideoTrack> MakeStreamTrack(const VideoCoding& coding, OutputQueue& queue, VideoTrack::Deliver deliver);
// The frames are packets already. The first of them holds what a decoder has to know, unless they are our own; nothing
// when it lacks that.
std::unique_ptr<VideoTrack> MakePassedTrack(
    const VideoCoding& coding, IKIVCompressedVideoFrame& first, OutputQueue& queue, VideoTrack::Deliver deliver);

}
