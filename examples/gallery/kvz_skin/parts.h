#pragma once
// What the skin of the disc program's control library is made of.

#include "common/skin/palette/palette.h"
#include "common/skin/sheet/sheet.h"
#include "disctorch/kvz/skin/skin_file.h"

namespace skin::kvz {

using namespace disctorch;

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
