#pragma once

#include "handles.h"

namespace media::files {

// Lets a decoder put its pictures into the memory that all frames share. FFmpeg would clear each new piece first, while
// its other threads wait.
void UseFrameMemory(AVCodecContext& decoder);

}
