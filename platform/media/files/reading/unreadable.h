#pragma once

#include "platform/base/files.h"
#include "platform/com/server.h"

namespace media::files {

// Remembers, until somebody asks, that something of this medium could not be read.
void NoteUnreadable(const base::Path& path);

com::ServedClass UnreadableMediaClass();

}
