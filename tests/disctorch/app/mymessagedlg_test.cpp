/*
 * Opens real message boxes without a screen, presses a button or Escape in them and compares the
 * answer. It also checks the picture for icons outside the known ones.
 */
#include "disctorch/app/message_icons.h"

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
        {static_cast<MessageButtons>(0), "MyButton1", mrCancel}, // by Escape
        {static_cast<MessageButtons>(10), "MyButton3", mrCancel},
    };
    for (auto& [buttons, pressed, answer] : cases) {
        // ShowMessageBox returns only when the box is closed, so the press has to be queued
        // beforehand and runs while the box is open.
        Application().Post([pressed] {
            Person person;
            TForm& dialog = *Screen().ActiveForm();
            if (auto* const button = dialog.FindComponent(pressed))
                person.Click(static_cast<TControl*>(button));
            // Covers names that match no button, such as "Escape", and buttons that leave the box
            // open; otherwise the test would wait for ever.
            if (dialog.ModalResult == mrNone)
                person.Key(VK_ESCAPE);
        });
        EXPECT_EQ(ShowMessageBox("Caption", "Text", kQuestionIcon, buttons), answer) << buttons << pressed;
    }
}

TEST(MessageBox, ShowsAWarningForUnknownIcons)
{
    for (int icon : {0, 7})
        EXPECT_EQ(PictureOf(static_cast<MessageIcon>(icon)), PictureOf(kWarningIcon));
}

}
}
