#pragma once

#include <string>

namespace skin::kvz {

// The suite's look in the file form of the disc program's control library.
std::string DrawSkin();

}
