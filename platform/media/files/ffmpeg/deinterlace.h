#pragma once

#include "filters.h"

namespace media::files {

// Makes one whole picture of two fields, which show moving things at two places. The first field stays as it is. Of the
// second, what stands still is kept; the pictures before and after show what that is.
class Deinterlacer {
public:
    Deinterlacer();

    // Either neighbour may be missing. Nothing for pictures that are too small to have fields.
    FrameHandle Convert(const AVFrame* before, const AVFrame& fields, const AVFrame* after);

private:
    PictureFilters filters_;
};

}
