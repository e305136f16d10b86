#pragma once

#include "medium.h"

namespace media::files {

// Whether the file is shorter than it says itself, as one that was copied in part. Only some kinds of file say it: AVI
// and WAV, Matroska, Windows Media and most MP3.
bool IsCutOff(Bytes& file);

}
