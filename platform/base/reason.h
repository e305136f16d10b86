#pragma once
// Why something failed, in words for the user.

#include <exception>
#include <string>
#include <system_error>

namespace base {

// Why the system has just refused a call: errno.
std::error_code LastError();

std::string ReasonOf(std::error_code error);
std::string ReasonOf(const std::exception& error);

}
