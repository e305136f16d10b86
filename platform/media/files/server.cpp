// The server of media files: it reads and writes them with FFmpeg's libraries.

#include "platform/media/files/writing/writer.h"

namespace {

com::ServerModule module("MediaFiles", "{7D0E3B52-1F0C-4C6E-8E55-6B1A5E0C3F00}"_guid, media::files::WritingClasses());

}

COM_SERVER_ENTRY_POINTS(module)
