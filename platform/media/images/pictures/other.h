#pragma once
// Picture files of all kinds that FFmpeg knows.

#include "platform/media/data.h"

#include <string_view>

namespace images {

// The beginning of a file is enough to recognise it.
bool IsOther(std::string_view beginning);
// Nothing when it is broken, cut or absurdly large.
ComPtr<IKIVUncompressedVideoFrame> ReadOther(std::string_view file);

}
