#include "library.h"

#include "platform/com/server.h"

#include <atomic>

namespace TimeLineEditing {
namespace {

constexpr int32_t kMostOpenFiles = 10;

struct Services {
    ImageFilesCache image_files;
    VideoFilesCache video_files;
    GlobalEventsDispatcher events;
};

// Ready before any constructor runs.
constinit std::atomic<int32_t> users = 0;
constinit Services* services = nullptr;

}

Init::Init()
{
    if (users++ == 0)
        services = new Services;
}

Init::~Init()
{
    if (--users == 0)
        delete std::exchange(services, nullptr);
}

VideoFilesCache* GetVideoFilesCache()
{
    return services ? &services->video_files : nullptr;
}

ImageFilesCache* GetImageFilesCache()
{
    return services ? &services->image_files : nullptr;
}

GlobalEventsDispatcher* GetGlobalEventsDispatcher()
{
    return services ? &services->events : nullptr;
}

template <class Coclass>
bool FilesCache<Coclass>::IsValid()
{
    bool const valid = Lock();
    if (valid)
        Unlock();
    return valid;
}

template <class Coclass>
typename Coclass::Interface* FilesCache<Coclass>::Lock()
{
    std::unique_lock lock(mutex_);
    if (!std::exchange(tried_, true)) {
        cache_ = com::Create<Coclass>();
        if (cache_)
            Prepare(*cache_);
    }
    if (cache_)
        lock.release(); // the caller unlocks
    return cache_.Get();
}

template class FilesCache<CKIVVideoFilesCacheClass>;
template class FilesCache<CKIVImageFilesCacheClass>;

void VideoFilesCache::Prepare(Interface& cache)
{
    cache.put_MaxFilesCount(kMostOpenFiles);
    ComPtr<com::EventSink<_IKIVVideoFilesCacheEvents>> const sink = com::Make<VideoFilesCacheEvents>(dispatcher_);
    connection_ = com::Connect(&cache, sink);
}

HRESULT VideoFilesCacheEvents::OnEvent(DISPID event, const com::Arguments& arguments)
{
    if (event != _IKIVVideoFilesCacheEvents::kProcessVideoFile)
        return E_NOTIMPL;
    com::Variant const id(arguments[0]), percent(arguments[1]), cancel(arguments[2]);
    VARIANT_BOOL answer = ToVariantBool(cancel.AsBool().value_or(false));
    dispatcher_.Notify(
        &IVideoFilesCacheEventsReceiver::ProcessVideoFile, id.AsInt().value_or(0), percent.AsInt().value_or(0), answer);
    if (cancel.vt == (VT_BYREF | VT_BOOL))
        *cancel.pboolVal = answer;
    return S_OK;
}

}
