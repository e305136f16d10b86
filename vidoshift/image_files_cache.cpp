/*
 * Keeps pictures in memory by path, both as they were read and fitted to a size, within a budget
 * of bytes. Requests end in Read or Fit; both call FindOrMake, which returns a kept picture, waits
 * for a thread that is making the same one, or makes it itself. Fit gets its source through Read,
 * so one request can leave two pictures behind. mutex_ guards the entries and losses and is given
 * up while a picture is made. Trim drops pictures once the budget is reached.
 */
#include "image_files_cache.h"

#include "answer.h"

#include "platform/com/server.h"
#include "platform/media/frame_transform.h"
#include "platform/media/images.h"

#include <algorithm>
#include <semaphore>
#include <thread>

namespace vidoshift {
namespace {

// Limits how many photos are decoded at once: each takes much memory, and the other processors are busy with the photos
// decoded before.
class ReadSlot {
public:
    ReadSlot() { Slots().acquire(); }
    ~ReadSlot() { Slots().release(); }

private:
    static std::counting_semaphore<>& Slots()
    {
        // Eight hardware threads give 4 slots. One thread, or 0 for an unknown count, gives 1,
        // since acquire() would wait forever on none.
        static std::counting_semaphore<> slots(std::max(std::thread::hardware_concurrency() / 2, 1u));
        return slots;
    }
};

// Gives a lock up while it lives.
class Unlocked {
public:
    // The lock must be held on entry. The destructor takes it again even when the work inside
    // throws, so what is destroyed later still runs under it.
    explicit Unlocked(std::unique_lock<std::mutex>& lock) : lock_(lock) { lock_.unlock(); }
    ~Unlocked() { lock_.lock(); }

private:
    std::unique_lock<std::mutex>& lock_;
};

}

// Lets others wait for a picture until it is made or has failed. It lives and dies under the cache's lock.
class CKIVImageFilesCache::InProgress {
public:
    InProgress(CKIVImageFilesCache& cache, const std::string& path, CImageCacheEntry& entry, const Kind& kind)
        : cache_(cache)
        , path_(path)
        , entry_(entry)
        , kind_(kind)
    {
        entry_.in_progress.push_back(kind_);
    }
    ~InProgress()
    {
        // The mark goes first, because ForgetIfEmpty keeps an entry that has one. Woken threads
        // look for the picture themselves and, if this attempt failed, try to make it.
        std::erase(entry_.in_progress, kind_);
        cache_.made_.notify_all();
        cache_.ForgetIfEmpty(path_);
    }

private:
    CKIVImageFilesCache& cache_;
    const std::string& path_;
    CImageCacheEntry& entry_;
    const Kind& kind_;
};

HRESULT CKIVImageFilesCache::get_MaxSizes(int32_t* pVal)
{
    return Answer(pVal, max_sizes_);
}

HRESULT CKIVImageFilesCache::put_MaxSizes(int32_t newVal)
{
    max_sizes_ = newVal;
    return S_OK;
}

HRESULT CKIVImageFilesCache::get_ResizeMode(int32_t* pVal)
{
    return Answer(pVal, resize_mode_);
}

HRESULT CKIVImageFilesCache::put_ResizeMode(int32_t newVal)
{
    // Fitted pictures carry the old mode in their kind and would not match new requests, so they
    // are dropped; pictures as read do not depend on it.
    if (resize_mode_.exchange(newVal) != newVal)
        DropFitted();
    return S_OK;
}

HRESULT CKIVImageFilesCache::get_BackColor(int32_t* pVal)
{
    return Answer(pVal, back_color_);
}

HRESULT CKIVImageFilesCache::put_BackColor(int32_t newVal)
{
    if (back_color_.exchange(newVal) != newVal)
        DropFitted();
    return S_OK;
}

HRESULT CKIVImageFilesCache::PrepareImage(BSTR bsFilePath, int32_t Width, int32_t Height)
{
    if (Width != -1 && Height == -1)
        return S_FALSE;
    return PrepareImage(bsFilePath, Width, Height, Width, Height);
}

HRESULT CKIVImageFilesCache::LoadImageA(BSTR bsFilePath, int32_t Width, int32_t Height, IUnknown** ppunkVal)
{
    if (Width != -1 && Height != -1)
        return Refuse(ppunkVal);
    return LoadImageA(bsFilePath, Width, Height, Width, Height, ppunkVal);
}

HRESULT CKIVImageFilesCache::PrepareImage(
    BSTR bsFilePath, int32_t Width, int32_t Height, int32_t lAspectX, int32_t lAspectY)
{
    // Nothing is trimmed afterwards, so a prepared picture is kept for the coming request even if
    // it exceeds the budget.
    return Load(com::ToUtf8(bsFilePath), Width, Height, lAspectX, lAspectY) ? S_OK : S_FALSE;
}

HRESULT CKIVImageFilesCache::LoadImageA(
    BSTR bsFilePath, int32_t Width, int32_t Height, int32_t lAspectX, int32_t lAspectY, IUnknown** ppunkVal)
{
    if (!ppunkVal)
        return S_FALSE;
    AnswerObject(ppunkVal, Load(com::ToUtf8(bsFilePath), Width, Height, lAspectX, lAspectY));
    // FindOrMake trims before it adds a picture, so the budget is applied here with the new one
    // counted.
    std::lock_guard lock(mutex_);
    Trim();
    return *ppunkVal ? S_OK : S_FALSE;
}

HRESULT CKIVImageFilesCache::Invoke(DISPID id, const GUID& reserved, uint32_t locale, uint16_t flags,
    DISPPARAMS* arguments, VARIANT* result, void* exception, uint32_t* bad_argument)
{
    bool const known = MembersOf(static_cast<const IKIVImageFilesCache2*>(this)).Find(id, flags);
    if (known && com::Arguments(arguments).Count() != 5)
        return DISP_E_BADPARAMCOUNT;
    return Dual::Invoke(id, reserved, locale, flags, arguments, result, exception, bad_argument);
}

HRESULT CKIVImageFilesCache::Clear()
{
    std::lock_guard lock(mutex_);
    // A picture being made is still delivered to its caller, for FindOrMake shares ownership of
    // the entry, but it is not kept for later requests.
    entries_.clear();
    return S_OK;
}

HRESULT CKIVImageFilesCache::RemoveImage(BSTR bsFilePath)
{
    std::lock_guard lock(mutex_);
    entries_.erase(com::ToUtf8(bsFilePath));
    return S_OK;
}

CKIVImageFilesCache::Frame CKIVImageFilesCache::LoadToFill(const std::string& path, int32_t width, int32_t height)
{
    Frame const picture = Read(path, width, height);
    std::lock_guard lock(mutex_);
    Trim();
    return picture;
}

CKIVImageFilesCache::Frame CKIVImageFilesCache::Load(
    const std::string& path, int32_t width, int32_t height, int32_t aspect_x, int32_t aspect_y)
{
    if (width <= 0 || height <= 0)
        return Read(path, 0, 0);
    return Fit(path, {true, width, height, aspect_x, aspect_y, resize_mode_, back_color_});
}

// Without a size the picture comes as large as it is.
CKIVImageFilesCache::Frame CKIVImageFilesCache::Read(const std::string& path, int32_t width, int32_t height)
{
    return FindOrMake(path, {.width = width, .height = height}, [&]() -> Frame {
        auto const reader = com::Create<ImageFile3>();
        if (!reader)
            return nullptr;
        // The cache's lock is not held while waiting for a slot, so others can still fetch kept
        // pictures.
        ReadSlot const slot;
        bool damaged = false;
        Frame const picture = reader->LoadAndCheck(path, width, height, damaged);
        // A damaged picture counts as Part, no picture with damage as Whole, and no picture
        // without damage as Unread. This runs on a miss, so fetching a kept picture notes nothing
        // again.
        if (!picture || damaged) {
            std::lock_guard lock(mutex_);
            media::Note(losses_, path,
                picture       ? media::Loss::Part
                    : damaged ? media::Loss::Whole
                              : media::Loss::Unread);
        }
        return picture;
    });
}

media::Losses CKIVImageFilesCache::Take()
{
    std::lock_guard lock(mutex_);
    return std::exchange(losses_, {});
}

CKIVImageFilesCache::Frame CKIVImageFilesCache::Fit(const std::string& path, const Kind& kind)
{
    return FindOrMake(path, kind, [&]() -> Frame {
        // The source is kept under its own kind, so fitting it to 640 by 480 again with another
        // aspect ratio needs no second decoding while it stays in the cache.
        Frame const source = Read(path, kind.width, kind.height);
        auto const format = com::Create<CKIVVideoFormat>();
        auto const transform = com::Create<CKIVVideoFrameTransform>();
        if (!source || !format || !transform)
            return nullptr;
        format->SetColorSpace(source->ColorSpace());
        format->SetWidth(kind.width);
        format->SetHeight(kind.height);
        format->SetAspectRatioX(kind.aspect_x);
        format->SetAspectRatioY(kind.aspect_y);
        transform->SetResizeMode(kind.resize_mode | kBestFilter);
        transform->SetBackColor(kind.back_color);
        transform->SetFormat(format.Get());
        return transform->Transform(source.Get());
    });
}

// A copy of the picture that is kept, or of the one that `make` gives, which runs without the lock.
CKIVImageFilesCache::Frame CKIVImageFilesCache::FindOrMake(
    const std::string& path, const Kind& kind, const std::function<Frame()>& make)
{
    // Taken before locking, because it reads from the disk and would hold up the others.
    FileFingerprint const fingerprint = ReadFileFingerprint(path);
    std::unique_lock lock(mutex_);
    auto& place = entries_[path];
    // When the file has gone, a kept entry is still used. A changed file gets a new entry, and
    // threads busy with the old one finish on that.
    if (!place || (fingerprint.IsOfExistingFile() && place->fingerprint != fingerprint)) {
        place = std::make_shared<CImageCacheEntry>();
        place->fingerprint = fingerprint;
    }
    // The entry may leave the map while the picture is made.
    std::shared_ptr<CImageCacheEntry> const entry = place;
    made_.wait(lock, [&] { return std::ranges::find(entry->in_progress, kind) == entry->in_progress.end(); });
    entry->last_use = ++uses_;
    auto const found = std::ranges::find(entry->pictures, kind, &Picture::kind);
    if (found != entry->pictures.end())
        return media::Copy(found->frame);

    // Declared after the lock and the entry, so it is destroyed before them, with the lock held
    // and the entry alive.
    InProgress const mark(*this, path, *entry, kind);
    Frame const picture = [&] {
        Unlocked const others_go_on(lock);
        return make();
    }();
    if (picture) {
        // Trim() keeps entries that have a picture in progress.
        Trim();
        // Added after trimming, so the new picture survives it even when it alone is larger than
        // the budget.
        entry->pictures.push_back({kind, picture});
    }
    return media::Copy(picture);
}

void CKIVImageFilesCache::ForgetIfEmpty(const std::string& path)
{
    auto const entry = entries_.find(path);
    if (entry != entries_.end() && entry->second->pictures.empty() && entry->second->in_progress.empty())
        entries_.erase(entry);
}

void CKIVImageFilesCache::DropFitted()
{
    std::lock_guard lock(mutex_);
    for (auto& [path, entry] : entries_)
        entry->Drop(true);
}

// Pictures as they were read go first, for the fitted ones are what is asked for again; within that, what was used
// longest ago.
void CKIVImageFilesCache::Trim()
{
    int64_t const budget = max_sizes_;
    int64_t total = 0;
    std::vector<Entries::iterator> oldest_first;
    for (auto entry = entries_.begin(); entry != entries_.end(); ++entry) {
        total += entry->second->Bytes();
        oldest_first.push_back(entry);
    }
    // A negative budget means no limit. With a budget of 100, an older entry of 60 as read and a
    // newer one of 50 as read and 30 fitted, the total of 140 falls to 80 once the older picture
    // is dropped, and the rest stays.
    if (budget < 0 || total < budget)
        return;

    // The time of use belongs to the entry, so fetching a fitted picture also renews the one it
    // was made from.
    std::ranges::sort(oldest_first, {}, [](auto entry) { return entry->second->last_use; });
    for (bool const fitted : {false, true}) {
        for (auto const entry : oldest_first) {
            total -= entry->second->Drop(fitted);
            if (total < budget)
                break;
        }
        if (total < budget)
            break;
    }
    // Erasing waits until the loops are done, since they go through stored iterators. Entries with
    // work in progress stay so that the finished picture can be found.
    std::erase_if(
        entries_, [](auto& item) { return item.second->pictures.empty() && item.second->in_progress.empty(); });
}

int64_t CKIVImageFilesCache::CImageCacheEntry::Bytes() const
{
    int64_t bytes = 0;
    for (auto& picture : pictures)
        bytes += picture.frame->BufferSize();
    return bytes;
}

// Returns the number of bytes freed.
int64_t CKIVImageFilesCache::CImageCacheEntry::Drop(bool fitted)
{
    int64_t const before = Bytes();
    std::erase_if(pictures, [&](auto& picture) { return picture.kind.fitted == fitted; });
    return before - Bytes();
}

}
