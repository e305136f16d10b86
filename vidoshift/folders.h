#pragma once

#include <string>

namespace vidoshift {

// Makes every missing folder of a path; true when the folder is there afterwards. Refuses the empty path and paths of
// 249 characters or more, so that a file name still fits behind it.
bool CreateFolderPath(std::string path);

}
