#pragma once

#include "filters.h"
#include "handles.h"

namespace media::files {

// Brings pictures of a high dynamic range (HLG or PQ) to what a common screen shows.
class HdrConverter {
public:
    static bool IsHdr(const AVFrame& picture);

    // An RGB picture of the same size; nothing when the filters do not know such colours.
    FrameHandle Convert(const AVFrame& picture);

private:
    bool Build(const AVFrame& picture);

    FiltersHandle filters_;
    AVFilterContext* in_ = nullptr;
    AVFilterContext* out_ = nullptr;
    int width_ = 0;
    int height_ = 0;
    int format_ = AV_PIX_FMT_NONE;
};

}
