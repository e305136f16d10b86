#pragma once

#include "platform/com/object.h"
#include "platform/media/files/ffmpeg/samples.h"
#include "platform/media/sound.h"

namespace media {

class CAudioConverter : public com::Object<IAudioCompress4> {
public:
    HRESULT SetOutputFormat(int32_t sample_rate, int32_t channels, int32_t bits, int32_t channel_mask) override;
    ComPtr<IKIVAudioData> Convert(IKIVAudioData* block) override;

private:
    bool IsOutput(const IKIVAudioData& block) const;
    ComPtr<IKIVAudioData> ConvertSound(const IKIVAudioData& block);
    void Append(files::FrameHandle frame);

    // What comes out; no bits before it is set.
    files::SoundKind output_;
    int32_t bits_ = 0;

    // What the resampler takes.
    files::SoundKind input_;
    std::optional<files::Resampler> resampler_;
    // How much went in that has not come out, in milliseconds.
    double held_ = 0;
    std::vector<uint8_t> pcm_;
};

}
