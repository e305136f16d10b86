/*
 * Offers a StreamMixer through the IAudioMixer interface and adds to it just one thing, the time
 * at which the next mixed block begins.
 */
#pragma once

#include "platform/com/object.h"
#include "platform/media/mixer.h"
#include "platform/media/sound.h"

namespace media {

class CAudioMix : public com::Object<IAudioMixer> {
public:
    bool SetXml(std::string_view xml) override;
    void SetStartTime(double ms) override;
    void SetFormat(IKIVAudioFormat* format) override { mixer_.SetFormat(format); }
    ComPtr<IKIVAudioData> Mix(std::span<const ComPtr<IKIVAudioData>> blocks) override;

private:
    StreamMixer mixer_;
    double time_ = 0;
};

}
