/*
 * Follows a stream through a model of a player's buffer and checks each group when the next key
 * frame, or Finish(), closes it. Take() needs the pictures in decoding order, since the buffer
 * level and the group's sums carry over from call to call.
 */
#include "dvd_stream.h"

#include "vidoshift/mpeg2_frame.h"

#include <algorithm>
#include <cmath>

namespace vidoshift::UniversalConverter {
namespace {

// 15 pictures of PAL, 18 of NTSC.
constexpr double kLongestGroupMs = 601;
constexpr double kMostBitsPerMs = 9800;

}

bool DvdStream::Take(IKIVCompressedVideoFrame& picture)
{
    if (picture.KeyFrame()) {
        // EndGroup() judges the old group, so it must run before the lines below reset the sums.
        if (!CMPEG2FrameWraper(picture).BeginsMainProfile() || !EndGroup())
            return false;
        begin_ = end_ = picture.TimeStamp();
        length_ = 0;
    }
    double const duration = picture.Duration();
    length_ += duration;
    begin_ = std::min(begin_, picture.TimeStamp());
    end_ = std::max(end_, picture.TimeStamp() + duration);

    // A picture leaves the buffer at once, which then refills for the picture's duration, up to
    // its size: 40 ms bring 392,000 bits.
    buffered_bits_ -= picture.DataSize() * 8.0;
    bool const comes_in_time = buffered_bits_ >= 0;
    buffered_bits_ = std::min(buffered_bits_ + duration * kMostBitsPerMs, kBufferBits);
    return comes_in_time && length_ <= kLongestGroupMs;
}

// Pictures may be missing where clips were joined.
bool DvdStream::EndGroup()
{
    constexpr double kHalfPictureMs = 16;
    bool const follows = length_ == 0 || !last_end_ || std::abs(begin_ - *last_end_) < kHalfPictureMs;
    if (length_ > 0)
        last_end_ = end_;
    return follows;
}

}
