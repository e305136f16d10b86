#include "disctorch/app/mymessagedlg.h"

#include "platform/ui/control/application.h"
#include "platform/ui/host/headless/headless.h"

#include <gmock/gmock.h>

namespace disctorch {
namespace {

using namespace ui;

TEST(MessageBox, AnswersWithTheButtonThatWasPressed)
{
    HeadlessHost::Install();
    struct {
        MessageButtons buttons;
        const char* pressed;
        TModalResult answer;
    } const cases[] = {
        {kYesNo, "MyButton1", mrYes},
        {kYesNo, "MyButton2", mrNo},
        {kYesNo, "Escape", mrCancel},
        {kOk, "MyButton1", mrOk},
        {kContinue, "MyButton1", mrCancel},
        {kSkipSkipAllCancel, "MyButton2", mrYesToAll},
        {kOkHelp, "MyButton2", mrRetry},
    };
    for (auto& [buttons, pressed, answer] : cases) {
        Application().Post([pressed] {
            Person person;
            TForm& dialog = *Screen().ActiveForm();
            if (auto* const button = dialog.FindComponent(pressed))
                person.Click(static_cast<TControl*>(button));
            else
                person.Key(VK_ESCAPE);
        });
        EXPECT_EQ(ShowMessageBox("Caption", "Text", kQuestionIcon, buttons), answer) << buttons << pressed;
    }
}

}
}
