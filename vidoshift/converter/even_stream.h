#pragma once

#include "platform/media/data.h"

#include <cmath>

namespace vidoshift::UniversalConverter {

// Checks that encoded pictures fill their time, one group after the other from 0 on. Whoever passes them on finds the
// next picture and its sound by adding up their lengths. That goes wrong where pictures pause, or where a clip that was
// trimmed still holds those before its beginning.
class EvenStream {
public:
    // In the order of decoding; false when the stream cannot be passed on.
    bool Take(IKIVCompressedVideoFrame& picture);
    // The same after the last picture.
    bool Finish() { return EndGroup(); }

private:
    bool EndGroup();

    // All in ms. A group begins where the one before it ends, the first with its first picture.
    double begin_ = HUGE_VAL;
    double latest_ = -HUGE_VAL; // when the last picture is shown
    double end_ = 0;
    double lengths_ = 0; // of the group's pictures
    double earliest_ = 0; // for a picture of the current group
};

}
