#pragma once

#include <cstdint>
#include <string>

namespace disctorch {

// What people are told when an operation of the disc writer has ended with this code. Empty for success, and for what
// the program itself has asked for or tells in another way.
std::string WriterErrorText(int32_t error);

}
