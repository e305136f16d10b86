#pragma once

#include "handles.h"

namespace media::files {

// Makes one whole picture of two fields, which show moving things at two places. The first field stays as it is. The
// lines of the second are kept as far as they fit between those of the first, so that what stands still loses nothing.
class Deinterlacer {
public:
    // Good until the next call. Kinds that are never stored in fields stay as they are.
    const AVFrame& Convert(const AVFrame& fields);

private:
    FrameHandle whole_;
};

}
