#pragma once

#include "handles.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace media::files {

// What a decoder has to know before this picture, as far as it stands in front of it. Nothing for codecs that keep it
// apart from the pictures.
std::optional<std::vector<uint8_t>> HeadersIn(const AVPacket& picture, const AVCodecParameters& codec);

}
