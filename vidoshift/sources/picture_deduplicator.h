#pragma once

#include "platform/media/data.h"

namespace vidoshift {

// Finds pictures that were composed anew but equal the one before, and returns them with the same content id. The
// encoder then knows that a still scene has not changed.
class PictureDeduplicator {
public:
    ComPtr<IKIVUncompressedVideoFrame> Deduplicate(ComPtr<IKIVUncompressedVideoFrame> picture);

private:
    ComPtr<IKIVUncompressedVideoFrame> last_;
};

}
