#include "errors.h"

#include "platform/com/results.h"
#include "platform/media/video_file.h"

namespace vidoshift::UniversalConverter {

std::string ReasonOf(ConversionError error)
{
    if (error.reason == kAuthoringFailed)
        return "dvdauthor, the program that puts the DVD together, is missing or has failed";
    return com::ReasonOf(error.reason);
}

ConversionError ThreadMissing(Error code)
{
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
    for (Range range : kTold) {
        if (result >= range.first && result <= range.last)
            return {Error(((result >> 8 & 0xFF) - 2) << 8 | (result & 0xFF)), result};
    }
    return {kOtherFailure, result};
}

ConversionError WritingError(HRESULT result, Error usual)
{
    return result == kDiskFull ? ToErrorCode(result) : ConversionError(usual, result);
}

}
