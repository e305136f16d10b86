/*
 * Checks that the languages in the language file have the same keys, that no message is empty, and
 * that the texts fit where they are shown. Each language is made active in turn; then a fresh
 * write window and the texts that are put in later are measured on a canvas.
 */
#include "disctorch/app/write.h"
#include "disctorch/app/writer_errors.h"

#include "platform/base/files.h"
#include "platform/ui/host/headless/headless.h"

#include <gmock/gmock.h>

namespace disctorch {
namespace {

std::vector<std::string> Keys(const TIniFile::Values& section)
{
    std::vector<std::string> keys;
    for (auto& [key, text] : section)
        keys.push_back(key);
    return keys;
}

// Texts that take the place of others, and the width that is there for them.
struct Room {
    int width;
    std::vector<std::string> texts;
};
// Text reads the active language, so this has to be called again after each change of language.
std::vector<Room> Rooms()
{
    std::vector<std::string> lines{Text("msgErasingDisc") + " ...", Text("msgStartBurning"), Text("msgBurningComplete"),
        Text("msgInsertNextDisc") + "...", Text("msgMethodDetecting") + "...", Text("msgOpeningSession") + "...",
        Text("msgClosingSession") + "...", Text("msgVerificationProcess") + "...",
        Text("msgResultVerify") + ": " + Text("msgErrorVerify"),
        Text("msgResultVerify") + ": " + Text("msgSuccedVerify")};
    // Goes through the whole range of codes; those without a text give an empty line, which fits
    // anywhere.
    for (int32_t error = 1; error <= 8191; error++)
        lines.push_back(WriterErrorText(error));
    return {{305, lines}, {112, {Text("msgRefresh"), Text("msgBack"), Text("msgCancel"), Text("msgBurn")}},
        {90,
            {Text("msgOK"), Text("msgInfoCancel"), Text("msgInfoYes"), Text("msgInfoNo"), Text("msgInfoContinue"),
                Text("msgInfoRetry"), Text("msgSkip"), Text("msgSkipAll"), Text("msgHelp")}}};
}

TEST(Languages, HaveAllTextsAndRoomForThem)
{
    std::string const path = SOURCE_FOLDER "/disctorch/app/program/disctorch.sil";
    TIniFile const file = TIniFile::Parse(base::ReadFile(path).value());
    // Needed before the window is made, as the test runs without a screen.
    HeadlessHost::Install();
    ASSERT_TRUE(Languages().SetFileName(path));
    for (int language = 1; language <= 6; language++) {
        Languages().SetActiveLanguage(language);
        if (language > 1) {
            // Language 2 is the yardstick for the others; language 1 is left out of these checks.
            EXPECT_EQ(Keys(file.Section(std::to_string(language))), Keys(file.Section("2")));
            for (auto& message : kMessages)
                EXPECT_NE(Languages().Text(message.key), "") << message.key;
        }

        TfrmWrite const window(nullptr, {});
        // Measuring needs a canvas but no pixels, so an empty bitmap will do.
        TBitmap nothing;
        TCanvas canvas(nothing);
        canvas.Font.height = 13;
        for (TComponent* component : window.Components()) {
            auto* const control = dynamic_cast<TControl*>(component);
            if (!control)
                continue;
            // Part of the width is not there for the caption: a button 75 wide has to hold its
            // text in 65.
            int const margin = dynamic_cast<TspSkinCheckBox*>(control) ? 20
                : dynamic_cast<TspSkinButton*>(control)                ? 10
                                                                       : 0;
            EXPECT_LE(canvas.TextWidth(*control->Caption), control->Width() - margin) << *control->Caption;
        }
        for (auto& [width, texts] : Rooms()) {
            for (auto& text : texts)
                EXPECT_LE(canvas.TextWidth(text), width) << text;
        }
    }
    // Languages() is shared by the whole program, so later tests must not find this file still
    // set.
    Languages().SetFileName("");
}

}
}
