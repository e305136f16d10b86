#include "silent_audio.h"

ComPtr<IKIVAudioData> CreateSilentAudio(
    const IKIVAudioFormat& format, double start_time, double duration, bool discontinuity)
{
    int32_t const rate = format.SampleRate() < 1 ? 44100 : format.SampleRate();
    int32_t const channels = format.Channels() == 0 ? 1 : format.Channels();
    int32_t const bits = format.SampleSize() == 0 ? 16 : format.SampleSize();
    int32_t const samples = media::WholeSamples(rate, duration);
    if (!(duration >= 1) || samples == 0)
        return nullptr;

    auto audio = media::MakeAudio(rate, channels, bits, samples);
    if (!audio)
        return nullptr;
    audio->SetTimeStamp(start_time);
    audio->SetDiscontinuity(discontinuity);
    return audio;
}

ComPtr<IKIVAudioData> CreateSilentAudio(IUnknown* format, double start_time, double duration, bool discontinuity)
{
    auto const audio_format = com::Query<IKIVAudioFormat>(format);
    return audio_format ? CreateSilentAudio(*audio_format, start_time, duration, discontinuity) : nullptr;
}
