#pragma once
// Picture files in memory, turned into frames and back. What is broken, cut or absurdly large gives nothing.

#include "platform/media/data.h"

#include <optional>
#include <string>
#include <string_view>

namespace images {

// At least how large a picture must come; 0 means as large as it is.
struct Wanted {
    int32_t width = 0;
    int32_t height = 0;
};

struct Size {
    int32_t width;
    int32_t height;
};
// Of a picture whose file is there to its end.
std::optional<Size> SizeOfJpeg(std::string_view file);
std::optional<Size> SizeOfPng(std::string_view file);

bool IsJpeg(std::string_view file);
ComPtr<IKIVUncompressedVideoFrame> ReadJpeg(std::string_view file, Wanted wanted);
std::optional<std::string> WriteJpeg(const IKIVUncompressedVideoFrame& picture);

bool IsPng(std::string_view file);
ComPtr<IKIVUncompressedVideoFrame> ReadPng(std::string_view file);
std::optional<std::string> WritePng(const IKIVUncompressedVideoFrame& picture);

std::string WriteBmp(const IKIVUncompressedVideoFrame& picture);

// All other kinds.
ComPtr<IKIVUncompressedVideoFrame> ReadOther(std::string_view file);

}
