#pragma once
// A KVZ skin as it is stored: one file of records, each with the colours, pictures, numbers and fonts of one kind of
// control.

#include "platform/ui/draw/bitmap.h"
#include "platform/ui/draw/font.h"

#include <optional>

namespace disctorch {

using namespace ui;

struct KvzSkinRecord {
    // Another record, or the one to take when the skin has no such one.
    struct Link {
        std::string name;
        std::string fallback;
    };

    // Puts the pictures on one bitmap. With masks, soft pictures are followed by MaskOf each, at the distance that the
    // kind of control expects; without, pixels are either opaque or not there.
    void SetPictures(std::span<const TBitmap> pictures, bool with_masks);
    static TBitmap MaskOf(const TBitmap& picture);

    std::string name; // up to 255 bytes
    std::vector<TColor> colors;
    TBitmap bitmap; // opaque; what is not there is clFuchsia
    std::vector<TRect> places; // of the pictures on the bitmap
    bool has_masks = false;
    std::vector<Link> links;
    std::vector<int32_t> data;
    std::vector<TFont> fonts;
};

struct KvzSkinFile {
    // Nothing when it is no skin. Damaged records are left out, and so are those behind one whose end is unknown.
    static std::optional<KvzSkinFile> Read(std::string_view file);
    std::string Write() const;

    int32_t version = 1;
    int32_t product = 0;
    std::vector<KvzSkinRecord> records;
};

}
