/*
 * Sweeps a resonant band-pass filter up and down over the sound. For each sample a sine gives the
 * centre frequency, from which the coefficients are computed once and used for all channels, while
 * each channel keeps its own filter state between blocks.
 */
#include "wah_wah.h"

#include "setting.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace media {
namespace {

constexpr double kResonance = 4;

struct Sweep {
    double speed;
    double low;
    double high;
};

// A state-variable filter; its band-pass output is the effect.
class WahWahFilter : public Effect {
public:
    WahWahFilter(const Sweep& sweep, const StreamFormat& format, int64_t offset)
        : sweep_(sweep)
        , format_(format)
        , next_(offset)
        , bands_(format.channels)
    {
    }

    void Process(Samples& samples) override
    {
        for (size_t i = 0; i < samples.size(); i += format_.channels) {
            // The tangent grows without bound towards half the sample rate, so the frequency stops
            // at 0.45 of the rate, for example 7200 Hz at 16000 Hz.
            double const g = std::tan(std::numbers::pi * std::min(FrequencyAt(next_++) / format_.sample_rate, 0.45));
            double const damping = 1 / kResonance;
            double const scale = 1 / (1 + g * (g + damping));
            for (int32_t channel = 0; channel < format_.channels; channel++) {
                auto& [band, low] = bands_[channel];
                double const middle = scale * (band + g * (samples[i + channel] - low));
                low += 2 * g * middle;
                band = 2 * middle - band;
                // At its centre the band-pass amplifies by kResonance, 4; times 2 * 0.25 this
                // leaves a peak of twice the input.
                samples[i + channel] = 2 * damping * middle;
            }
        }
    }

private:
    struct Band {
        double band = 0;
        double low = 0;
    };

    double FrequencyAt(int64_t sample) const
    {
        double const swing = std::sin(2 * std::numbers::pi * sweep_.speed * sample / format_.sample_rate);
        // Moves evenly in pitch, not in hertz: between 400 and 2500 the middle of the swing is
        // 1000.
        return sweep_.low * std::pow(sweep_.high / sweep_.low, (1 + swing) / 2);
    }

    Sweep const sweep_;
    StreamFormat const format_;
    int64_t next_;
    std::vector<Band> bands_;
};

}

EffectSettings WahWah(const xml::Node& element, double)
{
    Sweep const sweep{
        Read({"Speed", 1.5, 0.1, 10}, element),
        Read({"LowFrequency", 400, 50, 5000}, element),
        Read({"HighFrequency", 2500, 50, 10000}, element),
    };
    return {[sweep](const StreamFormat& format, int64_t offset) {
        return std::make_unique<WahWahFilter>(sweep, format, offset);
    }};
}

}
