/*
 * Watches one folder and the mount table from a thread of its own and reports changes on the main
 * thread. The thread sleeps in poll, gathers what inotify has to say, posts a notice and waits
 * until that is served, so notices don't pile up. SetFolder runs on the main thread and shares the
 * watch number with the other through an atomic. On Leave the watcher cuts its link, wakes the
 * thread and joins it; a notice that is still posted keeps the Watch alive and finds no watcher.
 */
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

    // Separate from the constructor because the thread may call shared_from_this, which works only
    // once a shared_ptr owns the object.
    void Start()
    {
        thread_ = std::thread([this] { Application().Guard([this] { Run(); }); });
    }
    void End()
    {
        watcher_ = nullptr;
        // Nothing reads this counter, so it stays readable and ends the present poll and those
        // that follow.
        eventfd_write(end_.Number(), 1);
        thread_.join();
    }
    void SetFolder(const std::string& path)
    {
        int const previous = folder_;
        folder_ = path.empty() || DriveTable().Of(path).kind == dkRemote
            ? kNone
            : inotify_add_watch(news_.Number(), path.c_str(), kChanges | IN_ONLYDIR);
        // Watching the same folder again gives the same number, and removing that would end the
        // new watch.
        if (previous != folder_)
            inotify_rm_watch(news_.Number(), previous);
    }

private:
    static constexpr int kNone = -1;
    static constexpr uint32_t kChanges = IN_CREATE | IN_DELETE | IN_MOVED_FROM | IN_MOVED_TO | IN_CLOSE_WRITE |
        IN_ATTRIB | IN_DELETE_SELF | IN_MOVE_SELF;

    void Run()
    {
        // During the rest only the first source, the end, is polled; a timeout gives 0 and starts
        // the next round.
        constexpr int kRest = 100;
        pollfd sources[] = {{end_.Number(), POLLIN, 0}, {news_.Number(), POLLIN, 0}, {mounts_.Number(), POLLPRI, 0}};
        do {
            poll(sources, std::size(sources), -1);
            FolderChanges const changes = TakeChanges();
            bool const drives_changed = sources[2].revents;
            if (changes.Any() || drives_changed)
                Tell(changes, drives_changed);
        } while (poll(sources, 1, kRest) == 0);
    }

    // Takes all that waits; some of it may be about a folder that is no longer watched.
    FolderChanges TakeChanges()
    {
        FolderChanges changes;
        alignas(inotify_event) char events[4096];
        for (ssize_t size; (size = read(news_.Number(), events, sizeof events)) > 0;) {
            for (const char* next = events; next < events + size;) {
                auto const* const event = reinterpret_cast<const inotify_event*>(next);
                // An event without a name is about the folder itself, and after an overflow events
                // are lost, so in both cases the names don't tell everything.
                if (event->mask & IN_Q_OVERFLOW || (event->wd == folder_ && event->len == 0))
                    changes.all = true;
                else if (event->wd == folder_)
                    changes.names.insert(event->name);
                next += sizeof(inotify_event) + event->len;
            }
        }
        return changes;
    }

    // Returns once the notice is served, or at the end.
    void Tell(const FolderChanges& changes, bool drives_changed)
    {
        Application().Post([=, self = shared_from_this()] { self->Serve(changes, drives_changed); });
        // The end is awaited too: End blocks the main thread in join, where it can't serve the
        // notice.
        pollfd sources[] = {{end_.Number(), POLLIN, 0}, {served_.Number(), POLLIN, 0}};
        poll(sources, std::size(sources), -1);
        eventfd_t notices;
        eventfd_read(served_.Number(), &notices);
    }

    void Serve(const FolderChanges& changes, bool drives_changed)
    {
        Application().Guard([&] {
            if (watcher_ && changes.Any())
                watcher_->FolderChanged(changes);
            // Asked again, since the handler of OnChange may have destroyed the watcher.
            if (watcher_ && drives_changed)
                watcher_->OnDrivesChange(watcher_);
        });
        eventfd_write(served_.Number(), 1);
    }

    TFolderWatcher* watcher_; // nothing once it has gone
    base::Descriptor const end_{eventfd(0, EFD_CLOEXEC)};
    base::Descriptor const served_{eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)};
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
    missed_ = {};
}

void TFolderWatcher::Resume()
{
    // The record is emptied before the handler runs, so what is missed during a new Suspend in it
    // starts afresh.
    if (suspended_ > 0 && --suspended_ == 0 && missed_.Any())
        OnChange(this, std::exchange(missed_, {}));
}

void TFolderWatcher::FolderChanged(const FolderChanges& changes)
{
    if (suspended_ == 0) {
        OnChange(this, changes);
        return;
    }
    missed_.all |= changes.all;
    missed_.names.insert(changes.names.begin(), changes.names.end());
}

}
