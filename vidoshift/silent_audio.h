#pragma once

#include "platform/media/data.h"
#include "platform/media/formats.h"

namespace vidoshift {

// So many silent samples in a format, 44100 Hz mono of 16 bits where the format says nothing.
ComPtr<IKIVAudioData> MakeSilence(const IKIVAudioFormat& format, int32_t samples);
int32_t GetSampleRate(const IKIVAudioFormat& format);

// Silence from a time on. It lasts as many whole samples as fit into the duration and says so, so that a stream of such
// blocks does not run ahead of its time. Nothing below 1 ms.
ComPtr<IKIVAudioData> CreateSilentAudio(
    const IKIVAudioFormat& format, double start_time, double duration, bool discontinuity);

}
