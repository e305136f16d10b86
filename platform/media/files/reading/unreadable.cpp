#include "unreadable.h"

#include "platform/media/video_file.h"

#include <mutex>

namespace media::files {
namespace {

std::mutex mutex;
std::set<std::string> unreadable;

class UnreadableMedia : public com::Object<IUnreadableMedia> {
public:
    std::set<std::string> Take() override
    {
        std::lock_guard const lock(mutex);
        return std::exchange(unreadable, {});
    }
};

}

void NoteUnreadable(const base::Path& path)
{
    std::lock_guard const lock(mutex);
    unreadable.insert(path);
}

com::ServedClass UnreadableMediaClass()
{
    return com::Serve<UnreadableMedia>(CUnreadableMedia::Clsid, "CUnreadableMedia");
}

}
