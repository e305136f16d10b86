#include "results.h"

#include "platform/base/reason.h"

#include <cerrno>
#include <new>
#include <system_error>

namespace com {
namespace {

constexpr HRESULT kSystemFailures = Failure(0xA0010000); // and the number

}

HRESULT SystemFailure(int error)
{
    return error == ENOMEM ? E_OUTOFMEMORY : kSystemFailures | (error & 0xFFFF);
}

HRESULT ResultOfException()
{
    try {
        throw;
    } catch (const std::bad_alloc&) {
        return E_OUTOFMEMORY;
    } catch (const std::system_error& error) {
        return SystemFailure(error.code().value());
    } catch (...) {
        return E_FAIL;
    }
}

std::string ReasonOf(HRESULT result)
{
    if (result == E_OUTOFMEMORY)
        return base::ReasonOf(ENOMEM);
    return (result & ~0xFFFF) == kSystemFailures ? base::ReasonOf(result & 0xFFFF) : "";
}

}
