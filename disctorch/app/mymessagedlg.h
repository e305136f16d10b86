#pragma once

#include "platform/ui/control/form.h"

#include <cstdint>
#include <string>

namespace disctorch {

// Any other number is a warning.
enum MessageIcon : int { kWarningIcon = 1, kErrorIcon, kQuestionIcon, kAlarmIcon, kLockIcon, kDoneIcon };

// Any other number shows Yes, No and Cancel, of which only Cancel closes the dialog.
enum MessageButtons : int {
    kOkCancel = 1,
    kYesNo,
    kYesNoCancel,
    kOk,
    kContinue,
    kRetryCancel,
    kSkipSkipAllCancel,
    kContinueCancel,
    kOkHelp,
};
inline constexpr auto mrYesToAll = static_cast<ui::TModalResult>(10);

// Waits for the answer. Escape is mrCancel, with any buttons. The scheme is "gradient" or "absolutecolors1"; without
// one the dialog has the colours of the skin.
ui::TModalResult ShowMessageBox(const std::string& caption, const std::string& text, MessageIcon icon,
    MessageButtons buttons, const std::string& scheme = {});

// The same with a box to tick, such as "Show this dialog in future". The value is 2 for ticked and 1 for not, before
// and after; with 0 there is no such box.
ui::TModalResult ShowSkinnedDialog(const std::string& caption, const std::string& text, MessageIcon icon,
    MessageButtons buttons, int16_t& show_again, const std::string& show_again_caption, const std::string& scheme = {});

}
