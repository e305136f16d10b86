#pragma once
// Opens and reads audio overlays for tests and measurements.

#include "sonolayer/api/sonolayer.h"
#include "tests/support/media/tones.h"

#include <string>

namespace overlay {

// The sources' document. It leaves the soft limit out, which changes every level.
std::string Document(const std::string& sources, const tones::Format& format = {}, const std::string& more = "");
// An "AudioSource" with a "Source", each with these attributes.
std::string Source(const std::string& place, const std::string& file, const std::string& more = "");

// Nothing when the overlay is not ready afterwards.
ComPtr<ISonolayer> Open(const std::string& document);
ComPtr<IKIVAudioData> Read(ISonolayer& overlay, double ms);
// One channel, read in steps.
std::vector<double> ReadAll(ISonolayer& overlay, double ms, double step = 40, int channel = 0);

double Sine(double ms, double frequency);
// A tone that rises slowly, so that it shows where in its file a sound comes from.
double Sweep(double ms, int channel = 0);

}
