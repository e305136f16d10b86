#pragma once
// What all threads of a conversion share: its job and the picture a watcher may look at.

#include "base_thread.h"
#include "job.h"

#include <deque>

namespace vidoshift::UniversalConverter {

class CThread : public CBaseThread {
public:
    CThread(uint64_t affinity_mask, Job job);

    // The next output file that was opened and not taken yet.
    std::optional<std::string> TakeOpenedFile();
    // After its end: whether a pipeline that writes by itself has left a whole file of a split output.
    virtual bool HasFinishedPart() const { return false; }
    // A picture of about the last second; nothing before the first.
    virtual ComPtr<IUnknown> CurrentPicture() const;

    const Job& GetJob() const { return job_; }
    const JobSettings& GetSettings() const { return *job_.settings; }

protected:
    void AddOpenedFile(const std::string& path);
    void UpdateCurrentPicture(IVODUzuruData* frame);

private:
    Job const job_;

    std::mutex opened_files_mutex_;
    std::deque<std::string> opened_files_;

    mutable std::mutex picture_mutex_;
    ComPtr<IKIVUncompressedVideoFrame> picture_;
    double picture_time_ = 0;
};

// To the range from -2 to 2.
int32_t ClampPriority(int32_t priority);

}
