#pragma once
// The one place where the program says that something it relies on did not hold.

#include <functional>
#include <source_location>
#include <string>

namespace KIVUTILS {

void ReportAssertion(const char* condition, std::source_location where = std::source_location::current());

// Where reports go instead of the error stream; none brings that back. Set before threads start.
void SetAssertionReceiver(std::function<void(const std::string& report)> receiver);

}
