/*
 * Switches a form between languages while it lives and checks its captions. The dispatcher holds
 * the file and the active language, and the TsiLang on the form applies them to captions and looks
 * up messages. Captions that have no translation keep or regain the form's own text.
 */
#include "platform/ui/pack/language/language.h"

#include "platform/base/files.h"
#include "platform/ui/control/form.h"

#include <gmock/gmock.h>

namespace ui {
namespace {

class Language : public testing::Test {
protected:
    Language()
    {
        languages.LanguageNames = {"English", "Russian", "German"};
        form.Name = "frmWrite";
        form.Caption = "Writer";
        close->Name = "btnClose";
        close->Caption = "Close";
        state->Name = "lblState";
        state->Caption = "Ready";
        texts->SetLangDispatcher(&languages);
        // Comes after the captions are set, because the texts found at this moment count as the
        // form's own.
        texts->Loaded();
    }
    bool Load(const char* file)
    {
        std::string const path = folder.Location() / "program.sil";
        return base::ReplaceFile(path, file) && languages.SetFileName(path);
    }

    base::TempFolder folder;
    TsiLangDispatcher languages{nullptr};
    TForm form{nullptr};
    TControl* const close = new TControl(&form);
    TControl* const state = new TControl(&form);
    TsiLang* const texts = new TsiLang(&form);
};

// The number of a section is that of a language, counted from 1. Language 1 has no section, and
// language 2 lacks the form's caption, so both fall back on the form's own text.
constexpr char kFile[] = R"([2]
frmWrite.btnClose.Caption=Закрыть
[3]
msgRefresh=Aktualisieren
frmWrite.Caption=Brennprogramm
frmWrite.btnClose.Caption=Beenden
frmWrite.lblState.Caption=Bereit
)";

TEST_F(Language, ChangesWhileTheProgramRuns)
{
    ASSERT_TRUE(Load(kFile));
    EXPECT_EQ(texts->GetTextOrDefault("msgRefresh"), "");
    languages.SetActiveLanguage(3);
    EXPECT_EQ(texts->GetTextOrDefault("msgRefresh"), "Aktualisieren");
    EXPECT_EQ(*form.Caption, "Brennprogramm");
    EXPECT_EQ(*close->Caption, "Beenden");

    languages.SetActiveLanguage(2);
    EXPECT_EQ(*close->Caption, "Закрыть");
    EXPECT_EQ(*form.Caption, "Writer");
    // Only three languages are named, so 7 leads back to the first.
    languages.SetActiveLanguage(7);
    EXPECT_EQ(languages.ActiveLanguage(), 1);
    EXPECT_EQ(*close->Caption, "Close");
}

TEST_F(Language, LeavesWhatTheProgramWrote)
{
    // Changed after Loaded, this caption is no longer the form's own text, so the translation
    // "Bereit" must not replace it.
    state->Caption = "Writing";
    ASSERT_TRUE(Load(kFile));
    languages.SetActiveLanguage(3);
    EXPECT_EQ(*state->Caption, "Writing");
    EXPECT_EQ(*close->Caption, "Beenden");
}

TEST_F(Language, WithoutAFileIsTheFormsOwn)
{
    ASSERT_TRUE(Load(kFile));
    languages.SetActiveLanguage(3);
    // A file that cannot be read also takes back the translations of the file before it.
    EXPECT_FALSE(languages.SetFileName("/nowhere/program.sil"));
    EXPECT_EQ(*close->Caption, "Close");
}

}
}
