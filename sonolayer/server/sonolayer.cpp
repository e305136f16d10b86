// The server library: its class table.

#include "sonolayer/sonolayer.h"
#include "platform/com/server.h"
#include "sonolayer/kiv_audio_mixer.h"

// Each entry lists a class under its identifier and under two names, one with a version number and
// one without, by which COM callers look it up.
static com::ServerModule module("Sonolayer", "{CF46AFE4-B526-4BCB-AA70-60A3E2F84709}"_guid,
    {
        com::Serve<CSonolayer>(CSonolayerClass::Clsid, "CSonolayer", "Sonolayer.Sonolayer.1", "Sonolayer.Sonolayer"),
        com::Serve<CKIVAudioMixer>(
            CKIVAudioMixerClass::Clsid, "CKIVAudioMixer", "Sonolayer.KIVAudioMixer.1", "Sonolayer.KIVAudioMixer"),
    });

COM_SERVER_ENTRY_POINTS(module)
