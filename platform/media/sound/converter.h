#pragma once

#include "platform/com/object.h"
#include "platform/media/sound.h"

#include <memory>
#include <vector>

struct SwrContext;

namespace media {

class CAudioConverter : public com::Object<IAudioCompress4> {
public:
    HRESULT SetOutputFormat(int32_t sample_rate, int32_t channels, int32_t bits, int32_t channel_mask) override;
    ComPtr<IKIVAudioData> Convert(IKIVAudioData* block) override;

private:
    struct FreeResampler {
        void operator()(SwrContext* resampler) const;
    };
    using Resampler = std::unique_ptr<SwrContext, FreeResampler>;

    bool MakeResampler(const WaveHeader& input);
    // An empty block gives what the resampler still holds.
    ComPtr<IKIVAudioData> Resample(IKIVAudioData* block);

    // What comes out; no channels before it is set.
    WaveHeader output_;
    int32_t channel_mask_ = 0;
    // What the resampler takes.
    WaveHeader input_;
    Resampler resampler_;
    std::vector<double> samples_;
    std::vector<double> converted_;
};

}
