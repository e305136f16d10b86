#pragma once
// Why something failed, in words for the user.

#include <exception>
#include <string>

namespace base {

// The error is a number of <cerrno>.
std::string ReasonOf(int error);
std::string ReasonOf(const std::exception& error);

}
