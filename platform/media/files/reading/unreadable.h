#pragma once

#include "platform/base/files.h"
#include "platform/com/server.h"
#include "platform/media/losses.h"

namespace media::files {

// Remembers, until somebody asks, that something of this medium could not be read.
void NoteUnreadable(const base::Path& path, Loss loss = Loss::Part);

com::ServedClass UnreadableMediaClass();

}
