#include "segment_threads.h"

#include "platform/base/reason.h"
#include "platform/com/results.h"
#include "vidoshift/converter/output/errors.h"
#include "vidoshift/folders.h"

#include <algorithm>

namespace vidoshift::UniversalConverter {
namespace {

// How the work is shared between encoding and joining, as the progress counts it.
constexpr double kEncodingShare = 0.8;
constexpr double kMergingShare = 0.18;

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
    SetError(folder->Location().empty() ? ConversionError(kSegmentNotStored, com::SystemFailure(base::LastError()))
                                        : RenderInto(folder->Location()));
    folder.reset();
    if (!existed)
        std::filesystem::remove(named, none); // stays when somebody put a file there
}

ConversionError CManagerThread::RenderInto(const std::filesystem::path& temp_folder)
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
    ConversionError error = merge_->Start(Priority()) ? kNoError : ThreadMissing(kNoMergeThread);
    if (error == kNoError && !merge_->WaitUntilReady())
        error = merge_->Error();
    if (error == kNoError)
        error = EncodeAll();
    if (error == kNoError && ShouldContinue())
        error = AwaitMerge();
    StopThreads();
    return error;
}

ConversionError CManagerThread::EncodeAll()
{
    // Looking for key frames may take a while; whoever asks for the progress must not wait for it.
    auto const clips = PlanClips(GetJob(), merge_->FrameRate());
    plan_ = clips ? *clips : PlanPictures(GetJob(), merge_->Duration(), merge_->FrameRate());
    {
        std::lock_guard lock(threads_mutex_);
        duration_ = merge_->Duration();
    }
    while (ShouldContinue()) {
        if (merge_->Error() != kNoError)
            return merge_->Error();
        if (ConversionError const error = AssignWork())
            return error;
        if (busy_.empty())
            return kNoError;
        for (const CEncoderThread* encoder : busy_) {
            if (encoder->Error() != kNoError)
                return encoder->Error();
        }
        if (!CollectWork())
            changed_.Wait();
    }
    return kNoError;
}

// Hands the next segments to encoders that have nothing to do, and makes new encoders as long as there are few.
ConversionError CManagerThread::AssignWork()
{
    std::lock_guard lock(threads_mutex_);
    while (next_number_ < std::ssize(plan_.ends)) {
        if (idle_.empty()) {
            // Pictures are read on threads of their own, so no processor waits for an encoder that reads.
            if (std::ssize(encoders_) >= plan_.encoders)
                return kNoError;
            auto encoder =
                std::make_unique<CEncoderThread>(AffinityMask(), GetJob(), *storage_, changed_, plan_.decoder_threads);
            if (!encoder->Start(std::max(Priority() - 2, -2)))
                return ThreadMissing(kNoEncoderThread);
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
    double const start = next_number_ == 0 ? 0 : plan_.ends[next_number_ - 1];
    double const end = plan_.ends[next_number_++];
    // The last frame may be cut short, as when the composition is read straight through. Half a frame less than any
    // other cut leaves no doubt about the number of frames.
    double const less = end == plan_.ends.back() ? 0.5 : 500 / merge_->FrameRate();
    return {next_number_ - 1, start, end - start - less};
}

// Frees an encoder that is done. Its segment is passed on once all before it were, so that they are joined in order.
bool CManagerThread::CollectWork()
{
    std::lock_guard lock(threads_mutex_);
    auto const done = std::ranges::find_if(
        busy_, [](const CEncoderThread* encoder) { return !encoder->HasWork() && encoder->Error() == kNoError; });
    if (done == busy_.end())
        return false;
    CEncoderThread* const encoder = *done;
    if (auto picture = encoder->CurrentPicture(); picture && done == busy_.begin())
        last_picture_ = std::move(picture);
    busy_.erase(done);
    encoder->SetPriority(std::max(Priority() - 2, -2));
    idle_.push_back(encoder);
    AssignPriorities();
    encoded_ += encoder->CurrentSegment().length;
    finished_.insert(encoder->CurrentSegment().number);
    while (finished_.erase(passed_on_))
        merge_->QueueSegment(passed_on_++);
    return true;
}

ConversionError CManagerThread::AwaitMerge()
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
