#pragma once
// What all threads of a conversion share: its job and the picture a watcher may look at.

#include "base_thread.h"
#include "job.h"

namespace vidoshift::UniversalConverter {

class CThread : public CBaseThread {
public:
    CThread(uint64_t affinity_mask, Job job);

    // The output file being written: -1 and the empty text when there is none.
    virtual int32_t CurrentFileIndex() const { return -1; }
    virtual std::string CurrentFileName() const { return {}; }
    // A picture of about the last second; nothing before the first.
    virtual ComPtr<IUnknown> CurrentPicture() const;

    const Job& GetJob() const { return job_; }
    const JobSettings& GetSettings() const { return *job_.settings; }

protected:
    void UpdateCurrentPicture(IVODUzuruData* frame);

private:
    Job const job_;

    mutable std::mutex picture_mutex_;
    ComPtr<IKIVUncompressedVideoFrame> picture_;
    double picture_time_ = 0;
};

// To the range from -2 to 2.
int32_t ClampPriority(int32_t priority);

}
