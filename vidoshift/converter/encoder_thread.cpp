/*
 * Encodes segments of the composition, one at a time, into files of the shared storage. Run()
 * prepares its own source and the encoder once, then sleeps on work_ until AssignSegment() hands
 * it a segment. When that is stored it clears has_work_ and signals done_, and the owner may
 * assign the next. segment_ is read throughout the encoding, so it must not be replaced while
 * HasWork() is true.
 */
#include "segment_threads.h"

#include "platform/com/results.h"
#include "platform/com/server.h"
#include "vidoshift/converter/output/errors.h"

#include <cmath>

namespace vidoshift::UniversalConverter {
namespace {

// Tolerates the rounding errors of summed frame times.
constexpr double kToleranceMs = 0.5;

}

CEncoderThread::CEncoderThread(
    uint64_t affinity_mask, Job job, CEncodedFramesFilesStorage& storage, base::Event& done, int32_t decoder_threads)
    : CThread(affinity_mask, std::move(job))
    , storage_(storage)
    , done_(done)
    , decoder_threads_(decoder_threads)
    , encoder_(com::Create<CVideoEncoder>())
{
}

// Run() may be waiting for work or be busy inside the encoder, so both are interrupted.
void CEncoderThread::Interrupt()
{
    work_.Set();
    if (encoder_)
        encoder_->Abort();
}

void CEncoderThread::AssignSegment(const Segment& segment)
{
    segment_ = segment;
    // Reset before the work is announced, as the manager multiplies the segment's length by this
    // progress and would count the new segment as finished.
    SetProgress(0);
    has_work_ = true;
    work_.Set();
}

void CEncoderThread::Run()
{
    CSourceWraper source;
    ConversionError error = Prepare(source);
    while (error == kNoError && ShouldContinue()) {
        if (!has_work_) {
            work_.Wait();
            continue;
        }
        auto const store = storage_.GetFile(segment_.number);
        store->BeginWrite();
        // Caught here and not in ThreadProc(), so that EndWrite() still follows BeginWrite().
        try {
            error = EncodeSegment(source, *store);
        } catch (...) {
            error = {kExceptionInSegment, com::ResultOfException()};
        }
        if (!store->EndWrite() && error == kNoError)
            error = {kSegmentNotStored, store->Reason()};
        // The error must be visible before has_work_ is cleared: the manager takes an encoder
        // without work and without error for one that succeeded.
        SetError(error);
        has_work_ = false;
        done_.Set();
    }
    SetError(error);
}

ConversionError CEncoderThread::Prepare(CSourceWraper& source)
{
    if (!source.Open(*this,
            {.sub_pictures = GetSettings().WritesDvdFolder(), .audio = false, .decoder_threads = decoder_threads_}))
        return kCompositionNotOpened;
    auto const& destination = GetSettings().destination;
    if (!destination)
        return kEncoderRefusesFormat;
    double const rate = destination->video->FrameRate();
    // A missing rate counts as 25 pictures a second, 40 ms each.
    frame_time_ = 1000 / (rate < 0.001 ? 25 : rate);
    if (!encoder_)
        return kNoEncoder;
    HRESULT const set = encoder_->SetFormat(
        destination->video.Get(), destination->file_type, SplitPaths(destination->file_path).front());
    return set == S_OK ? ConversionError() : ConversionError(kEncoderRefusesFormat, set);
}

// In frames from the segment's start.
std::vector<int64_t> CEncoderThread::ChaptersInSegment() const
{
    std::vector<int64_t> chapters;
    // Both times are rounded to whole frames before subtracting, so segments agree on a chapter's
    // frame. At 40 ms a frame and a start of 10,000, a chapter at 12,000 gives 300 - 250 = 50.
    // Chapters before the segment come out negative.
    for (double const time : GetSettings().destination->chapters)
        chapters.push_back(std::llround(time / frame_time_) - std::llround(segment_.start / frame_time_));
    return chapters;
}

// Each output frame shows the newest frame of the composition that has begun by then.
ConversionError CEncoderThread::EncodeSegment(CSourceWraper& source, IEncodedFramesFile& store)
{
    if (HRESULT const begun = encoder_->BeginSegment(ChaptersInSegment()); begun != S_OK)
        return {kSegmentNotBegun, begun};
    if (source.Seek(segment_.start) != S_OK)
        return kOtherFailure;

    ComPtr<IVODUzuruData> frame;
    double shown_until = segment_.start;
    // The manager shortens the length by half a frame or 0.5 ms, so rounding cannot add a frame:
    // 1000 ms at 25 a second arrive as 980 and give i = 0 to 24.
    for (int32_t i = 0; i * frame_time_ < segment_.length; i++) {
        if (!ShouldContinue())
            return kNoError;
        double const time = segment_.start + i * frame_time_;
        // With frames of 80 ms and output every 40, each is encoded twice; with frames of 20 ms,
        // two are read for each later picture and the second is used. At the composition's end the
        // last frame is repeated.
        while (shown_until <= time + kToleranceMs) {
            ComPtr<IVODUzuruData> next;
            HRESULT const read = source.ReadVideo(next);
            if (read != S_OK)
                return ToErrorCode(read);
            if (!next)
                break;
            shown_until = next->TimeStamp() + next->Duration();
            frame = std::move(next);
        }
        auto const picture = frame ? frame.As<IKIVUncompressedVideoFrame>() : nullptr;
        if (!picture)
            break;
        UpdateCurrentPicture(picture.Get());
        HRESULT const encoded = encoder_->Encode(picture.Get());
        if (encoded != S_OK)
            return ToErrorCode(encoded);
        if (!MoveFrames(store))
            return {kSegmentNotStored, store.Reason()};
        SetProgress(i * frame_time_ / segment_.length);
    }

    // A null picture makes the encoder give out what it still holds, hence the second MoveFrames()
    // before EndSegment().
    HRESULT const ended = encoder_->Encode(nullptr);
    if (ended != S_OK)
        return ToErrorCode(ended);
    if (!MoveFrames(store))
        return {kSegmentNotStored, store.Reason()};
    encoder_->EndSegment();
    SetProgress(1);
    return kNoError;
}

bool CEncoderThread::MoveFrames(IEncodedFramesFile& store)
{
    while (auto const frame = encoder_->NextFrame()) {
        // The encoder counts from the segment's start; the stored times count from the
        // composition's.
        frame->SetTimeStamp(frame->TimeStamp() + segment_.start);
        if (!store.Write(frame))
            return false;
    }
    return true;
}

}
