#pragma once
// The error codes that the converter reports to its caller.

#include "platform/com/unknown.h"

#include <string>

namespace vidoshift::UniversalConverter {

enum Error : int32_t {
    kNoError = 0,
    kCompositionNotOpened = 1,
    kCompositionEmpty = 3,
    kNoEncoder = 4,
    kEncoderRefusesFormat = 5,
    kSegmentNotBegun = 6,
    kSegmentMissing = 7,
    kAudioNotRead = 8,
    kNoEncoderThread = 9,
    kNoMergeThread = 10,
    kNoReaderThread = 11,
    kVideoNotWritten = 12,
    kAudioNotWritten = 13,
    kSegmentNotStored = 14,
    kOtherFailure = 256,
    kExceptionInSegment = 65536,
};

// Why a conversion or a part of it failed; false when it did not.
struct ConversionError {
    constexpr ConversionError(Error code = kNoError, HRESULT reason = S_OK) : code(code), reason(reason) { }
    explicit operator bool() const { return code != kNoError; }
    friend bool operator==(ConversionError error, Error code) { return error.code == code; }

    Error code; // for the caller
    HRESULT reason; // what a component answered or threw, if that was it
};

// Why it failed, in words for the user; empty when nothing more than the code is known.
std::string ReasonOf(ConversionError error);

// For a thread that could not be started.
ConversionError ThreadMissing(Error code);
// The code for a failure that a media component answered; 0 stays 0.
ConversionError ToErrorCode(HRESULT result);
// For an output that could not be opened, or written.
ConversionError OpeningError(HRESULT result);
ConversionError WritingError(HRESULT result, Error usual);

}
