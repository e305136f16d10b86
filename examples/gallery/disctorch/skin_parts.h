#pragma once
// What the skin of the disc program's controls is made of.

#include "disctorch/kvz/skin/skin_file.h"

namespace gallery {

using namespace disctorch;

inline constexpr TColor kPaper = clWhite, kWindow = Hex(0xF3F4F6), kTrack = Hex(0xE5E8ED), kLine = Hex(0xC9CED6);
inline constexpr TColor kText = Hex(0x24292F), kDisabledText = Hex(0xA3AAB5);
inline constexpr TColor kAccent = Hex(0x2563EB), kHotAccent = Hex(0x1D4FCC), kSelection = Hex(0xDBE7FE);
inline constexpr TColor kHot = Hex(0xE8EBF0), kHotLine = Hex(0x9AA3B2);
inline constexpr TColor kDown = Hex(0xD5DAE2), kDownLine = Hex(0x7F8998);

struct Box {
    TColor inside;
    TColor line = clNone;
    double radius = 3;
    int margin = 0;
};
TBitmap Draw(TSize size, const Box& box, TColor behind = clNone);
TBitmap Part(const TBitmap& picture, const TRect& part);
// Corners, top, bottom, left and right of a box.
std::vector<TBitmap> Frame(const Box& box, int side = 4);

// Soft pictures, then their masks.
void Append(std::vector<TBitmap>& pictures, const std::vector<TBitmap>& soft);
// What people type into or choose from, at rest and with the focus.
std::vector<TBitmap> Frames();

KvzSkinRecord Record(const std::string& name, std::vector<TColor> colors = {}, std::vector<int32_t> data = {});

KvzSkinRecord Button();
std::vector<KvzSkinRecord> SkinOfControls();
std::vector<KvzSkinRecord> SkinOfFields();
std::vector<KvzSkinRecord> SkinOfContainers();
std::vector<KvzSkinRecord> SkinOfLists();
std::vector<KvzSkinRecord> SkinOfTabs(); // and menus

}
