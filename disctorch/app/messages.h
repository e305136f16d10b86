/*
 * Holds the English texts and checks their keys while the program is being compiled. A literal
 * passed to Text becomes a MessageKey, which refers to its row in kMessages; at run time the row's
 * key is looked up in the language file and its English text is used if nothing is found. A new
 * text needs a row here before code can name it.
 */
#pragma once
// Every text that the program shows beside the captions of its forms.

#include "platform/ui/pack/language/language.h"

#include <string>
#include <string_view>

namespace disctorch {

struct Message {
    std::string_view key; // in the language file
    const char* english;
};

// Keys must stay unique, since the search stops at the first match. They also have to agree with
// the language file, or the English text is shown in every language.
inline constexpr Message kMessages[] = {
    {"msgNoFiles", "No files for burning!"},
    {"msgRefresh", "Refresh"},
    {"msgBack", "Back"},

    {"msgAccessingDrive", "Accessing drive(s)"},
    {"msgPleaseWait", "Please wait"},
    {"msgNonDrive", "Non drive!"},
    {"msgNoDisc", "No Disc"},
    {"msgUnknown", "Unknown"},
    {"msgRefreshNeeded", "Refresh needed"},
    {"msgDiscEmpty", "Disc Empty"},
    {"msgDiscOpen", "Disc Open"},
    {"msgDiscClosed", "Disc Closed"},
    {"msgDiscUnknown", "Disc Unknown"},
    {"msgFormattable", "Formattable"},
    {"msgUnrecognized", "Unrecognized"},
    {"msgEverythingIsReady", "Everything is ready"},
    {"msgAddForBurning", "Add files for burning"},
    {"msgDiscNotWritable", "Disc is not writable"},
    {"msgInsertDisc", "Insert Disc"},
    {"msgEraseNeeded", "Erase needed"},
    {"msgDlgNoDisc", "No disc. Insert disc."},
    {"msgDlgAddFilesBurn", "No files for burning disc. Add files."},
    {"msgHowToAdd", "Start the program with them:"},
    {"msgDlgNotWritable", "Disc is not writable. Insert another disc."},

    {"msgNotFound", "There is no such file or folder."},
    {"msgNewDisc", "New Disc"},
    {"msgLargerDisc",
        "The size of the files to be recorded exceeds the capacity of the inserted disc. "
        "Please, use a larger capacity disc."},

    {"msgErasingDisc", "Erasing disc"},
    {"msgMethodDetecting", "Method detecting"},
    {"msgOpeningSession", "Opening session"},
    {"msgClosingSession", "Closing session"},
    {"msgCancel", "Cancel"},
    {"msgBurningFiles", "Burning files"},
    {"msgStartBurning", "Start burning"},
    {"msgBurningComplete", "Burning complete."},
    {"msgInsertNextDisc", "INSERT NEXT DISC"},
    {"msgDiscIsNotEmpty", "Disc is not empty. ERASE the disc?"},
    {"msgVerificationProcess", "Verification process"},
    {"msgResultVerify", "Result verify"},
    {"msgErrorVerify", "the disc was recorded with error."},
    {"msgSuccedVerify", "the burning is successfully complete."},
    {"msgBurn", "Burn"},

    {"msgInfoCancel", "Cancel"},
    {"msgInfoNo", "No"},
    {"msgInfoContinue", "Continue"},
    {"msgInfoRetry", "Retry"},
    {"msgOK", "OK"},
    {"msgInfoYes", "Yes"},
    {"msgSkip", "Skip"},
    {"msgSkipAll", "Skip all"},
    {"msgHelp", "Help"},
};

// Names one of them; a key that is not in the table does not compile.
class MessageKey {
public:
    // Not explicit, so that Text("msgOK") works with a bare literal. Being consteval, it accepts
    // constants only; a key that is put together at run time has to go to GetLangText with an
    // English text of its own.
    consteval MessageKey(const char* key) : message_(Find(key)) { }
    const Message& operator*() const { return message_; }

private:
    // Returns the row itself and not a copy, so the reference stays good for the whole run.
    static consteval const Message& Find(std::string_view key)
    {
        for (const Message& message : kMessages) {
            if (message.key == key)
                return message;
        }
        // Reaching a throw is not allowed in a constant evaluation, so a wrong key stops the
        // compiler here and nothing is thrown at run time.
        throw "no such message";
    }

    // As a reference it lets keys be copied, as the message box does with its answers, but not
    // assigned.
    const Message& message_;
};

// In the language of the program; in English where that has no such text.
std::string GetLangText(const std::string& key, const std::string& english);
std::string Text(MessageKey message);

// The file beside the program holds them, and the person's settings name one.
ui::TsiLangDispatcher& Languages();

}
