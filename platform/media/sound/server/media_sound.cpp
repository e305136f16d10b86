// The server library: its class table.

#include "platform/com/server.h"
#include "platform/media/sound/converter.h"
#include "platform/media/sound/mix.h"
#include "platform/media/sound/transform.h"

// Each row ties a class id and a name to the class behind it. The entry points below refer to this
// module, so it is defined first.
static com::ServerModule module("MediaSound", "{5A1D1E2B-6D0C-4B0B-9C57-3B1E6E5B7A10}"_guid,
    {
        com::Serve<media::CAudioTransform>(AudioTransform::Clsid, "AudioTransform"),
        com::Serve<media::CAudioMix>(AudioMixer::Clsid, "AudioMixer"),
        com::Serve<media::CAudioConverter>(AudioCompress4::Clsid, "AudioCompress4"),
    });

COM_SERVER_ENTRY_POINTS(module)
