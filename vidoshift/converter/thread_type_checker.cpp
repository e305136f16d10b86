/*
 * Decides whether a job runs on one thread, on two, or in segments that are encoded side by side.
 * Check() takes the cheap questions first and returns at the first answer that settles the matter.
 * Segments need an encoder that can begin one, media files that can all be read in parallel, and a
 * composition that is long or falls into enough clips. When one of these is lacking, two threads
 * do the work.
 */
#include "thread_type_checker.h"

#include "segment_plan.h"

#include "platform/base/threads.h"
#include "platform/com/server.h"
#include "platform/media/video_file.h"

#include <algorithm>
#include <bit>
#include <linux/magic.h>
#include <sys/vfs.h>

namespace vidoshift::UniversalConverter {
namespace {

// Shorter compositions are done before many encoders would have started.
constexpr double kWorthSegmentsMs = 240'000;
// With fewer segments of clips, most processors would wait.
constexpr size_t kWorthSegments = 4;

// Documents may also name the types 7, 8 and 9, which have no writer.
constexpr bool IsUndivided(int32_t file_type)
{
    return file_type == FileType::WindowsMedia || file_type == 7;
}
constexpr bool IsRefused(int32_t file_type)
{
    return file_type == 8 || file_type == 9;
}

// Several readers at once make an optical drive seek all the time.
bool LiesOnOpticalDisc(const std::string& path)
{
    constexpr auto kUdf = 0x15013346;
    struct statfs about;
    // A path that cannot be queried counts as not being on a disc; whether the file can be opened
    // is left to the cache.
    return statfs(path.c_str(), &about) == 0 && (about.f_type == ISOFS_SUPER_MAGIC || about.f_type == kUdf);
}

}

Pipeline CThreadTypeChecker::Check() const
{
    // Only the lowest four bits count: a mask of 0x3 gives 2, and 0xFF gives 4.
    int const processors = std::popcount(base::ProcessorsOfProcess() & 0xF);
    if (processors < 2)
        return processors == 0 ? Pipeline::Single : Pipeline::Multi;

    auto const& destination = job_.settings->destination;
    auto const& composition = job_.settings->composition;
    if (!destination || !composition || !composition->main)
        return Pipeline::Refused;
    if (IsRefused(destination->file_type))
        return Pipeline::Refused;
    if (IsUndivided(destination->file_type))
        return Pipeline::Multi;
    if (!CanEncodeInSegments(*destination->video))
        return Pipeline::Multi;

    // A job without a cache gets one for the time of this check.
    auto const cache = job_.video_files ? job_.video_files : com::Create<CKIVVideoFilesCacheClass>();
    if (!cache)
        return Pipeline::Refused;
    // A single file that cannot be read in parallel decides for the whole job.
    for (auto& path : sources_.media) {
        if (!CanBeReadInParallel(path, *cache))
            return Pipeline::Multi;
    }
    // Four minutes or more need no plan of the clips. A clip without a known end counts as a day
    // and so passes here.
    if (sources_.duration >= kWorthSegmentsMs)
        return Pipeline::Manager;
    auto const clips = PlanClips(job_, destination->video->FrameRate());
    return clips && (clips->ends.size() >= kWorthSegments || clips->saves_memory) ? Pipeline::Manager : Pipeline::Multi;
}

bool CThreadTypeChecker::CanEncodeInSegments(IKIVVideoFormat& format) const
{
    if (format.InternalCodecType() == media::kNoCodec)
        return false;
    auto const encoder = com::Create<CVideoEncoder>();
    // A trial: the segment is begun and ended without a frame, just to learn whether the encoder
    // accepts it for this format.
    if (!encoder || encoder->SetFormat(&format) != S_OK || encoder->BeginSegment() != S_OK)
        return false;
    encoder->EndSegment();

    // Two passes need the whole composition.
    if (auto const h264 = com::Query<IKIVH264VideoFormat>(&format))
        return h264->Mode() != h264->kTwoPasses;
    if (auto const mpeg4 = com::Query<IKIVMPEG4VideoFormat>(&format))
        return !std::ranges::count(mpeg4->kTwoPasses, mpeg4->Kind());
    return true;
}

bool CThreadTypeChecker::CanBeReadInParallel(const std::string& path, IKIVVideoFilesCache& cache) const
{
    if (LiesOnOpticalDisc(path))
        return false;
    ComPtr<IUnknown> lent;
    if (cache.LockVideoFile(com::Bstr(path).Get(), lent.Out()) != S_OK || !lent)
        return false;
    auto const reader = lent.As<IVideoFile3>();
    // The answer is taken before the file goes back to the cache, since the reader is not to be
    // used after that. A file without the IVideoFile3 interface counts as not parallel.
    bool const parallel = reader && reader->CanBeReadInParallel();
    cache.UnlockVideoFile(lent.Get());
    return parallel;
}

}
