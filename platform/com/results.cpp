#include "results.h"

#include "platform/base/reason.h"

#include <new>

namespace com {
namespace {

constexpr HRESULT kSystemFailures = Failure(0xA0010000); // and the number

}

HRESULT SystemFailure(std::error_code error)
{
    return error == std::errc::not_enough_memory ? E_OUTOFMEMORY : HRESULT(kSystemFailures | (error.value() & 0xFFFF));
}

HRESULT ResultOfException()
{
    try {
        throw;
    } catch (const std::bad_alloc&) {
        return E_OUTOFMEMORY;
    } catch (const std::system_error& error) {
        return SystemFailure(error.code());
    } catch (...) {
        return E_FAIL;
    }
}

std::error_code SystemErrorOf(HRESULT result)
{
    if (result == E_OUTOFMEMORY)
        return std::make_error_code(std::errc::not_enough_memory);
    bool const is_system = (result & ~0xFFFF) == kSystemFailures;
    return is_system ? std::error_code(result & 0xFFFF, std::generic_category()) : std::error_code();
}

std::string ReasonOf(HRESULT result)
{
    std::error_code const error = SystemErrorOf(result);
    return error ? base::ReasonOf(error) : "";
}

}
