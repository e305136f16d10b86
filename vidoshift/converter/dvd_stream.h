#pragma once

#include "platform/media/data.h"

#include <optional>

namespace vidoshift::UniversalConverter {

// Compares an MPEG-2 stream, picture by picture, with what every DVD player has to take: short groups, the colours and
// sizes of the main profile, and no more bits than its buffer gets. Size, shape and rate of the pictures are those of
// their format.
class DvdStream {
public:
    // In the order of decoding; false when a player need not play the stream.
    bool Take(IKIVCompressedVideoFrame& picture);
    // The same after the last picture.
    bool Finish() { return EndGroup(); }

private:
    static constexpr double kBufferBits = 1835008;

    bool EndGroup();

    // A player waits until its buffer is full.
    double buffered_bits_ = kBufferBits;
    // Of the current group: when it is shown, and the sum of its pictures.
    double begin_ = 0;
    double end_ = 0;
    double length_ = 0;
    // When the group before ends; nothing before the first.
    std::optional<double> last_end_;
};

}
