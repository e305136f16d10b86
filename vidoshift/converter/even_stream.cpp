#include "even_stream.h"

#include <algorithm>

namespace vidoshift::UniversalConverter {
namespace {

// Times that differ by less are equal.
constexpr double kSameMs = 0.5;
// Within one group: cameras drop a picture now and then, and containers round lengths.
constexpr double kMostDriftMs = 250;

}

bool EvenStream::Take(IKIVCompressedVideoFrame& picture)
{
    if (picture.KeyFrame() && !EndGroup())
        return false;
    double const time = picture.TimeStamp();
    if (begin_ == HUGE_VAL)
        begin_ = time;
    latest_ = std::max(latest_, time);
    end_ = std::max(end_, time + picture.Duration());
    lengths_ += picture.Duration();
    return time > earliest_ - kSameMs;
}

// Whether the lengths of its pictures add up to its own.
bool EvenStream::EndGroup()
{
    if (begin_ == HUGE_VAL)
        return true;
    double const drift = end_ - begin_ - lengths_;
    begin_ = end_;
    lengths_ = 0;
    earliest_ = latest_;
    return std::abs(drift) <= kMostDriftMs;
}

}
