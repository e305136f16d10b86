/*
 * Runs one conversion at a time and reports on it through events. Start() reads the document,
 * refuses outputs that would fall on sources and starts a pipeline; _OnTimer() then polls it,
 * fires progress and opened files, and at the end an error or completion, followed by the stop. If
 * frames may be passed on as they are, the compressed pipeline runs first while encoding_pipeline_
 * waits to take over. One mutex guards this state and stays locked while events fire. Sinks may
 * call back into the converter, so pipeline_ has to be tested again after an event.
 */
#include "universal_converter.h"

#include "missing_effects.h"
#include "segment_threads.h"
#include "straight_threads.h"

#include "platform/com/results.h"
#include "platform/com/server.h"
#include "platform/media/images.h"
#include "vidoshift/converter/output/errors.h"

namespace vidoshift {

using namespace UniversalConverter;
using Events = _IKIVUniversalConverterEvents;

namespace {

// The progress of an output that is finished; what is written but not finished may still fail.
constexpr int32_t kWhole = 1'000'000;
// With this thread type a document leaves the choice to the converter; others name a pipeline.
constexpr int32_t kAnyPipeline = -1;

OutputFiles ListOutputFiles(const std::optional<Destination>& destination)
{
    if (!destination)
        return {};
    // A size limit of 0 or 1 means that the output is not split.
    return {SplitPaths(destination->file_path), destination->file_type == FileType::DvdFolder,
        destination->max_file_size > 1};
}

// Whether it is worth looking into the clips for frames that can go into the output as they are.
bool MayPassThrough(const JobSettings& settings)
{
    if (!settings.destination || !settings.composition || !settings.composition->main)
        return false;
    const Composition& main = *settings.composition->main;
    // Only MPEG streams go on from clip to clip, for they bring their headers along.
    bool const may_join = media::CodecOf(*settings.destination->video) == media::kMpegVideo;
    // A single clip may have any codec that fits the output. Three clips pass only if the output
    // is MPEG video.
    return main.settings.HasOnlyClips() && (main.settings.GetCount() == 1 || may_join) && main.video_format &&
        media::FitsInto(*main.video_format, *settings.destination->video);
}

std::unique_ptr<CThread> MakePipeline(Pipeline kind, const Job& job)
{
    switch (kind) {
    case Pipeline::Single:
        return std::make_unique<CSingleThread>(job.settings->affinity_mask, job);
    case Pipeline::Multi:
        return std::make_unique<CMultiThread>(job.settings->affinity_mask, job);
    case Pipeline::Manager:
        return std::make_unique<CManagerThread>(job.settings->affinity_mask, job);
    case Pipeline::Compressed:
        return std::make_unique<CCompressedThread>(job.settings->affinity_mask, job);
    // Takes in Refused as well as numbers from a document that name no pipeline; Start() answers
    // both with S_FALSE.
    default:
        return nullptr;
    }
}

}

HRESULT CKIVUniversalConverter::get_Status(int32_t* pStatus)
{
    if (!pStatus)
        return S_FALSE;
    // The status stays 1 after the thread has ended, until the timer has reported the end. Start()
    // refuses a new job for just as long.
    std::lock_guard lock(*mutex_);
    *pStatus = pipeline_ != nullptr;
    return S_OK;
}

HRESULT CKIVUniversalConverter::get_VideoFilesCache(IUnknown** ppunkVal)
{
    if (!ppunkVal)
        return S_FALSE;
    std::lock_guard lock(*mutex_);
    com::HandOut(video_files_, ppunkVal);
    return S_OK;
}

HRESULT CKIVUniversalConverter::put_VideoFilesCache(IUnknown* punkVal)
{
    std::lock_guard lock(*mutex_);
    // One setter serves both caches; the interface that the object offers tells which it is. A
    // running job keeps the caches it was given in Start().
    if (auto const videos = com::Query<IKIVVideoFilesCache>(punkVal))
        video_files_ = videos;
    else if (auto const images = com::Query<IKIVImageFilesCache>(punkVal))
        image_files_ = images;
    else
        return S_FALSE;
    return S_OK;
}

HRESULT CKIVUniversalConverter::Start(BSTR XMLString)
try {
    std::lock_guard lock(*mutex_);
    if (pipeline_)
        return S_FALSE;
    std::string const document = com::ToUtf8(XMLString);
    Job const job{ReadJobSettings(document), video_files_, image_files_};
    if (!job.settings)
        return S_FALSE;
    const JobSettings& settings = *job.settings;
    SourceFiles const sources = settings.composition ? ListSourceFiles(*settings.composition) : SourceFiles();
    // This comes before a pipeline exists, because a running one would already open its outputs.
    // The thumbnail is checked as a plain file that is not split.
    if (WouldOverwriteSource(sources, ListOutputFiles(settings.destination)) ||
        WouldOverwriteSource(sources, {{settings.thumbnail.path}}))
        return kOutputIsInput;
    bool const choose = settings.thread_type == kAnyPipeline;
    auto const kind = choose ? CThreadTypeChecker(job, sources).Check() : static_cast<Pipeline>(settings.thread_type);
    auto pipeline = MakePipeline(kind, job);
    if (!pipeline)
        return S_FALSE;
    encoding_pipeline_.reset();
    // Tried only when the document leaves the choice open. The pipeline picked above is set aside
    // without being started, and StartEncoding() uses it if passing on fails.
    if (choose && MayPassThrough(settings)) {
        encoding_pipeline_ = std::move(pipeline);
        pipeline = MakePipeline(Pipeline::Compressed, job);
    }

    // Reset only now, so that a job refused above leaves the reason of the last conversion
    // readable.
    reason_.clear();
    missing_effects_ = MissingEffects(document);
    thumbnail_ = settings.thumbnail;
    first_progress_ = last_progress_ = 0;
    stopwatch_.Restart();
    if (!pipeline->Start(thread_priority_))
        return ThreadMissing(kOtherFailure).reason;
    // Kept only after its thread has started; otherwise the converter stays idle and can be
    // started again.
    pipeline_ = std::move(pipeline);
    return S_OK;
} catch (const std::filesystem::filesystem_error&) {
    return S_FALSE; // the folder of a source cannot be listed
}

HRESULT CKIVUniversalConverter::Stop()
{
    std::lock_guard lock(*mutex_);
    // Destroying a pipeline stops its thread. The timer finds none afterwards, so no kOnStop event
    // follows.
    pipeline_.reset();
    encoding_pipeline_.reset();
    return S_OK;
}

HRESULT CKIVUniversalConverter::Suspend()
{
    std::lock_guard lock(*mutex_);
    if (pipeline_)
        pipeline_->Suspend();
    // Time spent suspended must not count, or EstimatedTime() would take the conversion for slower
    // than it is.
    stopwatch_.Pause();
    return S_OK;
}

HRESULT CKIVUniversalConverter::Resume()
{
    std::lock_guard lock(*mutex_);
    if (pipeline_)
        pipeline_->Resume();
    stopwatch_.Resume();
    return S_OK;
}

HRESULT CKIVUniversalConverter::SetAdditionalParam(BSTR ParamName, VARIANT ParamValue)
{
    // Other names are accepted without effect.
    if (com::View(ParamName) != u"ThreadPriority")
        return S_OK;
    std::lock_guard lock(*mutex_);
    // A value that is not a number leaves the priority as it was. It is kept for later pipelines
    // too, not just for the running one.
    thread_priority_ = com::Variant(ParamValue).AsInt().value_or(thread_priority_);
    if (pipeline_)
        pipeline_->SetPriority(thread_priority_);
    return S_OK;
}

HRESULT CKIVUniversalConverter::GetAdditionalParam(BSTR ParamName, VARIANT* ParamValue)
{
    if (!ParamValue)
        return S_FALSE;
    std::lock_guard lock(*mutex_);
    com::Variant value;
    if (com::View(ParamName) == u"CurrentPicture")
        value = com::Variant::Object(pipeline_ ? pipeline_->CurrentPicture() : nullptr);
    else if (com::View(ParamName) == u"EstimatedTime")
        value = com::Variant::Double(EstimatedTime());
    else if (com::View(ParamName) == u"Reason")
        value = com::Variant::Text(reason_);
    else if (com::View(ParamName) == u"MissingEffects")
        value = com::Variant::Text(missing_effects_);
    else
        return S_OK;
    // The swap gives the new value to the caller and leaves the old one to be cleared with the
    // local. The caller therefore has to pass an initialized VARIANT, not raw memory.
    std::swap(*ParamValue, static_cast<VARIANT&>(value));
    return S_OK;
}

// In seconds.
double CKIVUniversalConverter::EstimatedTime() const
{
    // At least two steps of progress are needed, which also keeps the divisor from being zero.
    if (!pipeline_ || !pipeline_->IsRunning() || last_progress_ <= first_progress_ + 1)
        return 0;
    // Assumes that the rest goes at the same pace: 60 seconds for the first 250,000 of 1,000,000
    // leave 180. Progress from before first_progress_ is left out, since the stopwatch did not run
    // for it.
    return stopwatch_.Seconds() * (double(kWhole) - last_progress_) / (last_progress_ - first_progress_);
}

HRESULT CKIVUniversalConverter::_OnTimer()
{
    // A sink may release the last reference. The timer holds a reference of its own only under the lock, so that after
    // Stop() the caller's release destroys the converter.
    auto const mutex = mutex_;
    std::lock_guard lock(*mutex);
    if (!pipeline_)
        return S_OK;
    // Declared after the lock, so it is released first. If that destroys the converter, the local
    // copy of the mutex is still there to be unlocked.
    auto const self = HoldIfAlive();
    if (!self)
        return S_OK;
    if (pipeline_->IsRunning())
        ReportProgress();
    else
        ReportEnd();
    return S_OK;
}

void CKIVUniversalConverter::ReportProgress()
{
    // Fits the progress of the pipeline into what was left when it started: if encoding began at
    // 200,000, its own 500,000 becomes 200,000 + 400,000 = 600,000. The product can reach 10^12,
    // hence 64 bits.
    int64_t const done = int64_t(pipeline_->Progress()) * (kWhole - first_progress_) / kWhole;
    // Stops one short of the whole, which ReportEnd() fires once the output is known to be
    // complete.
    int32_t const progress = std::min(first_progress_ + static_cast<int32_t>(done), kWhole - 1);
    if (progress > last_progress_) {
        last_progress_ = progress;
        Fire(Events::kOnProcess, {com::Variant::Int(progress)});
    }
    ReportOpenedFiles();
}

void CKIVUniversalConverter::ReportOpenedFiles()
{
    // A sink may stop the conversion.
    while (auto const path = pipeline_ ? pipeline_->TakeOpenedFile() : std::nullopt)
        Fire(Events::kOnNewDestinationFile, {com::Variant::Text(*path)});
}

void CKIVUniversalConverter::ReportEnd()
{
    // Files opened since the last tick are reported before the end. A sink may stop the conversion
    // here or start another, hence the test that follows.
    ReportOpenedFiles();
    if (!pipeline_ || pipeline_->IsRunning())
        return;
    ConversionError const error = pipeline_->Error();
    // Encoding is no help on a full disk, for it takes about as much room. Files that are finished would stay among the
    // new ones.
    bool const may_encode = error && error != ToErrorCode(kDiskFull).code && !pipeline_->HasFinishedPart();
    // The failed pipeline must be gone, with its thread and its destination, before the encoding
    // one writes to the same paths. Its error was copied above. The converter also counts as idle
    // while the final events fire.
    pipeline_.reset();
    if (may_encode && StartEncoding())
        return;
    encoding_pipeline_.reset();
    if (error) {
        // Set before the event, so that a sink can already ask for "Reason".
        reason_ = ReasonOf(error);
        Fire(Events::kOnError, {com::Variant::Int(error.code)});
    } else {
        Fire(Events::kOnProcess, {com::Variant::Int(kWhole)});
        com::Guarded([&] { return WriteThumbnail(thumbnail_); });
    }
    Fire(Events::kOnStop);
}

// When it turns out that the frames of the clips cannot go into the output as they are.
bool CKIVUniversalConverter::StartEncoding()
{
    // Moving it out leaves nothing behind, so the change to encoding happens once at most. Without
    // a waiting pipeline, ReportEnd() goes on to report the error.
    auto pipeline = std::move(encoding_pipeline_);
    if (!pipeline || !pipeline->Start(thread_priority_))
        return false;
    // Encoding continues from the progress already shown, so the reported value does not fall
    // back. The restarted stopwatch bases the estimate on the pace of the encoding alone.
    first_progress_ = last_progress_;
    stopwatch_.Restart();
    pipeline_ = std::move(pipeline);
    return true;
}

// A thumbnail that cannot be made does not spoil the conversion.
HRESULT CKIVUniversalConverter::WriteThumbnail(const Thumbnail& thumbnail)
{
    if (thumbnail.video_path.empty() || thumbnail.path.empty())
        return S_FALSE;
    auto const video = com::Create<CVideoFile3>();
    ComPtr<IVODUzuruData> read;
    // A read that succeeds without giving a picture, as past the end of the video, is a failure
    // too.
    if (!video || video->Open(thumbnail.video_path) != S_OK || video->Seek(thumbnail.time) != S_OK ||
        video->ReadVideo(read) != S_OK || !read)
        return S_FALSE;
    auto frame = read.As<IKIVUncompressedVideoFrame>();
    auto const image = com::Create<ImageFile3>();
    if (!frame || !image)
        return S_FALSE;

    // With width and height both 0, the frame is saved in the size and format in which it was
    // read.
    if (thumbnail.width != 0 || thumbnail.height != 0) {
        auto const format = com::Create<CKIVVideoFormat>();
        format->SetColorSpace(kBgra);
        format->SetWidth(thumbnail.width);
        format->SetHeight(thumbnail.height);
        format->SetAspectRatioX(thumbnail.aspect_x);
        format->SetAspectRatioY(thumbnail.aspect_y);
        auto const transform = com::Create<CKIVVideoFrameTransform>();
        transform->SetFormat(format.Get());
        frame = transform->Transform(frame.Get());
        if (!frame)
            return S_FALSE;
    }
    return image->Save(frame.Get(), thumbnail.file_type, thumbnail.path);
}

}
