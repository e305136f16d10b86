#pragma once
// The error codes that the converter reports to its caller.

#include "platform/com/unknown.h"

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

// The code for a failure that a media component answered; 0 stays 0.
int32_t ToErrorCode(HRESULT result);
// The code for data that could not be written; a full disk has its own.
int32_t WritingError(HRESULT result, Error usual);

}
