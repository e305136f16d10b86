#pragma once

#include "platform/com/server.h"
#include "platform/media/files/ffmpeg/handles.h"
#include "platform/media/frame_transform.h"

#include <array>
#include <functional>
#include <vector>

namespace media::files {

// The colours that the sub-pictures of a DVD can have, 0xRRGGBB; each of them uses up to four.
inline constexpr std::array<uint32_t, 16> kSubPictureColors = {0x000000, 0x0000FF, 0x00FF00, 0xFF0000, 0xFFFF00,
    0xFF00FF, 0x00FFFF, 0xFFFFFF, 0x808000, 0x8080FF, 0x800080, 0x80FF80, 0x008080, 0xFF8080, 0x555555, 0xAAAAAA};

// Encodes what lies over a film, as viewers can switch it on. It is told frame by frame what is shown, and writes only
// where that changes.
class SubPictureTrack {
public:
    using Deliver = std::function<HRESULT(const AVPacket&)>;

    HRESULT Open(int32_t width, int32_t height);
    const AVCodecContext& Encoder() const { return *encoder_; }
    static constexpr AVRational kTimeBase{1, 1000};

    // Transparent frames show nothing. `ms` counts from the file's beginning.
    HRESULT Show(const ComPtr<IKIVUncompressedVideoFrame>& frame, double ms, const Deliver& deliver);
    // Called for each frame of the film: ends a picture that was not shown again.
    HRESULT Advance(double ms, const Deliver& deliver);

private:
    HRESULT Write(const IKIVUncompressedVideoFrame* frame, double ms, bool early, const Deliver& deliver);

    CodecHandle encoder_;
    ComPtr<IKIVVideoFrameTransform> const transform_ = com::Create<CKIVVideoFrameTransform>();
    ComPtr<IKIVUncompressedVideoFrame> shown_;
    double last_ = 0; // when it was still shown
    double free_from_ = 0; // the time of the last change
};

}
