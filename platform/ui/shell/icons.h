#pragma once
// The pictures of files, folders and drives: those of the person's desktop, or drawn ones where there is none.

#include "items.h"

#include "platform/ui/draw/image_list.h"

namespace ui {

// 32 pixels large or 16 small. Grows as pictures are asked for.
TImageList& SystemIcons(bool large);

// Numbers in that list.
int ImageIndex(const ShellItem& item, bool large, bool open = false);
int ImageIndex(const std::string& file_name, bool large); // the file need not exist

}
