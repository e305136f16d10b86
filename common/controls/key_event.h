#pragma once

#include "platform/ui/control/control.h"

namespace common {

// A key on its way to a control, before shortcuts and the form's own keys.
using WantKeyEvent = ui::Closure<void(ui::TComponent* sender, ui::TKey, ui::TShiftState, bool& handled)>;

}
