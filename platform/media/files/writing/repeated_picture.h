#pragma once

#include "coding.h"

namespace media::files {

// An MPEG-2 picture that shows the one before once more. It costs a few hundred bytes, no work worth mentioning, and
// leaves every pixel as it was. `number` counts from the key frame of its group, which is 0.
EncodedPicture RepeatedPicture(const VideoCoding& coding, int32_t number);

}
