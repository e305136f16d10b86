/*
 * Adds one delayed copy of the sound to itself, by way of a ring buffer that holds exactly the
 * delay for all channels.
 */
#include "echo.h"

#include "setting.h"

#include <algorithm>
#include <utility>

namespace media {
namespace {

// FFmpeg has a filter for this, but version 7 leaks memory whenever it is freed before its first echo.
class DelayLine : public Effect {
public:
    DelayLine(double delay, double level, const StreamFormat& format)
        : level_(level)
        , line_(std::max<size_t>(1, delay * format.sample_rate / 1000) * format.channels)
    {
    }

    void Process(Samples& samples) override
    {
        for (double& sample : samples) {
            // The line stores the sample as it was before the addition, so an echo is not echoed
            // again.
            sample += level_ * std::exchange(line_[next_], sample);
            next_ = (next_ + 1) % line_.size();
        }
    }

private:
    double const level_;
    Samples line_;
    size_t next_ = 0;
};

}

EffectSettings Echo(const xml::Node& element, double)
{
    double const delay = Read({"Delay", 500, 1, 5000}, element);
    double const level = Read({"Level", 0.5, 0, 1}, element);
    return {[=](const StreamFormat& format, int64_t) { return std::make_unique<DelayLine>(delay, level, format); }};
}

}
