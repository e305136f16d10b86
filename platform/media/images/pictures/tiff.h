#pragma once
// TIFF files, in all the ways in which scanners and editors write them.

#include "platform/graphics/files/files.h"
#include "platform/media/data.h"

#include <cstdio>
#include <optional>
#include <string_view>

namespace images {

bool IsTiff(std::string_view file);
// As the picture is seen upright; only the file's directory is read for it. Nothing for a kind of picture that ReadTiff
// doesn't know, or for an absurd size.
std::optional<graphics::Size> SizeOfTiff(std::FILE* file);
// `damaged` tells whether a part of the picture is missing or wrong; nothing when all of it is missing. Nothing and no
// damage when the system could not read the file. Only inks for which the file has a profile stay inks.
ComPtr<IKIVUncompressedVideoFrame> ReadTiff(std::FILE* file, bool& damaged, graphics::Colors& colors);

}
