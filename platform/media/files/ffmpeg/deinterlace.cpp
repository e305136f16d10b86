#include "deinterlace.h"

#include "versions.h"

namespace media::files {
namespace {

bool IsAlike(const AVFrame* other, const AVFrame& picture)
{
    return other && other->width == picture.width && other->height == picture.height && other->format == picture.format;
}

// The filter looks at a picture that is marked as whole, but spends no time on it.
FrameHandle AsNeighbour(const AVFrame& picture)
{
    FrameHandle neighbour = Share(picture);
    SetInterlaced(*neighbour, false, false);
    neighbour->repeat_pict = 0;
    return neighbour;
}

}

// Not bwdif: that would keep the combs of a picture that comes twice, and lose the thin lines of a clip's first.
Deinterlacer::Deinterlacer() : filters_("yadif=mode=send_frame:deint=interlaced", 1) { }

// The filter gets all three each time, so that it needs nothing else of what was read before. Only a key frame with
// which reading began has no picture before it, and may differ a little for that.
FrameHandle Deinterlacer::Convert(const AVFrame* before, const AVFrame& fields, const AVFrame* after)
{
    bool const has_before = IsAlike(before, fields), has_after = IsAlike(after, fields);
    filters_.Pass(AsNeighbour(has_before ? *before : has_after ? *after : fields));
    filters_.Pass(Share(fields));
    return filters_.Pass(AsNeighbour(has_after ? *after : has_before ? *before : fields));
}

}
