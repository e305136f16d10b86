#pragma once
// PCM of any sample size as numbers: interleaved as it is, full scale 1.

#include "data.h"

#include <span>
#include <vector>

namespace media {

// Replaces what the vector held; nothing for silence without a buffer.
void ReadSamples(const IKIVAudioData& block, std::vector<double>& samples);
// Fills the block from its beginning. What is louder than full scale is clipped.
void WriteSamples(std::span<const double> samples, IKIVAudioData& block);

}
