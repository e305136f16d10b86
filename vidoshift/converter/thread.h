#pragma once
// What all threads of a conversion share: its document, the files caches and the picture a watcher may look at.

#include "base_thread.h"

#include "platform/media/data.h"
#include "vidoshift/api/files.h"

#include <string>

namespace UniversalConverter {

struct Job {
    std::string document;
    ComPtr<IKIVVideoFilesCache> video_files;
    ComPtr<IKIVImageFilesCache> image_files;
};

class CThread : public CBaseThread {
public:
    CThread(uint64_t affinity_mask, Job job);

    // The output file being written: -1 and the empty text when there is none.
    virtual int32_t CurrentFileIndex() const { return -1; }
    virtual std::string CurrentFileName() const { return {}; }
    // A picture of about the last second; nothing before the first.
    virtual ComPtr<IUnknown> CurrentPicture() const;

    const Job& TheJob() const { return job_; }

protected:
    // The output is a DVD folder, which carries sub-pictures as tracks of their own.
    bool WritesFolder() const { return writes_folder_; }
    void UpdateCurrentPicture(IVODUzuruData* frame);

private:
    Job const job_;
    bool writes_folder_ = false;

    mutable std::mutex picture_mutex_;
    ComPtr<IKIVUncompressedVideoFrame> picture_;
    double picture_time_ = 0;
};

// Callers think of -2, -1, 0, 1 and 2; the outer ones take in what lies beyond.
int32_t ClampPriority(int32_t priority);

}
