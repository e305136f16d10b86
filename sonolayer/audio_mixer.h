#pragma once

#include "platform/com/variant.h"
#include "platform/media/mixer.h"

namespace NSAudioMixer2 {

// Mixes streams as far as all of them go.
class CAudioMixer {
public:
    HRESULT SetAdditionalParam(std::string_view name, const VARIANT& value);
    HRESULT SetFormat(IKIVAudioFormat* format) { return mixer_.SetFormat(format) ? S_OK : S_FALSE; }
    HRESULT SetXml(std::string_view xml);
    bool SetStreams(const std::vector<double>& amplifications);
    void SetInitTime(double ms) { time_ = ms; }
    // Forgets what waits for the next call.
    void Restart(double ms);
    void SetAmplify(double factor) { mixer_.SetAmplification(factor); }
    void SetOverflow(media::Overflow value) { mixer_.SetOverflow(value); }

    // S_FALSE, and no block, when the blocks are not one for each stream.
    HRESULT Transform(const std::vector<ComPtr<IKIVAudioData>>& blocks, ComPtr<IKIVAudioData>& mixed);
    IKIVAudioFormat* Format() const { return mixer_.Format(); }

private:
    media::StreamMixer mixer_;
    double time_ = 0;
};

}
