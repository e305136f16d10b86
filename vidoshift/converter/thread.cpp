/*
 * Holds what a conversion thread shares with its watcher: a queue of opened output files and a
 * copy of a recent picture. Each has its own mutex, because one thread fills it while another
 * takes from it.
 */
#include "thread.h"

namespace vidoshift::UniversalConverter {
namespace {

constexpr double kPictureIntervalMs = 1000;

}

CThread::CThread(uint64_t affinity_mask, Job job) : CBaseThread(affinity_mask), job_(std::move(job)) { }

std::optional<std::string> CThread::TakeOpenedFile()
{
    std::lock_guard lock(opened_files_mutex_);
    if (opened_files_.empty())
        return std::nullopt;
    std::string path = std::move(opened_files_.front());
    opened_files_.pop_front();
    return path;
}

void CThread::AddOpenedFile(const std::string& path)
{
    std::lock_guard lock(opened_files_mutex_);
    opened_files_.push_back(path);
}

ComPtr<IUnknown> CThread::CurrentPicture() const
{
    std::lock_guard lock(picture_mutex_);
    return picture_;
}

void CThread::UpdateCurrentPicture(IVODUzuruData* frame)
{
    auto const picture = com::Query<IKIVUncompressedVideoFrame>(frame);
    if (!picture)
        return;
    std::lock_guard lock(picture_mutex_);
    // With a picture kept at 3000 ms, one at 3960 is passed over and one at 4000 replaces it.
    if (picture->TimeStamp() - picture_time_ < kPictureIntervalMs)
        return;
    picture_time_ = picture->TimeStamp();
    // A copy, so that the watcher does not share the frame that goes on to the destination.
    picture_ = media::Copy(picture);
}

int32_t ClampPriority(int32_t priority)
{
    return priority > 1 ? 2 : priority < -1 ? -2 : priority;
}

}
