#pragma once
// Makes and measures sound for tests.

#include "platform/media/data.h"

#include <functional>
#include <span>
#include <vector>

namespace tones {

struct Format {
    int32_t sample_rate = 48000;
    int32_t channels = 2;
    int32_t bits = 16;
};

// A block whose samples the function gives, from its time in milliseconds; full scale is 1.
ComPtr<IKIVAudioData> Make(const Format& format, double ms, const std::function<double(double ms, int channel)>& wave);
ComPtr<IKIVAudioData> Sine(const Format& format, double ms, double frequency, double amplitude = 0.5);
ComPtr<IKIVAudioData> Constant(const Format& format, double ms, double value);
ComPtr<IKIVAudioData> SilentFor(double ms);

// One channel's samples.
std::vector<double> Channel(const ComPtr<IKIVAudioData>& block, int channel = 0);
// The amplitude of a tone of that frequency within the samples.
double AmplitudeAt(std::span<const double> samples, int32_t sample_rate, double frequency);
double Peak(std::span<const double> samples);

}
