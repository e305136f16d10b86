// The server library: its class table.

#include "platform/com/server.h"
#include "platform/media/sound/converter.h"
#include "platform/media/sound/mix.h"
#include "platform/media/sound/transform.h"

namespace {

com::ServerModule& Module()
{
    static com::ServerModule module("MediaSound", GUID(),
        {
            com::Serve<media::CAudioTransform>(AudioTransform::Clsid, "AudioTransform"),
            com::Serve<media::CAudioMix>(AudioMixer::Clsid, "AudioMixer"),
            com::Serve<media::CAudioConverter>(AudioCompress4::Clsid, "AudioCompress4"),
        });
    return module;
}

}

extern "C" HRESULT DllGetClassObject(const GUID& clsid, const GUID& iid, void** factory)
{
    return Module().GetClassObject(clsid, iid, factory);
}
