/*
 * Turns error codes and exceptions into sentences for the user; the exception overload hands its
 * codes to the other one.
 */
#include "reason.h"

#include <cerrno>
#include <filesystem>
#include <new>

namespace base {

std::error_code LastError()
{
    // Call it right after the failure, before another call changes errno.
    return {errno, std::generic_category()};
}

std::string ReasonOf(std::error_code error)
{
    switch (error.value()) {
    case ENOMEM:
        return "There is not enough memory";
    case EAGAIN: // of a thread or a program that cannot be started
        return "Too many programs are running, or there is too little memory";
    default:
        return error.message();
    }
}

std::string ReasonOf(const std::exception& error)
{
    if (dynamic_cast<const std::bad_alloc*>(&error))
        return ReasonOf(std::make_error_code(std::errc::not_enough_memory));
    // Tested before system_error, its base class, so that the path is named.
    if (auto const* const file = dynamic_cast<const std::filesystem::filesystem_error*>(&error))
        return file->path1().string() + ": " + ReasonOf(file->code());
    auto const* const system = dynamic_cast<const std::system_error*>(&error);
    // Other exceptions keep their own message.
    return system && system->code().value() == EAGAIN ? ReasonOf(system->code()) : error.what();
}

}
