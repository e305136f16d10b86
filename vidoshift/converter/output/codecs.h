#pragma once
// What a video format's four-character code tells: the codec's number, and the size of a pixel that is not compressed.

#include "platform/media/formats.h"

namespace vidoshift::UniversalConverter {

inline constexpr int32_t kMpegVideo = 21;
// Besides MPEG-2, the codec whose pictures are numbered anew after a cut.
inline constexpr int32_t kRenumberedVideo = 302;

// 0 for a code that is not known.
int32_t FindCodec(uint32_t four_cc);

// Bits for each pixel of frames that are not compressed; 0 when the format is compressed.
int32_t BitsPerPixel(const IKIVVideoFormat& format);

}
