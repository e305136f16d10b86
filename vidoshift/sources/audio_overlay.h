#pragma once

#include "platform/media/data.h"
#include "sonolayer/api/sonolayer.h"

#include <string_view>

namespace vidoshift {

// Music and other sound laid over a whole composition, mixed by the audio overlay server into one track.
class CAudioOverlaySource {
public:
    // Takes an "AudioOverlays" element.
    bool Open(std::string_view xml);
    void Clear();
    // Whether there is anything to hear.
    bool IsReady() const;
    void Seek(double time);
    ComPtr<IKIVAudioData> ReadAudio(double length);

private:
    ComPtr<ISonolayer> sonolayer_;
};

}
