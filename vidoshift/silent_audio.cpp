/*
 * Makes blocks of silence that match an audio format, filling in defaults where the format leaves
 * a value open. CreateSilentAudio turns a duration into samples and stamps the block with its
 * start time.
 */
#include "silent_audio.h"

namespace vidoshift {

int32_t GetSampleRate(const IKIVAudioFormat& format)
{
    return format.SampleRate() < 1 ? 44100 : format.SampleRate();
}

ComPtr<IKIVAudioData> MakeSilence(const IKIVAudioFormat& format, int32_t samples)
{
    int32_t const channels = format.Channels() == 0 ? 1 : format.Channels();
    int32_t const bits = format.SampleSize() == 0 ? 16 : format.SampleSize();
    return media::MakeAudio(GetSampleRate(format), channels, bits, samples);
}

ComPtr<IKIVAudioData> CreateSilentAudio(
    const IKIVAudioFormat& format, double start_time, double duration, bool discontinuity)
{
    // Part of a sample is dropped: 10 ms at 22050 Hz would be 220.5 samples and gives 220.
    int32_t const samples = media::WholeSamples(GetSampleRate(format), duration);
    auto const audio = duration >= 1 && samples > 0 ? MakeSilence(format, samples) : nullptr;
    if (!audio)
        return nullptr;
    audio->SetTimeStamp(start_time);
    audio->SetDiscontinuity(discontinuity);
    return audio;
}

}
