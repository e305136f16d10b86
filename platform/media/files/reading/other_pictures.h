#pragma once

#include "input.h"

#include <optional>

namespace media::files {

// The place from which a transport stream has pictures in another format under the number of the first ones, as where
// recordings of two channels were joined. A demuxer keeps to the format that it found first, and loses its way there.
std::optional<int64_t> FindOtherPictures(const Input& input);

}
