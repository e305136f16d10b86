#pragma once

#include "hdr.h"

#include "platform/media/data.h"

extern "C" {
#include <libswscale/swscale.h>
}

namespace media::files {

// Turns decoded pictures into the pixels of our frames.
class BgraConverter {
public:
    // Further flags of the scaler.
    explicit BgraConverter(int flags) : flags_(flags | SWS_BILINEAR | SWS_ACCURATE_RND) { }

    // The frame has the picture's size. `unsaid_colors`, one of SWS_CS_..., counts for pictures that don't tell their
    // colour space. False for a kind of picture that can't be converted.
    bool Convert(const AVFrame& picture, int unsaid_colors, IKIVUncompressedVideoFrame& frame);

private:
    bool Scale(const AVFrame& picture, int unsaid_colors, IKIVUncompressedVideoFrame& frame);

    struct FreeScaler {
        void operator()(SwsContext* scaler) const { sws_freeContext(scaler); }
    };
    int const flags_;
    std::unique_ptr<SwsContext, FreeScaler> scaler_;
    HdrConverter hdr_;
};

}
