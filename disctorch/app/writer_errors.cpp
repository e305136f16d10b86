/*
 * Turns an error code of the disc writer into the sentence that people read. A constant table
 * pairs a code with a key for the language file and an English wording; the one function searches
 * it by code and hands both to GetLangText. A code without a row gives an empty string, so a code
 * is kept quiet by leaving it out of the table. No state is kept between calls.
 */
#include "writer_errors.h"

#include "messages.h"

#include <algorithm>

namespace disctorch {
namespace {

// A row holds a number and pointers to string literals, so it owns nothing and the table can be
// constexpr.
struct ErrorText {
    // Must be unique in the table: the search stops at the first match, so a second row with the
    // same code would never be read.
    int32_t error;
    // Need not be unique: 54 and 56 share msgErrorInvalidWriteParam and differ in their English
    // wording.
    const char* key; // in the language file; some are never translated
    const char* english;
};
// Where two errors share a key, the languages translate the one that the disc writer gives: 56 and 59.
constexpr ErrorText kTexts[] = {
    {1, "msgErrorInit", "Initialization error."},
    {2, "msgErrorOperation", "Operation execution error."},
    {16, "msgErrorNoDrives", "No CD\\DVD-drives found."},
    {17, "msgErrorOpenDrive", "Drive open error"},
    {18, "msgErrorDriveBusy", "Drive busy."},
    {21, "msgErrorInvalidHandle", "Invalid handle."},
    {22, "msgErrorOutOfMemory", "Exceeded available memory."},
    {33, "msgErrorInvalidParam", "Invalid parameter(argument)."},
    {34, "msgErrorTimeout", "Operation timeout."},
    {48, "msgErrorBadMedium", "Disc surface damaged."},
    {49, "msgErrorServoFailure", "Track following servo failure."},
    {50, "msgErrorTrackAccess", "Track access error."},
    {51, "msgErrorTrackOpen", "Track open error."},
    {52, "msgErrorTrackRead", "Track read error."},
    {53, "msgErrorDVDRead", "DVD read error."},
    {54, "msgErrorInvalidWriteParam", "CD\\DVD drive can't write the disc in current mode."},
    {55, "msgErrorIncompatibleDiscType", "Operation can not be performed with current disc type."},
    {56, "msgErrorInvalidWriteParam", "Disc next writable sector error."},
    {57, "msgErrorIncompatibleDiscStruct", "Disc structure error."},
    {58, "msgErrorWriteMethod", "Write method undefined."},
    {59, "msgErrorServoFailure", "Error write buffer sectors."},
    {60, "msgErrorCloseSessionFailed", "Error on close CD\\DVD session."},
    {61, "msgErrorFormatDVD", "Error on format DVD Rewritable disc."},
    {3843, "", "Function not enabled."},
    {3844, "", "Tree is empty."},
    {3849, "", "File system unknown."},
    {3851, "", "Can't delete item."},
    {3852, "", "Can't delete all items."},
    {3856, "", "Image not generated."},
    {3857, "", "No CD Path for current item."},
    {3858, "", "No HDD Path for current item."},
    {3859, "", "No Tree for writing."},
    {3860, "", "Tree deep more 8 level."},
    {3861, "", "No data added to tree."},
    {3862, "", "Image generated, operation disabled."},
    {3864, "", "Can't reduce session count."},
    {3865, "", "Session number not correct"},
    {3866, "", "Session is not adding"},
    {3869, "", "Session not added."},
    {3870, "", "Session already added."},
    {7937, "msgDWErrorCoreDW", "KIVCoreDW.DLL not registred."},
    {7938, "msgDWErrorFile", "KIVDataFileCE.DLL not registred."},
    {7939, "msgDWErrorCompress", "KIVDataCompressCE.DLL not registred."},
    {7940, "msgDWErrorInit", "Initialization error."},
    {7941, "msgDWErrorOperation", "Operation execution error."},
    {7942, "msgDWErrorTimeout", "Operation timeout."},
    {7943, "msgDWErrorBusy", "Drive busy."},
    {7945, "msgDWErrorBufferEmpty", "Internal buffer empty."},
    {7946, "msgDWErrorCDFS", "KIVCoreCDFS.DLL not registred."},
    {8191, "msgDWErrorUnexpected", "Unexpected error."},
};

}

std::string WriterErrorText(int32_t error)
{
    // Compares the error member row by row, so the rows need not be sorted.
    auto const text = std::ranges::find(kTexts, error, &ErrorText::error);
    // The end is tested before text is dereferenced. Code 18 gives msgErrorDriveBusy with "Drive
    // busy.", while 0 and 3845 have no row and give "".
    return text == std::end(kTexts) ? "" : GetLangText(text->key, text->english);
}

}
