#pragma once

#include "hdr.h"
#include "scaler.h"

#include "platform/graphics/resample.h"
#include "platform/media/data.h"

extern "C" {
#include <libswscale/swscale.h>
}

namespace media::files {

// Turns decoded pictures into the pixels of our frames, at any size.
class BgraConverter {
public:
    // Further flags of the scaler.
    explicit BgraConverter(int flags) : flags_(flags | SWS_ACCURATE_RND) { }

    // Fills the target with a part of the picture, of which the edges may be rounded to whole pixels of colour.
    // `unsaid_colors`, one of SWS_CS_..., counts for pictures that don't tell their colour space. False for a kind of
    // picture that can't be converted.
    bool Convert(const AVFrame& picture, int unsaid_colors, const graphics::PixelWindow& part,
        const graphics::PixelTarget& target);
    // The whole picture at its own size.
    bool Convert(const AVFrame& picture, int unsaid_colors, IKIVUncompressedVideoFrame& frame);

private:
    struct FreeScaler {
        void operator()(SwsContext* scaler) const { sws_freeContext(scaler); }
    };

    bool Scale(const AVFrame& picture, int unsaid_colors, const graphics::PixelTarget& target);

    int const flags_;
    Scaler resizer_; // before the colours are converted
    std::unique_ptr<SwsContext, FreeScaler> scaler_;
    HdrConverter hdr_;
};

}
