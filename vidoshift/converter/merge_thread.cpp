/*
 * Joins already encoded segments into the output on its own thread. Segment numbers come from a
 * queue, and each segment's frames go compressed from the storage to the destination, while sound
 * and sub-pictures are read from the source to keep up with the video's time. Prepare has to
 * succeed first, because the writing steps rely on its duration, its track counts and the opened
 * output. Errors are returned upwards, and Run stores the result once, after closing the output.
 */
#include "segment_threads.h"

#include "vidoshift/converter/output/errors.h"

namespace vidoshift::UniversalConverter {

CMergeThread::CMergeThread(uint64_t affinity_mask, Job job, CEncodedFramesFilesStorage& storage, base::Event& changed,
    CDstWraper::FileOpened on_file_opened)
    : CThread(affinity_mask, std::move(job))
    , storage_(storage)
    , changed_(changed)
    , destination_(std::move(on_file_opened))
{
}

void CMergeThread::Interrupt()
{
    segments_.Close();
    destination_.Abort();
}

void CMergeThread::Run()
{
    ConversionError error = Prepare();
    if (error == kNoError) {
        opened_.Set(true);
        error = WriteSegments();
    }
    // Only a complete output is finished; the writer discards any other when it is closed.
    if (error == kNoError && ShouldContinue()) {
        if (HRESULT const finished = destination_.Finish(); finished != S_OK)
            error = WritingError(finished, kVideoNotWritten);
    }
    // Reached after a failure too, so the writer is released whichever step went wrong.
    destination_.Close();
    SetError(error);
}

// done_ is set before the event, so whoever wakes on changed_ already finds it.
void CMergeThread::OnEnded()
{
    opened_.Set(false);
    done_ = true;
    changed_.Set();
}

ConversionError CMergeThread::Prepare()
{
    if (!source_.Open(*this, {.sub_pictures = GetSettings().WritesDvdFolder()}))
        return kCompositionNotOpened;
    destination_.SetCompressedInput(true);
    if (!destination_.Init(GetSettings().destination))
        return kOtherFailure;
    duration_ = source_.VideoDuration();
    // WriteSegment divides by this duration for its progress, so a value near zero must not get
    // past here.
    if (duration_ < 1)
        return kCompositionEmpty;
    if (destination_.VideoFormat().FrameRate() >= 0.001)
        frame_rate_ = destination_.VideoFormat().FrameRate();

    auto const formats = source_.SubPictureFormats();
    sub_pictures_ = static_cast<int32_t>(formats.size());
    audio_.resize(destination_.AudioTracksCount());
    return destination_.Open(formats);
}

ConversionError CMergeThread::WriteSegments()
{
    while (auto const number = segments_.Pop()) {
        // An interruption returns no error; Run asks ShouldContinue again before it finishes the
        // output.
        if (!ShouldContinue())
            break;
        auto const store = storage_.FindFile(*number);
        if (!store)
            return kSegmentMissing;
        if (!store->BeginRead())
            return {kSegmentMissing, store->Reason()};
        ConversionError const error = WriteSegment(*store);
        // Reading ends and the segment is removed before the error is looked at, so a failed write
        // does not leave it in the storage.
        store->EndRead();
        storage_.RemoveFile(*number);
        if (error != kNoError)
            return error;
    }
    return kNoError;
}

ConversionError CMergeThread::WriteSegment(IEncodedFramesFile& store)
{
    ComPtr<IKIVCompressedVideoFrame> frame;
    while (ShouldContinue() && store.Read(frame) && frame) {
        if (HRESULT const written = destination_.WriteCompressedVideo(frame); written != S_OK)
            return WritingError(written, kVideoNotWritten);
        // The frame has already moved VideoTime on by its duration, so the sound catches up to the
        // frame's end.
        if (ConversionError const error = WriteSound())
            return error;
        // The pictures themselves come from the segments.
        if (sub_pictures_ > 0)
            source_.SkipVideoTo(destination_.VideoTime());
        for (int32_t i = 0; i < sub_pictures_; i++) {
            if (auto const data = source_.ReadSubPicture(i))
                destination_.WriteSubPicture(i, data);
        }
        SetProgress(destination_.VideoTime() / duration_);
    }
    return kNoError;
}

// Reads at most one block per track and call, and only once the track is more than kAudioLagMs
// behind. With video at 1000 ms and a track at 400 ms the lag is 600 ms. Time advances by the
// block's real duration, so a short block leaves a lag for the next call.
ConversionError CMergeThread::WriteSound()
{
    for (int32_t i = 0; i < static_cast<int32_t>(audio_.size()); i++) {
        AudioTrack& track = audio_[i];
        double const lag = destination_.VideoTime() - track.time;
        if (track.finished || lag <= kAudioLagMs)
            continue;
        ComPtr<IKIVAudioData> block;
        if (source_.ReadAudio(i, lag, block) != S_OK)
            return kAudioNotRead;
        // Success without a block marks the end of the track, which is then not read again.
        track.finished = !block;
        if (!block)
            continue;
        track.time += block->Duration();
        if (HRESULT const written = destination_.WriteAudio(i, block); written != S_OK)
            return WritingError(written, kAudioNotWritten);
    }
    return kNoError;
}

}
