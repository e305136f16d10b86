/*
 * Makes thumbnails on a few threads that all loaders share, and keeps them in a cache limited by
 * its pixels. Load hands the wanted photos to the loader's Work, whose tasks take one photo each,
 * read and scale it, and post the result to the main thread, where Keep stores it and calls
 * arrived_. The cache has no lock and belongs to the main thread; the mutex in Work guards the
 * lists that the threads share with it.
 */
#include "thumbnail_loader.h"

#include "common/windows/kivgraphics.h"
#include "platform/base/threads.h"
#include "platform/com/server.h"
#include "platform/media/images.h"
#include "platform/ui/control/application.h"

#include <algorithm>
#include <atomic>

namespace pictoreel {
namespace {

// 33554432 pixels, enough for some 6990 thumbnails of 80x60.
constexpr size_t kMostPixels = 32 << 20; // three full screens, with room to spare

size_t PixelsOf(const Thumbnail& thumbnail)
{
    return static_cast<size_t>(thumbnail.picture.Width()) * thumbnail.picture.Height();
}

// Shared by all browsers. At the program's end they finish the pictures they are at.
struct Workers {
    static constexpr unsigned kThreads = 4;

    ~Workers() { ending = true; }

    ComPtr<IImageFile3> const reader = com::Create<ImageFile3>();
    std::atomic<bool> ending = false;
    // Declared last and so destroyed first, while the reader and the flag that its threads use
    // still exist.
    base::TaskQueue queue{kThreads, INT64_MAX};
};

Workers& TheWorkers()
{
    static Workers workers;
    return workers;
}

Thumbnail MakeThumbnail(ThumbnailLoader::Reader read, const Photo& photo, TSize box)
{
    Thumbnail thumbnail;
    // Set before reading, so that an empty result also tells which box was tried.
    thumbnail.box = box;
    auto const frame = read(photo.path, box);
    TBitmap const picture = FR3::VideoDataToBitmap(frame.Get());
    if (picture.Empty())
        return thumbnail;
    thumbnail.photo_size = {frame->AspectRatioX(), frame->AspectRatioY()};
    if (frame->AspectRatioX() <= 0 || frame->AspectRatioY() <= 0)
        thumbnail.photo_size = picture.Size();
    TSize const fitting = FitIn(thumbnail.photo_size, box);
    thumbnail.picture.SetSize(fitting.width, fitting.height);
    TCanvas(thumbnail.picture).SmoothDraw(thumbnail.picture.Area(), picture, picture.Area());
    return thumbnail;
}

}

TSize FitIn(TSize picture, TSize box)
{
    // Tries the full height first. 4000x3000 in 80x40 would be 53 wide, which fits, so it becomes
    // 53x40; 1600x800 in 40x40 would be 80 wide, so the width decides and it becomes 40x20. The
    // max keeps very thin pictures at least one pixel thick.
    if (int const width = MulDiv(picture.width, box.height, picture.height); width < box.width)
        return {std::max(width, 1), box.height};
    return {box.width, std::max(MulDiv(picture.height, box.width, picture.width), 1)};
}

// What one browser wants. It outlives the browser until the last thread has left it.
class ThumbnailLoader::Work : public std::enable_shared_from_this<Work> {
public:
    Work(ThumbnailLoader* loader, Reader read) : loader_(loader), read_(read) { }

    void Leave()
    {
        // Needs no lock, since posted results look at it on the main thread too. A picture still
        // in the making is finished and then dropped there.
        loader_ = nullptr;
        Want({}, {});
    }

    void Want(std::vector<Photo> photos, TSize box)
    {
        std::lock_guard lock(mutex_);
        wanted_ = std::move(photos);
        box_ = box;
        // What is being made for this same box is not made twice; for another box it stays wanted.
        std::erase_if(wanted_, [&](auto& photo) { return std::ranges::count(loading_, std::pair(photo, box)); });
        std::ranges::reverse(wanted_);
        // Counts tasks that are queued or running: with two photos wanted and one task there, one
        // is added.
        for (; tasks_ < std::min<size_t>(Workers::kThreads, wanted_.size()); tasks_++)
            AddTask();
    }

private:
    void AddTask()
    {
        TheWorkers().queue.Add([self = shared_from_this()] { self->LoadNext(); });
    }

    // One picture at a time, so that the browsers take turns.
    void LoadNext()
    {
        std::unique_lock lock(mutex_);
        if (wanted_.empty() || TheWorkers().ending) {
            // Counted down under the same lock as the test, so that Want cannot take an ending
            // task for one that will still fetch its photos.
            tasks_--;
            return;
        }
        Photo const photo = std::move(wanted_.back());
        wanted_.pop_back();
        TSize const box = box_;
        loading_.emplace_back(photo, box);
        lock.unlock();

        base::SetThreadPriority(base::CurrentThread(), -1);
        Thumbnail thumbnail;
        thumbnail.box = box;
        Application().Guard([&] { thumbnail = MakeThumbnail(read_, photo, box); });
        Application().Post([=, self = shared_from_this()]() mutable {
            if (self->loader_)
                self->loader_->Keep(photo, std::move(thumbnail));
        });

        lock.lock();
        std::erase(loading_, std::pair(photo, box));
        // Takes the place of this task, so tasks_ stays as it is.
        AddTask();
    }

    ThumbnailLoader* loader_; // for the main thread alone; nothing once it has gone
    Reader const read_;
    std::mutex mutex_;
    std::vector<Photo> wanted_; // the next one last
    std::vector<std::pair<Photo, TSize>> loading_;
    TSize box_;
    size_t tasks_ = 0;
};

ThumbnailLoader::ThumbnailLoader(std::function<void()> arrived, Reader read)
    : arrived_(std::move(arrived))
    , work_(std::make_shared<Work>(this, read))
{
}

ComPtr<IKIVUncompressedVideoFrame> ThumbnailLoader::ReadPhoto(const std::string& path, TSize box)
{
    return TheWorkers().reader->LoadScaled(path, box.width, box.height);
}

ThumbnailLoader::~ThumbnailLoader()
{
    work_->Leave();
}

const Thumbnail* ThumbnailLoader::Find(const Photo& photo)
{
    auto const found = kept_.find(photo);
    if (found == kept_.end())
        return nullptr;
    found->second.last_use = ++uses_;
    return &found->second.thumbnail;
}

void ThumbnailLoader::Load(std::vector<Photo> photos, TSize box)
{
    work_->Want(std::move(photos), box);
}

void ThumbnailLoader::Keep(const Photo& photo, Thumbnail thumbnail)
{
    Kept& kept = kept_[photo];
    // A new photo starts with an empty picture, so its whole size is added. When 1200 pixels
    // replace 4800 the unsigned difference wraps around, and the sum still ends 3600 lower.
    kept_pixels_ += PixelsOf(thumbnail) - PixelsOf(kept.thumbnail);
    kept = {std::move(thumbnail), ++uses_};
    while (kept_pixels_ > kMostPixels) {
        // The thumbnail just stored has the highest last_use, so it would be the last to go.
        auto const oldest = std::ranges::min_element(kept_, {}, [](auto& entry) { return entry.second.last_use; });
        kept_pixels_ -= PixelsOf(oldest->second.thumbnail);
        kept_.erase(oldest);
    }
    arrived_();
}

}
