/*
 * Builds sound blocks from a function of time and takes them apart again to measure them. Sine and
 * Constant go through Make, which collects the samples channel by channel for each moment and lets
 * the media library turn them into the block's format. The measuring side works on plain numbers
 * of one channel, as Channel returns them.
 */
#include "tones.h"

#include "platform/com/server.h"
#include "platform/media/pcm.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <numbers>

namespace tones {

ComPtr<IKIVAudioData> Make(const Format& format, double ms, const std::function<double(double ms, int channel)>& wave)
{
    int32_t const count = media::WholeSamples(format.sample_rate, ms);
    auto block = media::MakeAudio(format.sample_rate, format.channels, format.bits, count);
    std::vector<double> samples;
    for (int32_t i = 0; i < count; i++) {
        // The channels of one moment lie next to each other, the order that Channel relies on when
        // it picks one out.
        for (int channel = 0; channel < format.channels; channel++)
            samples.push_back(wave(i * 1000.0 / format.sample_rate, channel));
    }
    media::WriteSamples(samples, *block);
    return block;
}

ComPtr<IKIVAudioData> Sine(const Format& format, double ms, double frequency, double amplitude)
{
    return Make(format, ms,
        [=](double time, int) { return amplitude * std::sin(2 * std::numbers::pi * frequency * time / 1000); });
}

ComPtr<IKIVAudioData> Constant(const Format& format, double ms, double value)
{
    return Make(format, ms, [=](double, int) { return value; });
}

ComPtr<IKIVAudioData> SilentFor(double ms)
{
    // The block gets a duration but no samples, unlike Constant with the value 0, which writes
    // real zeros.
    auto block = com::Create<CKIVAudioData>();
    block->SetDuration(ms);
    return block;
}

std::vector<double> Channel(const ComPtr<IKIVAudioData>& block, int channel)
{
    std::vector<double> samples;
    if (!block)
        return samples;
    std::vector<double> all;
    media::ReadSamples(*block, all);
    // For channel 1 of a stereo block this takes the values at 1, 3, 5 and so on.
    for (size_t i = channel; i < all.size(); i += block->Channels())
        samples.push_back(all[i]);
    return samples;
}

double AmplitudeAt(std::span<const double> samples, int32_t sample_rate, double frequency)
{
    std::complex<double> sum = 0;
    // A window keeps other frequencies from leaking in.
    double weight = 0;
    for (size_t i = 0; i < samples.size(); i++) {
        double const window = 1 - std::cos(2 * std::numbers::pi * (i + 0.5) / samples.size());
        sum += samples[i] * window * std::polar(1.0, -2 * std::numbers::pi * frequency * i / sample_rate);
        weight += window;
    }
    // A sine gives half its amplitude at its own frequency, hence the factor 2: a tone of 0.5
    // measures about 0.5. At frequency 0 the factor doubles a constant value. Without samples the
    // weight is 0 and so is the answer.
    return weight > 0 ? 2 * std::abs(sum) / weight : 0;
}

double Peak(std::span<const double> samples)
{
    double peak = 0;
    for (double sample : samples)
        peak = std::max(peak, std::abs(sample));
    return peak;
}

}
