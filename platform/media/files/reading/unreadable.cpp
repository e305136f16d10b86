/*
 * Keeps one list of losses for the whole module, guarded by a mutex because notes and requests may
 * come from different threads. Taking the list leaves an empty one behind.
 */
#include "unreadable.h"

#include "platform/media/video_file.h"

#include <mutex>

namespace media::files {
namespace {

std::mutex mutex;
Losses losses;

class UnreadableMedia : public com::Object<IUnreadableMedia> {
public:
    Losses Take() override
    {
        std::lock_guard const lock(mutex);
        return std::exchange(losses, {});
    }
};

}

void NoteUnreadable(const base::Path& path, Loss loss)
{
    std::lock_guard const lock(mutex);
    Note(losses, path, loss);
}

com::ServedClass UnreadableMediaClass()
{
    return com::Serve<UnreadableMedia>(CUnreadableMedia::Clsid, "CUnreadableMedia");
}

}
