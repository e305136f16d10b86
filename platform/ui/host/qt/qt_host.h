#pragma once

#include "platform/ui/control/host.h"

namespace ui {

// Shows the program's forms on the desktop of the person at the computer. To be called once, before the first form is
// shown; false when there is no desktop.
bool InstallQtHost();

}
