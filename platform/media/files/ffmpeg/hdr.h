#pragma once

#include "filters.h"

namespace media::files {

// Brings pictures of a high dynamic range (HLG or PQ) to what a common screen shows.
class HdrConverter {
public:
    HdrConverter();
    static bool IsHdr(const AVFrame& picture);

    // An RGB picture of the same size; nothing when the filters do not know such colours.
    FrameHandle Convert(const AVFrame& picture);

private:
    PictureFilters filters_;
};

}
