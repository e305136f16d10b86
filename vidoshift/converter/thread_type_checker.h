#pragma once

#include "source_files.h"
#include "thread.h"

#include "platform/media/formats.h"

namespace vidoshift::UniversalConverter {

enum class Pipeline : int32_t {
    Refused = -1, // there is none for the job
    // One thread reads and writes.
    Single = 0,
    // One reads, another writes.
    Multi = 1,
    // Many encode segments, one joins them.
    Manager = 2,
    // Frames are passed on as they lie in their file.
    Compressed = 3,
};

// Picks the pipeline when the document leaves the choice to the converter.
class CThreadTypeChecker {
public:
    CThreadTypeChecker(const Job& job, const SourceFiles& sources) : job_(job), sources_(sources) { }
    Pipeline Check() const;

private:
    bool CanEncodeInSegments(IKIVVideoFormat& format) const;
    bool CanBeReadInParallel(const std::string& path, IKIVVideoFilesCache& cache) const;

    const Job& job_;
    const SourceFiles& sources_;
};

}
