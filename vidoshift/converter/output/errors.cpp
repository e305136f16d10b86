/*
 * Turns what components and the system answer into a code for the caller, and keeps the original
 * result beside it as the reason, from which ReasonOf makes words.
 */
#include "errors.h"

#include "platform/com/results.h"
#include "platform/media/video_file.h"

#include <cerrno>

namespace vidoshift::UniversalConverter {

std::string ReasonOf(ConversionError error)
{
    if (error.reason == kAuthoringFailed)
        return "dvdauthor, the program that puts the DVD together, is missing or has failed";
    return com::ReasonOf(error.reason);
}

ConversionError ThreadMissing(Error code)
{
    // Stands for the error that the standard names for a thread that could not be started, so
    // callers pass no result.
    return {code, com::SystemFailure(std::make_error_code(std::errc::resource_unavailable_try_again))};
}

ConversionError ToErrorCode(HRESULT result)
{
    if (result == S_OK)
        return kNoError;

    struct Range {
        HRESULT first, last;
    };
    constexpr Range kTold[] = {
        {Failure(0x80040301), Failure(0x8004030D)},
        {Failure(0x80040401), Failure(0x80040406)},
        {Failure(0x80040501), Failure(0x80040503)},
        {Failure(0x80040601), Failure(0x80040601)},
        {Failure(0x80040701), Failure(0x80040705)},
        {Failure(0x80040801), Failure(0x80040803)},
    };
    // The second lowest byte less 2 becomes the upper part of the code, and the lowest stays:
    // 0x80040301 gives 0x101, or 257, just above kOtherFailure.
    for (Range range : kTold) {
        if (result >= range.first && result <= range.last)
            return {Error(((result >> 8 & 0xFF) - 2) << 8 | (result & 0xFF)), result};
    }
    return {kOtherFailure, result};
}

ConversionError OpeningError(HRESULT result)
{
    std::error_code const error = com::SystemErrorOf(result);
    bool const is_refused = error == std::errc::permission_denied || error == std::errc::operation_not_permitted ||
        error == std::errc::read_only_file_system || error == std::errc::is_a_directory;
    // Only the code is replaced; the reason still tells which refusal it was.
    return is_refused ? ConversionError(ToErrorCode(kFileNotWritable).code, result) : ToErrorCode(result);
}

ConversionError WritingError(HRESULT result, Error usual)
{
    std::error_code const error = com::SystemErrorOf(result);
    // std::errc has no name for a used-up quota, so that one is compared by its number.
    bool const has_no_room = result == kDiskFull || error == std::errc::file_too_large || error.value() == EDQUOT;
    return {has_no_room ? ToErrorCode(kDiskFull).code : usual, result};
}

}
