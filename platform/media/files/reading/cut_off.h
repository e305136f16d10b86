#pragma once

#include "medium.h"

namespace media::files {

// Whether the file is shorter than it says itself, as one that was copied in part. Only some kinds of file say it: AVI
// and WAV, Matroska and Windows Media.
bool IsCutOff(Bytes& file);

}
