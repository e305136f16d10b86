#pragma once

#include "platform/media/files/ffmpeg/handles.h"

namespace media::files {

// The header of an MP4 file describes its tracks but for what one frame of each shows: the kind of pixels or samples.
// Finds that out much quicker than FFmpeg's own search, which decodes up to twenty pictures. False where more is
// missing. Leaves the position behind the frames.
bool CompleteFromFirstFrames(AVFormatContext& context);

}
