#include "segment_threads.h"

#include "vidoshift/converter/output/errors.h"
#include "vidoshift/folders.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace vidoshift::UniversalConverter {
namespace {

constexpr double kSegmentMs = 60'000;
// A shorter remainder is added to the last segment.
constexpr double kShortestSegmentMs = 30'000;
constexpr double kShortGroupMs = 600;
// How the work is shared between encoding and joining, as the progress counts it.
constexpr double kEncodingShare = 0.8;
constexpr double kMergingShare = 0.18;

int32_t ProcessorCount()
{
    return std::max(1, std::popcount(base::ProcessorsOfProcess()));
}

// Where a segment ends that starts there: after about a minute, so that its groups of pictures are full. A chapter
// close by takes the cut, for a disc cannot begin one in the short group between them.
double ComputeSegmentEnd(double start, double frame_rate, const std::vector<double>& chapters)
{
    auto const frames = static_cast<int32_t>(frame_rate * kSegmentMs / 1000);
    int32_t const whole_groups = frames <= 13 ? frames : (frames - 13) / 15 * 15 + 13;
    double const end = start + whole_groups * 1000 / frame_rate;
    auto const near = std::ranges::find_if(chapters, [&](double time) { return std::abs(time - end) < kShortGroupMs; });
    return near == chapters.end() ? end : std::round(*near * frame_rate / 1000) * 1000 / frame_rate;
}

}

void CManagerThread::Run()
{
    const std::string& named = GetSettings().temp_folder;
    std::error_code none;
    bool const existed = std::filesystem::is_directory(named, none);
    // The named folder may hold its owner's files, or those of another conversion.
    std::optional<base::TempFolder> folder;
    if (CreateFolderPath(named))
        folder.emplace(named);
    if (!folder || folder->Location().empty())
        folder.emplace();
    SetError(folder->Location().empty() ? int32_t(kSegmentNotStored) : RenderInto(folder->Location()));
    folder.reset();
    if (!existed)
        std::filesystem::remove(named, none); // stays when somebody put a file there
}

int32_t CManagerThread::RenderInto(const std::filesystem::path& temp_folder)
{
    {
        std::lock_guard lock(threads_mutex_);
        storage_ = std::make_unique<CEncodedFramesFilesStorage>(temp_folder, -1);
        merge_ = std::make_unique<CMergeThread>(
            AffinityMask(), GetJob(), *storage_, changed_, [this](const std::string& path) { AddOpenedFile(path); });
    }
    // RequestStop() may have run before merge_ existed.
    if (!ShouldContinue())
        merge_->RequestStop();
    int32_t error = merge_->Start(Priority()) ? int32_t(kNoError) : int32_t(kNoMergeThread);
    if (error == kNoError && !merge_->WaitUntilReady())
        error = merge_->Error();
    if (error == kNoError)
        error = EncodeAll();
    if (error == kNoError && ShouldContinue())
        error = AwaitMerge();
    StopThreads();
    return error;
}

int32_t CManagerThread::EncodeAll()
{
    {
        std::lock_guard lock(threads_mutex_);
        duration_ = merge_->Duration();
    }
    while (ShouldContinue()) {
        if (merge_->Error() != kNoError)
            return merge_->Error();
        if (int32_t const error = AssignWork())
            return error;
        if (busy_.empty())
            return kNoError;
        if (busy_.front()->Error() != kNoError)
            return busy_.front()->Error();
        if (!CollectWork())
            changed_.Wait();
    }
    return kNoError;
}

// Hands the next segments to encoders that have nothing to do, and makes new encoders as long as there are few.
int32_t CManagerThread::AssignWork()
{
    std::lock_guard lock(threads_mutex_);
    while (next_start_ < duration_ - 0.001) {
        if (idle_.empty()) {
            // Pictures are read on threads of their own, so no processor waits for an encoder that reads.
            if (static_cast<int32_t>(encoders_.size()) >= ProcessorCount())
                return kNoError;
            auto encoder = std::make_unique<CEncoderThread>(AffinityMask(), GetJob(), *storage_, changed_);
            if (!encoder->Start(std::max(Priority() - 2, -2)))
                return kNoEncoderThread;
            idle_.push_back(encoder.get());
            encoders_.push_back(std::move(encoder));
        }
        CEncoderThread* const encoder = idle_.front();
        idle_.pop_front();
        encoder->AssignSegment(NextSegment());
        busy_.push_back(encoder);
        AssignPriorities();
    }
    return kNoError;
}

Segment CManagerThread::NextSegment()
{
    double const start = next_start_;
    double const frame_time = 1000 / merge_->FrameRate();
    next_start_ = ComputeSegmentEnd(start, merge_->FrameRate(), GetSettings().destination->chapters);
    if (duration_ - kShortestSegmentMs < next_start_) {
        next_start_ = duration_;
        // The last frame may be cut short, as when the composition is read straight through.
        return {next_number_++, start, duration_ - start - 0.5};
    }
    // Half a frame less than the cut leaves no doubt about the number of frames.
    return {next_number_++, start, next_start_ - start - frame_time / 2};
}

// Passes the oldest segment on when it is done, so that segments are joined in order.
bool CManagerThread::CollectWork()
{
    std::lock_guard lock(threads_mutex_);
    CEncoderThread* const oldest = busy_.front();
    if (oldest->HasWork() || oldest->Error() != kNoError)
        return oldest->Error() != kNoError;
    busy_.pop_front();
    if (auto picture = oldest->CurrentPicture())
        last_picture_ = std::move(picture);
    oldest->SetPriority(std::max(Priority() - 2, -2));
    idle_.push_back(oldest);
    AssignPriorities();
    encoded_ += oldest->CurrentSegment().length;
    merge_->QueueSegment(oldest->CurrentSegment().number);
    return true;
}

int32_t CManagerThread::AwaitMerge()
{
    merge_->EndOfSegments();
    while (ShouldContinue() && !merge_->IsDone())
        changed_.Wait();
    return merge_->Error();
}

void CManagerThread::Interrupt()
{
    changed_.Set();
    std::lock_guard lock(threads_mutex_);
    if (merge_)
        merge_->RequestStop();
}

// The merge waits for the oldest segments, so these run fastest.
void CManagerThread::AssignPriorities()
{
    auto const fast = std::min(static_cast<int32_t>(busy_.size()) - 1, ProcessorCount() - 2);
    for (int32_t i = 0; i < static_cast<int32_t>(busy_.size()); i++) {
        int32_t const step = i < fast ? 0 : i == std::max(fast, 0) ? 1 : 3;
        busy_[i]->SetPriority(std::max(Priority() - step, -2));
    }
}

void CManagerThread::StopThreads()
{
    std::lock_guard lock(threads_mutex_);
    busy_.clear();
    idle_.clear();
    // All are asked first, so that they end at the same time.
    for (auto& encoder : encoders_)
        encoder->RequestStop();
    encoders_.clear();
    merge_.reset();
    storage_.reset();
}

void CManagerThread::Suspend()
{
    CThread::Suspend();
    std::lock_guard lock(threads_mutex_);
    for (auto& encoder : encoders_)
        encoder->Suspend();
    if (merge_)
        merge_->Suspend();
}

void CManagerThread::Resume()
{
    CThread::Resume();
    std::lock_guard lock(threads_mutex_);
    for (auto& encoder : encoders_)
        encoder->Resume();
    if (merge_)
        merge_->Resume();
}

void CManagerThread::SetPriority(int32_t priority)
{
    CThread::SetPriority(ClampPriority(priority));
    std::lock_guard lock(threads_mutex_);
    AssignPriorities();
}

int32_t CManagerThread::Progress() const
{
    std::lock_guard lock(threads_mutex_);
    if (!merge_ || duration_ == 0)
        return 0;
    double encoded = encoded_ * 1'000'000;
    for (CEncoderThread* encoder : busy_)
        encoded += encoder->CurrentSegment().length * encoder->Progress();
    return static_cast<int32_t>(encoded / duration_ * kEncodingShare + merge_->Progress() * kMergingShare);
}

ComPtr<IUnknown> CManagerThread::CurrentPicture() const
{
    std::lock_guard lock(threads_mutex_);
    auto const picture = busy_.empty() ? nullptr : busy_.front()->CurrentPicture();
    return picture ? picture : last_picture_;
}

}
