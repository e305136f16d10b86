#pragma once

#include "platform/ui/core/ini_file.h"
#include "platform/ui/draw/bitmap.h"

#include <optional>

namespace ui {

// A skin as it is stored: sections as text, then the pictures as PNG files, then a sum over all of it.
struct SkinFile {
    TIniFile sections;
    std::vector<TBitmap> pictures;

    // Nothing when any part is damaged or absurdly large.
    static std::optional<SkinFile> Read(std::string_view file);
    static std::string Write(TIniFile sections, const std::vector<TBitmap>& pictures);

    static constexpr size_t kSumLength = 8;
    // With the sum at its end.
    static std::string Sealed(std::string content);
};

}
