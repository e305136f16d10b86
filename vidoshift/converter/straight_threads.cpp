#include "straight_threads.h"

#include "vidoshift/converter/output/errors.h"

namespace UniversalConverter {
namespace {

// So many pieces wait between the threads: about five frames with their sound.
constexpr size_t kPiecesAhead = 15;

}

bool WritingThread::Write(const Piece& piece)
{
    switch (piece.kind) {
    case Piece::Kind::Video: {
        auto const compressed = piece.data.As<IKIVCompressedVideoFrame>();
        if (!compressed)
            UpdateCurrentPicture(piece.data.Get());
        HRESULT const written =
            compressed ? destination_.WriteCompressedVideo(compressed, 0) : destination_.WriteVideo(piece.data);
        if (written == S_OK)
            return true;
        SetError(kVideoNotWritten);
        return false;
    }
    case Piece::Kind::Audio:
        if (destination_.WriteAudio(piece.track, piece.data.As<IKIVAudioData>()) == S_OK)
            return true;
        SetError(kAudioNotWritten);
        return false;
    case Piece::Kind::SubPicture:
        destination_.WriteSubPicture(piece.track, piece.data.Get());
        return true;
    }
    return true;
}

void WritingThread::CloseDestination(bool whole)
{
    if (whole && GoesOn() && destination_.Finish() != S_OK)
        SetError(kVideoNotWritten);
    destination_.Close();
}

void CSingleThread::Run()
{
    Render(false);
}

void CSingleThread::Render(bool compressed)
{
    CSourceWraper source;
    if (!source.Open(*this, {.sub_pictures = WritesFolder(), .compressed = compressed})) {
        SetError(kCompositionNotOpened);
        return;
    }
    destination_.SetCompressedInput(compressed);
    if (!destination_.Init(TheJob().document)) {
        SetError(kOtherFailure);
        return;
    }
    CloseDestination(ReadAndWrite(source));
}

bool CSingleThread::ReadAndWrite(CSourceWraper& source)
{
    double const duration = source.VideoDuration();
    if (duration < 1) {
        SetError(kCompositionEmpty);
        return false;
    }
    auto const formats = source.SubPictureFormats();
    if (int32_t const error = destination_.Open(formats)) {
        SetError(error);
        return false;
    }

    CompositionReader reader(source, destination_.AudioTracksCount(), static_cast<int32_t>(formats.size()),
        CompositionReader::MissingTrack::StaysEmpty);
    while (auto const piece = reader.Next()) {
        if (!GoesOn())
            return false;
        // Without a block of sound the pictures are still worth having; the error is told at the end.
        if (!Write(*piece) && piece->kind == Piece::Kind::Video)
            return false;
        SetProgress(reader.VideoTime() / duration);
    }
    if (reader.Error() != kNoError)
        SetError(reader.Error());
    return reader.Error() == kNoError;
}

CReaderThread::CReaderThread(uint64_t affinity_mask, Job job, int32_t audio_tracks)
    : CThread(affinity_mask, std::move(job))
    , audio_tracks_(audio_tracks)
    , pieces_(kPiecesAhead)
{
}

void CReaderThread::Run()
{
    CSourceWraper source;
    if (!source.Open(*this, {.sub_pictures = WritesFolder()})) {
        SetError(kCompositionNotOpened);
        return;
    }
    duration_ = source.VideoDuration();
    if (duration_ < 1) {
        SetError(kCompositionEmpty);
        return;
    }
    sub_picture_formats_ = source.SubPictureFormats();
    opened_.Set(true);

    CompositionReader reader(source, audio_tracks_, static_cast<int32_t>(sub_picture_formats_.size()),
        CompositionReader::MissingTrack::IsAnError);
    while (GoesOn()) {
        auto piece = reader.Next();
        if (!piece || !pieces_.Push(std::move(*piece)))
            break;
    }
    SetError(reader.Error());
}

void CReaderThread::Ended()
{
    opened_.Set(false);
    pieces_.Close();
}

void CMultiThread::Run()
{
    if (!destination_.Init(TheJob().document)) {
        SetError(kOtherFailure);
        return;
    }
    CReaderThread* reader;
    {
        std::lock_guard lock(reader_mutex_);
        reader_ = std::make_unique<CReaderThread>(AffinityMask(), TheJob(), destination_.AudioTracksCount());
        reader = reader_.get();
    }
    // LetEnd() may have run before reader_ existed.
    if (!GoesOn())
        reader->LetEnd();
    if (reader->Start(std::min(Priority() + 1, 2)))
        CloseDestination(WriteAll(*reader));
    else
        SetError(kNoReaderThread);
    std::lock_guard lock(reader_mutex_);
    reader_.reset();
}

bool CMultiThread::WriteAll(CReaderThread& reader)
{
    if (!reader.WaitUntilReady()) {
        SetError(reader.Error());
        return false;
    }
    if (int32_t const error = destination_.Open(reader.SubPictureFormats())) {
        SetError(error);
        return false;
    }
    while (auto const piece = reader.Next()) {
        if (!GoesOn() || !Write(*piece))
            return false;
        SetProgress(destination_.VideoTime() / reader.Duration());
    }
    if (reader.Error() != kNoError)
        SetError(reader.Error());
    return reader.Error() == kNoError;
}

void CMultiThread::Suspend()
{
    WritingThread::Suspend();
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
    std::lock_guard lock(reader_mutex_);
    if (reader_)
        reader_->LetEnd();
}

}
