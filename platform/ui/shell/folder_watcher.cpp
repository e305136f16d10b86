#include "folder_watcher.h"

#include "drives.h"

#include "platform/base/descriptor.h"
#include "platform/ui/control/application.h"

#include <atomic>
#include <cstring>
#include <fcntl.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/inotify.h>
#include <thread>

namespace ui {

// A thread waits for the system's news and posts them; the watcher is touched by the main thread alone.
class TFolderWatcher::Watch : public std::enable_shared_from_this<Watch> {
public:
    explicit Watch(TFolderWatcher& watcher) : watcher_(&watcher) { }

    void Start() { thread_ = std::thread(&Watch::Run, this); }
    void End()
    {
        watcher_ = nullptr;
        eventfd_write(end_.Number(), 1);
        thread_.join();
    }
    void SetFolder(const std::string& path)
    {
        int const previous = folder_;
        folder_ = path.empty() || DriveTable().Of(path).kind == dkRemote
            ? kNone
            : inotify_add_watch(news_.Number(), path.c_str(), kChanges | IN_ONLYDIR);
        if (previous != folder_)
            inotify_rm_watch(news_.Number(), previous);
    }

private:
    static constexpr int kNone = -1;
    static constexpr uint32_t kChanges = IN_CREATE | IN_DELETE | IN_MOVED_FROM | IN_MOVED_TO | IN_CLOSE_WRITE |
        IN_ATTRIB | IN_DELETE_SELF | IN_MOVE_SELF;

    void Run()
    {
        constexpr int kRest = 100;
        pollfd sources[] = {{end_.Number(), POLLIN, 0}, {news_.Number(), POLLIN, 0}, {mounts_.Number(), POLLPRI, 0}};
        do {
            poll(sources, std::size(sources), -1);
            if (sources[1].revents && HasChanged())
                Tell(&TFolderWatcher::FolderChanged);
            if (sources[2].revents)
                Tell(&TFolderWatcher::DrivesChanged);
        } while (poll(sources, 1, kRest) == 0);
    }

    // Takes all that waits; some of it may be about a folder that is no longer watched.
    bool HasChanged()
    {
        bool changed = false;
        alignas(inotify_event) char events[4096];
        for (ssize_t size; (size = read(news_.Number(), events, sizeof events)) > 0;) {
            for (const char* next = events; next < events + size;) {
                auto const* const event = reinterpret_cast<const inotify_event*>(next);
                changed |= event->wd == folder_ || event->mask & IN_Q_OVERFLOW;
                next += sizeof(inotify_event) + event->len;
            }
        }
        return changed;
    }

    void Tell(void (TFolderWatcher::*change)())
    {
        Application().Post([=, self = shared_from_this()] {
            if (self->watcher_)
                (self->watcher_->*change)();
        });
    }

    TFolderWatcher* watcher_; // nothing once it has gone
    base::Descriptor const end_{eventfd(0, EFD_CLOEXEC)};
    base::Descriptor const news_{inotify_init1(IN_NONBLOCK | IN_CLOEXEC)};
    base::Descriptor const mounts_{open("/proc/self/mounts", O_RDONLY | O_CLOEXEC)};
    std::atomic<int> folder_ = kNone;
    std::thread thread_;
};

TFolderWatcher::TFolderWatcher(TComponent* owner) : TComponent(owner), watch_(std::make_shared<Watch>(*this))
{
    watch_->Start();
}

TFolderWatcher::~TFolderWatcher()
{
    TFolderWatcher::Leave();
}

void TFolderWatcher::Leave()
{
    if (auto const watch = std::exchange(watch_, nullptr))
        watch->End();
    TComponent::Leave();
}

void TFolderWatcher::SetFolder(const std::string& path)
{
    watch_->SetFolder(path);
    missed_ = false;
}

void TFolderWatcher::Resume()
{
    if (--suspended_ == 0 && std::exchange(missed_, false))
        OnChange(this);
}

void TFolderWatcher::FolderChanged()
{
    if (suspended_ > 0)
        missed_ = true;
    else
        OnChange(this);
}

void TFolderWatcher::DrivesChanged()
{
    OnDrivesChange(this);
}

}
