/*
 * Builds one line from a failed condition and its place, passes it to the receiver or the error
 * stream, and returns to the caller.
 */
#include "assertion.h"

#include <iostream>

namespace KIVUTILS {
namespace {

std::function<void(const std::string&)> assertion_receiver;

}

void ReportAssertion(const char* condition, std::source_location where)
{
    std::string const file = where.file_name();
    // Without a slash, npos plus 1 wraps to 0 and the whole name stays.
    std::string const report = "_ASSERTE: " + std::string(condition) + " failed - " + file.substr(file.rfind('/') + 1) +
        "/" + std::to_string(where.line());
    if (assertion_receiver)
        assertion_receiver(report);
    else
        std::cerr << report << std::endl;
}

void SetAssertionReceiver(std::function<void(const std::string&)> receiver)
{
    assertion_receiver = std::move(receiver);
}

}
