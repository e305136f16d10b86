#pragma once

#include "coding.h"

namespace media::files {

// Encodes frame after frame with one encoder, for codecs that are best left to themselves.
class StreamEncoder {
public:
    // 0 threads are as many as the machine has processors.
    HRESULT Open(const VideoCoding& coding, int threads);
    const AVCodecContext& Context() const { return *encoder_; }

    // Adds the packets that are finished, stamped in frames. No frame ends the stream.
    HRESULT Encode(const ComPtr<IKIVUncompressedVideoFrame>& frame, EncodedRun& run);

private:
    VideoCoding coding_;
    CodecHandle encoder_;
    FrameHandle picture_; // the last one, which may come again
    uint64_t content_ = 0;
    int64_t sent_ = 0;
};

}
