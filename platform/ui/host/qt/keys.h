#pragma once

#include "platform/ui/control/keys.h"

#include <QKeyEvent>

namespace ui {

// 0 for keys without a number.
TKey KeyOf(const QKeyEvent& event);
TShiftState ShiftOf(Qt::KeyboardModifiers modifiers, Qt::MouseButtons buttons = {});

}
