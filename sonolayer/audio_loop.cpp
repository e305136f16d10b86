/*
 * Plays a stretch of one file round and round. Reading the element sets the transforms, opens the
 * file, settles the range and goes to the play offset; only then can pieces be read. ReadPiece
 * cuts its pieces at the end of the stretch and jumps back to the start, while ReadFile collects
 * blocks in a read-ahead buffer and puts silence where the file gives nothing.
 */
#include "audio_loop.h"

#include "times.h"

#include "platform/base/numbers.h"
#include "platform/com/server.h"
#include "vidoshift/api/document_names.h"

#include <algorithm>

namespace NSAudioOverlay {

namespace names = vidoshift::names;

CAudioLoop::CAudioLoop() : read_ahead_(com::Create<CKIVAudioBuffer>()) { }

bool CAudioLoop::ReadOverlayFileXml(const xml::Node& source)
{
    // The range is converted at the file's sample rate, so the file has to be open before SetRange
    // runs.
    if (!SetTransforms(source.Child(names::AudioTransforms).Xml()) ||
        !OpenFile(source.Attribute(names::FilePath).value_or(""),
            base::ReadInt(source.Attribute(names::AudioTrack).value_or(""))) ||
        !SetRange(ReadNumber(source, names::PlayOffset), ReadNumber(source, names::StartTime),
            ReadNumber(source, names::EndTime)))
        return false;
    Seek(0);
    return true;
}

bool CAudioLoop::OpenFile(const std::string& path, int32_t track)
{
    reader_ = com::Create<CVideoFile3>();
    if (!reader_ || Failed(reader_->Open(path)))
        return false;
    reader_->SetAudioTrackNumber(track);
    format_ = media::Copy(reader_->AudioFormat());
    if (!format_ || format_->SampleRate() <= 0 || format_->Channels() <= 0)
        return false;
    // Silence that fills a gap must look like the file's own sound.
    if (format_->SampleSize() <= 0)
        format_->SetSampleSize(16);
    reader_->SetOutputAudioFormat(format_.Get());
    return true;
}

bool CAudioLoop::SetRange(double play_offset, double start, double end)
{
    start = std::max(start, 0.0);
    // An end of zero or less, or none at all, means the end of the file's sound.
    end = end > 0 ? end : reader_->AudioDuration();
    if (play_offset < start || play_offset >= end)
        play_offset = start;
    start_ = media::SampleAt(SampleRate(), start);
    end_ = media::SampleAt(SampleRate(), end);
    play_offset_ = media::SampleAt(SampleRate(), play_offset);
    // This also makes start_ smaller than end_, whose difference Seek divides by.
    return end - start > kShortest && start_ <= play_offset_ && play_offset_ < end_;
}

void CAudioLoop::Seek(int64_t sample)
{
    // With a start of 100, an end of 500 and a play offset of 300, sample 250 lands at 100 + (200
    // + 250) % 400 = 150.
    MoveTo(start_ + (play_offset_ - start_ + sample) % (end_ - start_));
    ClearOutput();
}

void CAudioLoop::MoveTo(int64_t position)
{
    position_ = position;
    double const ms = position * 1000.0 / SampleRate();
    read_ahead_->Clear();
    readable_ = Succeeded(reader_->Seek(ms));
    SeekTransforms(ms);
}

ComPtr<IKIVAudioData> CAudioLoop::ReadPiece()
{
    if (position_ >= end_) {
        // The transforms hand over their rest before the jump, because MoveTo seeks them back to
        // the time of the start. The output buffer is kept, so this rest is still heard.
        FinishTransforms();
        MoveTo(start_);
    }
    auto const samples = static_cast<int32_t>(std::min<int64_t>(PieceOf(SampleRate()), end_ - position_));
    position_ += samples;
    return ReadFile(samples);
}

// A file that has no more, or none that can be read, is silent for the rest of the loop.
ComPtr<IKIVAudioData> CAudioLoop::ReadFile(int32_t samples)
{
    while (read_ahead_->SampleCount() < samples) {
        ComPtr<IKIVAudioData> block;
        if (readable_)
            reader_->ReadAudio(kPiece, block);
        if (block && block->SampleCount() == samples && read_ahead_->SampleCount() == 0)
            return block;
        if (!block || block->Duration() <= 0 || Failed(read_ahead_->Append(block.Get()))) {
            auto const silence = Silence(samples - read_ahead_->SampleCount());
            if (!silence || Failed(read_ahead_->Append(silence.Get())))
                return nullptr;
        }
    }
    return read_ahead_->Take(samples);
}

}
