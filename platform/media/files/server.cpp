// The server of media files: it reads and writes them with FFmpeg's libraries.

#include "platform/media/files/ffmpeg/picture_memory.h"
#include "platform/media/files/reading/classes.h"
#include "platform/media/files/reading/unreadable.h"
#include "platform/media/files/writing/classes.h"

extern "C" {
#include <libavutil/log.h>
}

namespace {

com::ServerModule MakeModule()
{
    // What matters is told by results; a damaged file would fill the screen.
    av_log_set_level(AV_LOG_FATAL);
    av_log_set_callback(media::files::PictureMemory::Listen);
    return {"MediaFiles", "{7D0E3B52-1F0C-4C6E-8E55-6B1A5E0C3F00}"_guid,
        {media::files::ReaderClass(), media::files::UnreadableMediaClass(), media::files::WriterClass(),
            media::files::EncoderClass()}};
}

com::ServerModule module = MakeModule();

}

COM_SERVER_ENTRY_POINTS(module)
