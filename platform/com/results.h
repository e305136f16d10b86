#pragma once
// Within a component failures are thrown; its callers get them as results.

#include "unknown.h"

#include <string>
#include <system_error>

namespace com {

// The system's own reason as a result.
HRESULT SystemFailure(std::error_code error);
// That reason again; none for other results.
std::error_code SystemErrorOf(HRESULT result);
// What is thrown at the moment, as a result; for a catch block.
HRESULT ResultOfException();

// What the action answers, or what it throws.
template <class Action>
HRESULT Guarded(const Action& action)
{
    try {
        return action();
    } catch (...) {
        return ResultOfException();
    }
}

// Why a call failed, in words for the user; empty when the result tells no more than that it did.
std::string ReasonOf(HRESULT result);

}
