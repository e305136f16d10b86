/*
 * Builds and shows the program's message box and returns the answer as a modal result.
 * ShowMessageBox is ShowSkinnedDialog without a check box; the latter creates a TfrmDlg, sets the
 * box, applies a colour scheme and waits. The form turns its button set into answers, and a click
 * or Escape stores the result that ends the wait. The check box is read back while the form still
 * exists.
 */
#include "mymessagedlg.h"

#include "common.h"
#include "message_icons.h"

#include "disctorch/kvz/controls/kvzpanel.h"
#include "disctorch/kvz/schemes/color_schemes.h"
#include "platform/base/text.h"
#include "platform/ui/control/application.h"
#include "platform/ui/pack/controls/skin_check_box.h"
#include "platform/ui/pack/controls/skin_display.h"
#include "platform/ui/widgets/image.h"

#include <vector>

namespace disctorch {
namespace {

struct Answer {
    MessageKey text;
    TModalResult result;
};
using Answers = std::vector<Answer>;

// The results do not always match the captions, and callers depend on them: Continue alone gives
// mrCancel but beside Cancel it gives mrOk, Retry gives mrOk, and Help gives mrRetry. Keep to
// three answers at most, because ButtonPlaces has no more places.
Answers AnswersOf(MessageButtons buttons)
{
    switch (buttons) {
    case kOkCancel:
        return {{"msgOK", mrOk}, {"msgInfoCancel", mrCancel}};
    case kYesNo:
        return {{"msgInfoYes", mrYes}, {"msgInfoNo", mrNo}};
    case kYesNoCancel:
        return {{"msgInfoYes", mrYes}, {"msgInfoNo", mrNo}, {"msgInfoCancel", mrCancel}};
    case kOk:
        return {{"msgOK", mrOk}};
    case kContinue:
        return {{"msgInfoContinue", mrCancel}};
    case kRetryCancel:
        return {{"msgInfoRetry", mrOk}, {"msgInfoCancel", mrCancel}};
    case kSkipSkipAllCancel:
        return {{"msgSkip", mrYes}, {"msgSkipAll", mrYesToAll}, {"msgInfoCancel", mrCancel}};
    case kContinueCancel:
        return {{"msgInfoContinue", mrOk}, {"msgInfoCancel", mrCancel}};
    case kOkHelp:
        return {{"msgOK", mrOk}, {"msgHelp", mrRetry}};
    }
    return {{"msgInfoYes", mrNone}, {"msgInfoNo", mrNone}, {"msgInfoCancel", mrCancel}};
}

constexpr int kWidth = 353;
constexpr int kHeight = 158;
constexpr int kRoomForBox = 23;
constexpr TSize kButton{100, 25};

// Where the buttons begin, by their number.
std::vector<int> ButtonPlaces(size_t count)
{
    // One button begins at (353 - 100) / 2 = 126. Two begin at 73 and 179, which leaves 6 pixels
    // between them.
    switch (count) {
    case 1:
        return {(kWidth - kButton.width) / 2};
    case 2:
        return {kWidth / 2 - kButton.width - 3, kWidth / 2 + 3};
    default:
        return {20, 127, 235};
    }
}

class TfrmDlg : public TForm {
public:
    // The order matters: the height is set before AddButtons, which measures from the bottom edge,
    // and Finish comes last because it expects a complete form.
    TfrmDlg(const std::string& text, MessageIcon icon, MessageButtons buttons, const std::string& box_caption)
        : TForm(Application().MainForm(), fkDialog)
        , chInFuture(Put<TspSkinCheckBox>(this, "chInFuture", {8, 117, 321, 16}, "checkbox"))
    {
        BorderStyle = bsDialog;
        Position = poScreenCenter;
        bool const with_box = !box_caption.empty();
        // The check box needs 23 more pixels. With it the buttons begin at 181 - 25 - 9 = 147,
        // below the line at 136; without it they begin at 124, where the hidden box would be.
        SetBounds(0, 0, kWidth, kHeight + (with_box ? kRoomForBox : 0));

        auto* const pnlTop = Put<TKVZPanel>(this, "pnlTop", {0, 0, kWidth, 113});
        pnlTop->BevelOuter = bvNone;
        pnlTop->Color = clWindow;
        Put<TImage>(pnlTop, "imgIcon", {14, 13, 60, 85})->Picture = PictureOf(icon);
        auto* const Label1 = Put<TspSkinLabel>(pnlTop, "Label1", {86, 11, 239, 83}, "stdlabel");
        Label1->Caption = text;
        Label1->WordWrap = true;
        Label1->Layout = taVerticalCenter;
        Put<TspSkinBevel>(pnlTop, "spSkinBevel1", {0, 111, kWidth, 2}, "bevel");

        chInFuture->Caption = box_caption;
        chInFuture->SetVisible(with_box);
        Put<TspSkinBevel>(this, "bRequeried", {0, 136, kWidth, 2}, "bevel")->SetVisible(with_box);
        AddButtons(AnswersOf(buttons));
        Finish(this, {});
    }

    // Escape answers mrCancel even for sets without such a button, like kYesNo or kOk, so callers
    // have to expect it.
    bool DialogKey(TKey key, TShiftState) override
    {
        if (key == VK_ESCAPE)
            ModalResult = mrCancel;
        return key == VK_ESCAPE;
    }

    TspSkinCheckBox* const chInFuture;

private:
    void AddButtons(const Answers& answers)
    {
        std::vector<int> const places = ButtonPlaces(answers.size());
        for (size_t i = 0; i < answers.size(); i++) {
            Place const place{places[i], Height() - kButton.height - 9, kButton.width, kButton.height};
            auto* const button = Put<TspSkinButton>(this, "MyButton" + std::to_string(i + 1), place, "button");
            button->Caption = Text(answers[i].text);
            // The result is copied into the handler, as the list of answers is gone by the time of
            // a click.
            button->OnClick = [this, result = answers[i].result](TComponent*) { ModalResult = result; };
            // The last answer is the one that changes nothing.
            SetActiveControl(button);
        }
    }
};

// Upper and lower case count as the same. Names other than these two leave the form as the skin
// made it.
void ApplyColorScheme(TForm* form, const std::string& scheme)
{
    if (base::EqualIgnoringCase(scheme, "gradient"))
        ApplyGradientScheme(form, true);
    else if (base::EqualIgnoringCase(scheme, "absolutecolors1"))
        ApplyAbsoluteColors(form);
}

}

TModalResult ShowMessageBox(const std::string& caption, const std::string& text, MessageIcon icon,
    MessageButtons buttons, const std::string& scheme)
{
    // Zero means no check box, and nothing is written back.
    int16_t show_again = 0;
    return ShowSkinnedDialog(caption, text, icon, buttons, show_again, "", scheme);
}

// A show_again of 0 leaves out the check box, 1 shows it unchecked, and other values show it
// checked. An empty caption hides it too.
TModalResult ShowSkinnedDialog(const std::string& caption, const std::string& text, MessageIcon icon,
    MessageButtons buttons, int16_t& show_again, const std::string& show_again_caption, const std::string& scheme)
{
    TfrmDlg dialog(text, icon, buttons, show_again ? show_again_caption : "");
    dialog.Caption = caption;
    dialog.chInFuture->SetChecked(show_again != 1);
    ApplyColorScheme(&dialog, scheme);
    TModalResult const answer = dialog.ShowModal();
    // An unchecked box has state 0 and a checked one 1, so 1 or 2 is stored, the same values that
    // set the box next time. This happens whatever the answer was, Cancel included.
    if (show_again)
        show_again = static_cast<int16_t>(dialog.chInFuture->CheckState + 1);
    return answer;
}

}
