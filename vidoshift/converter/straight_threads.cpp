/*
 * Renders a composition from front to back, on one thread or on two. A CompositionReader yields
 * packets, WritingThread::Write() passes them to the destination, and CloseDestination() ends the
 * output. The compressed variant first reads through the pictures to see whether they can be
 * passed on, then renders like the single thread. With two threads, CReaderThread opens the
 * composition and fills a bounded queue while CMultiThread empties it. The destination is opened
 * after the composition, because it needs the formats of the subpictures.
 */
#include "straight_threads.h"

#include "dvd_stream.h"
#include "even_stream.h"

#include "vidoshift/converter/output/errors.h"

namespace vidoshift::UniversalConverter {
namespace {

// About five frames with their sound.
constexpr size_t kQueuedPackets = 15;

// About right for clips on a slow drive, of which some may be read from memory the second time.
constexpr double kCheckingShare = 0.5;

}

bool WritingThread::Write(const Packet& packet)
{
    switch (packet.kind) {
    case Packet::Kind::Video: {
        auto const compressed = packet.data.As<IKIVCompressedVideoFrame>();
        // The picture for watchers must be uncompressed, so passed-on frames do not update it.
        if (!compressed)
            UpdateCurrentPicture(packet.data.Get());
        HRESULT const written =
            compressed ? destination_.WriteCompressedVideo(compressed) : destination_.WriteVideo(packet.data);
        if (written == S_OK)
            return true;
        SetError(WritingError(written, kVideoNotWritten));
        return false;
    }
    case Packet::Kind::Audio: {
        HRESULT const written = destination_.WriteAudio(packet.track, packet.data.As<IKIVAudioData>());
        if (written == S_OK)
            return true;
        SetError(WritingError(written, kAudioNotWritten));
        return false;
    }
    case Packet::Kind::SubPicture:
        // This counts as written whatever comes of it, so a subpicture does not end the
        // conversion.
        destination_.WriteSubPicture(packet.track, packet.data);
        return true;
    }
    return true;
}

void WritingThread::CloseDestination(bool whole)
{
    // A request to stop that arrives after the last packet still keeps the output from being
    // finished. Close() follows in either case, also when Finish() fails.
    if (whole && ShouldContinue()) {
        if (HRESULT const finished = destination_.Finish(); finished != S_OK)
            SetError(WritingError(finished, kVideoNotWritten));
    }
    destination_.Close();
}

void CSingleThread::Run()
{
    Render(false);
}

void CSingleThread::Render(bool compressed)
{
    CSourceWraper source;
    // Subpictures are requested just for a DVD folder. Otherwise the list of formats stays empty
    // and the reader is told to expect no subpicture streams.
    if (!source.Open(*this, {.sub_pictures = GetSettings().WritesDvdFolder(), .compressed = compressed})) {
        SetError(kCompositionNotOpened);
        return;
    }
    // The destination learns what kind of frames will come before it is set up.
    destination_.SetCompressedInput(compressed);
    if (!destination_.Init(GetSettings().destination)) {
        SetError(kOtherFailure);
        return;
    }
    // The argument is evaluated first, so all reading and writing is over before the destination
    // is closed, while the source is still open.
    CloseDestination(ReadAndWrite(source));
}

bool CSingleThread::ReadAndWrite(CSourceWraper& source)
{
    double const duration = source.VideoDuration();
    // Less than 1 ms counts as empty, which also keeps the division for the progress away from
    // zero.
    if (duration < 1) {
        SetError(kCompositionEmpty);
        return false;
    }
    auto const formats = source.SubPictureFormats();
    if (ConversionError const error = destination_.Open(formats)) {
        SetError(error);
        return false;
    }

    // A missing audio track stays empty here, whereas CReaderThread asks for an error.
    CompositionReader reader(source, destination_.AudioTracksCount(), static_cast<int32_t>(formats.size()),
        CompositionReader::MissingTrack::StaysEmpty);
    while (auto const packet = reader.Next()) {
        if (!ShouldContinue())
            return false;
        // A block of sound that cannot be written does not stop the pictures; the error is reported at the end.
        if (!Write(*packet) && packet->kind == Packet::Kind::Video)
            return false;
        // At 30,000 ms of 120,000 the share is 0.25.
        SetProgress(reader.VideoTime() / duration);
    }
    // Next() returns nothing both at the end and after a failure; the error tells the two apart.
    if (reader.Error() != kNoError)
        SetError(reader.Error());
    return reader.Error() == kNoError;
}

void CCompressedThread::Run()
{
    // CanPassOn() has closed its own source by the time Render() opens another. The error set on
    // refusal is what lets CKIVUniversalConverter turn to the encoding pipeline it holds ready.
    if (CanPassOn())
        Render(true);
    else
        SetError(kCompositionNotOpened);
}

int32_t CCompressedThread::Progress() const
{
    // The check fills the first half and the rendering the second. Half checked gives 250,000;
    // fully checked and half rendered gives 750,000. The limit of 1 holds back frame durations
    // that add up to more than the composition.
    double const checked = std::min<double>(checked_, 1) * 1'000'000;
    return static_cast<int32_t>(checked * kCheckingShare + CSingleThread::Progress() * (1 - kCheckingShare));
}

// The clips were made for something else; only all of their pictures show whether they come evenly, and whether
// a DVD player takes them.
bool CCompressedThread::CanPassOn()
{
    CSourceWraper source;
    // Sound plays no part in this check, so it is switched off.
    if (!source.Open(*this, {.compressed = true, .audio = false}))
        return false;
    bool const is_for_dvd = GetSettings().WritesDvdFolder();
    // At least 1, so that the share below is not divided by zero.
    double const duration = std::max(source.VideoDuration(), 1.0);
    double time = 0;
    EvenStream even;
    DvdStream dvd;
    while (ShouldContinue()) {
        ComPtr<IVODUzuruData> read;
        if (source.ReadVideo(read) != S_OK)
            return false;
        if (!read)
            break;
        // The first picture that is not compressed, or that one of the two stream checks rejects,
        // settles the answer. DvdStream is asked just when a DVD folder is written.
        auto const picture = read.As<IKIVCompressedVideoFrame>();
        if (!picture || !even.Take(*picture) || (is_for_dvd && !dvd.Take(*picture)))
            return false;
        time += picture->Duration();
        checked_ = time / duration;
    }
    return even.Finish() && (!is_for_dvd || dvd.Finish());
}

CReaderThread::CReaderThread(uint64_t affinity_mask, Job job, int32_t audio_tracks)
    : CThread(affinity_mask, std::move(job))
    , audio_tracks_(audio_tracks)
    , packets_(kQueuedPackets)
{
}

void CReaderThread::Run()
{
    CSourceWraper source;
    if (!source.Open(*this, {.sub_pictures = GetSettings().WritesDvdFolder()})) {
        SetError(kCompositionNotOpened);
        return;
    }
    duration_ = source.VideoDuration();
    if (duration_ < 1) {
        SetError(kCompositionEmpty);
        return;
    }
    sub_picture_formats_ = source.SubPictureFormats();
    // Duration and formats are set before this and not changed afterwards. CMultiThread reads them
    // after WaitUntilReady(), so they need no lock.
    opened_.Set(true);

    CompositionReader reader(source, audio_tracks_, static_cast<int32_t>(sub_picture_formats_.size()),
        CompositionReader::MissingTrack::IsAnError);
    while (ShouldContinue()) {
        auto packet = reader.Next();
        // Push() refuses a packet once Interrupt() has closed the queue, which ends the reading.
        if (!packet || !packets_.Push(std::move(*packet)))
            break;
    }
    // Set before OnEnded() closes the queue, so that the writer finds the error when Next() gives
    // nothing.
    SetError(reader.Error());
}

void CReaderThread::OnEnded()
{
    // Releases a writer that still waits: false is for a Run() that returned before the
    // composition was open, and closing the queue ends the wait in Next().
    opened_.Set(false);
    packets_.Close();
}

void CMultiThread::Run()
{
    if (!destination_.Init(GetSettings().destination)) {
        SetError(kOtherFailure);
        return;
    }
    CReaderThread* reader;
    {
        // Suspend(), Resume() and Interrupt() may come from other threads, so reader_ changes only
        // under the lock. The plain pointer lets this thread use the reader without holding the
        // lock during the whole conversion; it stays valid because reader_ is reset only at the
        // end of this method.
        std::lock_guard lock(reader_mutex_);
        reader_ = std::make_unique<CReaderThread>(AffinityMask(), GetJob(), destination_.AudioTracksCount());
        reader = reader_.get();
    }
    // RequestStop() may have run before reader_ existed.
    if (!ShouldContinue())
        reader->RequestStop();
    // The reader runs one step above this thread, up to the limit: 0 gives 1, and 2 stays 2.
    if (reader->Start(std::min(Priority() + 1, 2)))
        CloseDestination(WriteAll(*reader));
    else
        SetError(ThreadMissing(kNoReaderThread));
    // Destroying the reader stops it. Under the lock, no other thread can be using it meanwhile.
    std::lock_guard lock(reader_mutex_);
    reader_.reset();
}

bool CMultiThread::WriteAll(CReaderThread& reader)
{
    if (!reader.WaitUntilReady()) {
        SetError(reader.Error());
        return false;
    }
    if (ConversionError const error = destination_.Open(reader.SubPictureFormats())) {
        SetError(error);
        return false;
    }
    while (auto const packet = reader.Next()) {
        if (!ShouldContinue() || !Write(*packet))
            return false;
        // Measured by what is written, not by what the reader has queued ahead.
        SetProgress(destination_.VideoTime() / reader.Duration());
    }
    if (reader.Error() != kNoError)
        SetError(reader.Error());
    return reader.Error() == kNoError;
}

void CMultiThread::Suspend()
{
    WritingThread::Suspend();
    // The reader is paused too, or it would go on reading until the queue is full.
    std::lock_guard lock(reader_mutex_);
    if (reader_)
        reader_->Suspend();
}

void CMultiThread::Resume()
{
    WritingThread::Resume();
    std::lock_guard lock(reader_mutex_);
    if (reader_)
        reader_->Resume();
}

void CMultiThread::Interrupt()
{
    WritingThread::Interrupt();
    // Stopping the reader closes its queue, which frees this thread if it is waiting in Next().
    std::lock_guard lock(reader_mutex_);
    if (reader_)
        reader_->RequestStop();
}

}
