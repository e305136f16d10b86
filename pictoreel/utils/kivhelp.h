#pragma once
// The program's help, a file of compiled pages, in the desktop's viewer for such files.

#include <string>

namespace KIVHelp {

// 0: the viewer always opens the first page.
using KIVHelpType = int;

void Initialize(const std::string& file_path, KIVHelpType type);
const std::string& GetPath();
// Opens the help, at a page of it if one is named, and closes what was open before. False when the file or a viewer is
// missing.
bool Show(const std::string& topic);
void Deinitialize();

}
