#pragma once

#include "platform/media/data.h"

namespace vidoshift {

// Recognises a picture that was made anew but came out as the one before. It then takes over that one's bytes, so that
// whoever works on the pictures of a still scene, the encoder above all, sees that nothing changed.
class SamePicture {
public:
    ComPtr<IKIVUncompressedVideoFrame> Recognize(ComPtr<IKIVUncompressedVideoFrame> picture);

private:
    ComPtr<IKIVUncompressedVideoFrame> last_;
};

}
