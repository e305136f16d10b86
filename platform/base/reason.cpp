#include "reason.h"

#include <cerrno>
#include <filesystem>
#include <new>
#include <system_error>

namespace base {

std::string ReasonOf(int error)
{
    switch (error) {
    case ENOMEM:
        return "There is not enough memory";
    case EAGAIN: // of a thread or a program that cannot be started
        return "Too many programs are running";
    default:
        return std::generic_category().message(error);
    }
}

std::string ReasonOf(const std::exception& error)
{
    if (dynamic_cast<const std::bad_alloc*>(&error))
        return ReasonOf(ENOMEM);
    if (auto const* const file = dynamic_cast<const std::filesystem::filesystem_error*>(&error))
        return file->path1().string() + ": " + ReasonOf(file->code().value());
    auto const* const system = dynamic_cast<const std::system_error*>(&error);
    return system && system->code().value() == EAGAIN ? ReasonOf(EAGAIN) : error.what();
}

}
