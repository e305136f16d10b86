#pragma once
// What all timelines of the process share: the conversion server's two files caches and the library's own events.

#include "pictoreel/timeline/data/events.h"
#include "platform/com/events.h"
#include "vidoshift/api/files.h"

#include <mutex>
#include <string>

namespace TimeLineEditing {

// Keeps the library's services while any instance lives. Each part of a program that uses the library holds a static
// one, so they are there before main:
//
//     static TimeLineEditing::Init const timeline_library;
class Init {
public:
    Init();
    Init(const Init&) = delete;
    Init& operator=(const Init&) = delete;
    ~Init();
};

// One of the files caches, made when it is first needed; a process in which the server is not to be had works without.
template <class Coclass>
class FilesCache {
public:
    using Interface = typename Coclass::Interface;

    FilesCache() = default;
    FilesCache(const FilesCache&) = delete;
    FilesCache& operator=(const FilesCache&) = delete;

    bool IsValid();
    // The cache, for the calling thread alone until Unlock. Null without one; then there is nothing to unlock.
    Interface* Lock();
    void Unlock() { mutex_.unlock(); }

protected:
    virtual ~FilesCache() = default;
    virtual void Prepare(Interface&) { }

private:
    std::recursive_mutex mutex_;
    bool tried_ = false;
    ComPtr<Interface> cache_;
};

class IVideoFilesCacheEventsReceiver {
public:
    // How far a file is opened. Whoever sets `cancel` ends the opening.
    virtual void ProcessVideoFile(int32_t id, int32_t percent, VARIANT_BOOL& cancel) = 0;

protected:
    ~IVideoFilesCacheEventsReceiver() = default;
};
using VideoFilesCacheEventsDispatcher = EventsDispatcher<IVideoFilesCacheEventsReceiver>;

// Receives the events of the server's cache.
class VideoFilesCacheEvents : public com::EventSink<_IKIVVideoFilesCacheEvents> {
public:
    explicit VideoFilesCacheEvents(VideoFilesCacheEventsDispatcher& dispatcher) : dispatcher_(dispatcher) { }

private:
    HRESULT OnEvent(DISPID event, const com::Arguments& arguments) override;

    VideoFilesCacheEventsDispatcher& dispatcher_;
};

class VideoFilesCache final : public FilesCache<CKIVVideoFilesCacheClass> {
public:
    // Its receivers are told on the thread that opens a file, and change only while that thread holds the lock.
    VideoFilesCacheEventsDispatcher& GetEventsDispatcher() { return dispatcher_; }

private:
    void Prepare(Interface& cache) override;

    VideoFilesCacheEventsDispatcher dispatcher_;
    com::Connection connection_;
};

class ImageFilesCache final : public FilesCache<CKIVImageFilesCacheClass> { };

enum class SourceKind { Video, Audio, Image };

class IGlobalEventsReceiver {
public:
    // A source is loaded from a project. A receiver may lead it to another path, or to none.
    virtual void ResolveSourceFile(std::string& path, SourceKind kind) = 0;

protected:
    ~IGlobalEventsReceiver() = default;
};
using GlobalEventsDispatcher = EventsDispatcher<IGlobalEventsReceiver>;

// Null while no Init lives.
VideoFilesCache* GetVideoFilesCache();
ImageFilesCache* GetImageFilesCache();
GlobalEventsDispatcher* GetGlobalEventsDispatcher();

// Holds the lock of a cache while it lives. It leads to the cache, or to nothing.
template <class Cache>
class CacheLock {
public:
    explicit CacheLock(Cache* holder) : holder_(holder), cache_(holder ? holder->Lock() : nullptr) { }
    CacheLock(const CacheLock&) = delete;
    CacheLock& operator=(const CacheLock&) = delete;
    ~CacheLock()
    {
        if (cache_)
            holder_->Unlock();
    }
    explicit operator bool() const { return cache_ != nullptr; }
    typename Cache::Interface* operator->() const { return cache_; }

private:
    Cache* holder_;
    typename Cache::Interface* cache_;
};

}
