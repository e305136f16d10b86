/*
 * Declares the COM object around a CAudioMixer. That mixer is its only state, so the format,
 * streams and time set by one call hold for the Transform calls after it.
 */
#pragma once

#include "audio_mixer.h"

#include "platform/com/events.h"
#include "sonolayer/api/audio_mixer.h"

// The overlay's mixer for callers who read sound themselves.
class CKIVAudioMixer : public com::Object<com::Dual<IKIVAudioMixer>, com::ClassInfo> {
public:
    CKIVAudioMixer() { mixer_.SetOverflow(media::Overflow::Compress); }

    HRESULT SetAdditionalParam(BSTR ParamName, VARIANT ParamValue) override;
    HRESULT GetAdditionalParam(BSTR, VARIANT*) override { return S_OK; }
    HRESULT SetFormat(IUnknown* Format) override;
    HRESULT SetXml(BSTR Xml, VARIANT_BOOL* Success) override;
    HRESULT SetInitTime(double Time) override;
    HRESULT Transform(VARIANT AudioDataArray, IUnknown** AudioDataOut) override;

private:
    // Throws when the new block cannot be allocated, so it has to run inside com::Guarded, as in
    // Transform.
    ComPtr<IKIVAudioData> WithChannelMask(const ComPtr<IKIVAudioData>& block) const;

    NSAudioMixer2::CAudioMixer mixer_;
};
