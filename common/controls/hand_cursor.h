#pragma once

#include "platform/ui/control/application.h"

namespace common {

// An open hand can take hold of something, a closed one holds it.
ui::TCursorPicture HandCursor(bool closed);

}
