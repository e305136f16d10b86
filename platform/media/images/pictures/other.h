#pragma once
// Picture files of all kinds that FFmpeg knows.

#include "platform/base/files.h"
#include "platform/graphics/files/files.h"
#include "platform/media/data.h"

#include <optional>
#include <string_view>

namespace images {

// The beginning of a file is enough to recognise it.
bool IsOther(std::string_view beginning);
// As the picture of such a file is seen upright. Most files are neither decoded nor read to their end for it. Nothing
// for an absurd size.
std::optional<graphics::Size> SizeOfOther(const base::Path& path, std::string_view beginning);
// Nothing when it is broken, cut or absurdly large. `damaged` tells whether a part of the picture is wrong, as far as
// such files let it be seen. It may already have the size to keep for the wanted one.
ComPtr<IKIVUncompressedVideoFrame> ReadOther(
    std::string_view file, graphics::Size wanted, bool& damaged, graphics::Colors& colors);

}
