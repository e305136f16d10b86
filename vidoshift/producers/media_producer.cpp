#include "media_producer.h"

#include "vidoshift/silent_audio.h"

#include "still_producers.h"

#include "platform/base/numbers.h"
#include "platform/com/server.h"

#include <algorithm>
#include <cmath>

namespace vidoshift {
namespace {

// Up to here it is quicker to go on than to seek.
constexpr double kNearAhead = 1000;
// A file may say it is longer than its pictures are; the last one stays for so long, then there is none.
constexpr double kTail = 500;
// How much of a picture must be left for it to be shown. Near a half or a whole picture rounding would decide, and some
// would show twice and others not at all.
constexpr double kMinShare = 0.47;
// Times of sound that differ by less are equal.
constexpr double kSameSound = 0.1;
// Of a file's sound. At a low speed a short block would take less than one sample of it.
constexpr double kShortestPiece = 20;
// Effects may hold sound back, yet not for ever.
constexpr int kMostPiecesWithoutSound = 1000;

// Changes the speed of sound and leaves its pitch.
ComPtr<IAudioTransform> MakeTimeStretch(double speed)
{
    double const percent = std::round(speed * 1e6) / 1e4;
    if (percent == 100)
        return nullptr;
    return MakeAudioTransforms("<AudioTransform-TimeStretch Rate=\"" + base::ToText(percent) +
        "\"><timeline begin=\"0.0\" end=\"2592000000\" fadein=\"0\" fadeout=\"0\" channelmask=\"-1\"/>"
        "</AudioTransform-TimeStretch>");
}

// A clip without pictures shows nothing, for as long as anybody may ask.
ComPtr<IVODUzuruData> MakePlaceholder(IKIVVideoFormat& format, bool base_source)
{
    auto const frame = MakeColorFrame(format, 0, base_source ? 255 : 0);
    if (!frame)
        return nullptr;
    frame->SetTimeStamp(0);
    frame->SetDuration(86'400'000);
    return frame;
}

}

CVideoFile::CVideoFile(const CVideoFileSourceSetting& setting, ComPtr<IKIVVideoFilesCache> cache)
    : setting_(setting)
    , cache_(std::move(cache))
    , transforms_xml_(setting.video_transforms)
{
}

void CVideoFile::Preload(const OutputSettings&)
{
    if (cache_ && !reader_)
        cache_->PrepareFile(com::Bstr(setting_.path).Get());
}

bool CVideoFile::Open(const OutputSettings& output)
{
    if (reader_)
        return true;
    if (failed_ || !output.audio || (output.compressed_video && !HasVideo()))
        return false;
    buffer_ = com::Create<CKIVAudioBuffer>();
    if (!buffer_ || !LockReader() || !SelectFilm()) {
        CloseReader();
        failed_ = true;
        return false;
    }
    output_ = output;
    SetUpReader();
    if (!HasVideo() && output.video)
        current_ = MakePlaceholder(*output.video, setting_.base_source);
    SetVideoTransforms(transforms_xml_);
    ResetAudio(0);
    return true;
}

bool CVideoFile::LockReader()
{
    if (cache_) {
        ComPtr<IUnknown> file;
        if (cache_->LockVideoFile(com::Bstr(setting_.path).Get(), file.Out()) == S_OK)
            reader_ = file.As<IVideoFile3>();
        return bool(reader_);
    }
    auto const file = com::Create<CVideoFile3>();
    if (file && file->Open(setting_.path) == S_OK)
        reader_ = file;
    return bool(reader_);
}

bool CVideoFile::SelectFilm()
{
    auto const dvd = setting_.program_chain == -1 ? nullptr : reader_.As<IDVDFile3>();
    return !dvd || !Failed(dvd->SelectProgramChain(setting_.program_chain));
}

void CVideoFile::SetUpReader()
{
    reader_->SetVideoTrackNumber(setting_.video_track);
    reader_->SetCompressedVideo(output_.compressed_video);
    reader_->SetDecoderThreads(output_.decoder_threads);
    reader_->SetAudioTrackNumber(setting_.audio_track);
    reader_->SetDataTrackNumber(setting_.sub_picture_track);

    // Frames come at the file's own rate; which of them are shown is decided here.
    auto const video = output_.compressed_video ? nullptr : media::Copy(output_.video);
    if (video)
        video->SetFrameRate(0);
    reader_->SetOutputVideoFormat(video.Get());
    reader_->SetOutputAudioFormat(HasAudio() ? output_.audio.Get() : nullptr);
    if (auto const transform = reader_->FrameTransform()) {
        transform->SetCrop(setting_.crop_scale);
        transform->SetResizeMode(setting_.resize_mode);
    }
    if (setting_.sub_picture_track != -1)
        reader_->SetSubPictureLook(setting_.sub_picture_track, setting_.sub_picture_look);
    reader_->SetDrawSubPictures(!output_.separate_sub_pictures);
    reader_->Seek(FileTime(0));
}

void CVideoFile::Close()
{
    // The cache keeps the file, but what was played to its end needs no decoder any more.
    if (reader_)
        reader_->SetVideoTrackNumber(-1);
    CloseReader();
    failed_ = false;
    pictures_end_ = HUGE_VAL;
    current_.Reset();
}

void CVideoFile::ReleaseFile()
{
    if (cache_)
        CloseReader();
}

void CVideoFile::CloseReader()
{
    if (reader_ && cache_)
        cache_->UnlockVideoFile(reader_.Get());
    reader_.Reset();
    transforms_.Reset();
    stretch_.Reset();
    audio_transforms_.Reset();
    buffer_.Reset();
}

void CVideoFile::SetVideoTransforms(std::string_view xml)
{
    if (transforms_ && transforms_xml_ == xml)
        return;
    transforms_xml_ = xml;
    transforms_ = reader_ ? MakeImageTransforms(transforms_xml_) : nullptr;
}

double CVideoFile::FileTime(double time) const
{
    double const start = setting_.start_time;
    if (!setting_.Loops())
        return time * setting_.speed + start;
    // Rounding must not show what lies behind the loop's end.
    constexpr double kTolerance = 0.5;
    double const length = setting_.loop_end - start;
    double const place = time * setting_.speed + setting_.play_offset - start;
    return start + place - std::floor((place + kTolerance) / length) * length;
}

bool CVideoFile::SetVideoPosition(double time)
{
    if (!reader_)
        return false;
    video_position_ = time;
    double const wanted = FileTime(time);
    bool const shown =
        current_ && current_->TimeStamp() < wanted + MinRemaining(current_->Duration()) && !HasEnded(*current_, wanted);
    if (HasVideo() && !shown && wanted <= pictures_end_ + kTail)
        MoveVideo(wanted);
    return true;
}

// How long a picture must still last to be the one of that time; the picture of a time is the first that does.
double CVideoFile::MinRemaining(double length) const
{
    return kMinShare * std::min(FrameDurationInFile(), length);
}

bool CVideoFile::HasEnded(double begin, double end, double file_time) const
{
    return end < pictures_end_ ? end < file_time + MinRemaining(end - begin) : end + kTail < file_time;
}

bool CVideoFile::HasEnded(const IVODUzuruData& frame, double file_time) const
{
    return HasEnded(frame.TimeStamp(), frame.TimeStamp() + frame.Duration(), file_time);
}

// Pictures and sound of the file have positions of their own, but a seek moves both.
void CVideoFile::MoveVideo(double file_time)
{
    double const frame = FrameDurationInFile();
    double const position = reader_->VideoPosition();
    // Compressed frames come in the order in which they are decoded, so their times go back and forth a little.
    if (output_.compressed_video && std::abs(position - file_time) < kNearAhead)
        return;
    // It was read before the reader went back, for the sound or because the file was opened anew.
    if (current_ && current_->TimeStamp() >= position)
        current_.Reset();
    if (current_ && position > file_time - frame && position < file_time + frame / 2)
        return;
    double const ahead = file_time - position;
    if (ahead > -frame / 4 && ahead < frame / 2)
        return;

    current_.Reset();
    bool const shared = IsAudioActive() && HasAudio();
    if (ahead > 0 && (shared || ahead < kNearAhead)) {
        reader_->SkipVideo(ahead);
        return;
    }
    MoveReader(file_time, shared ? reader_->AudioPosition() : file_time);
    if (!shared)
        audio_position_ = kNoTime;
}

void CVideoFile::MoveReader(double pictures, double sound)
{
    reader_->Seek(std::min(pictures, sound));
    if (pictures > sound)
        reader_->SkipVideo(pictures - sound);
    else if (sound > pictures)
        reader_->SkipAudio(sound - pictures);
}

bool CVideoFile::ReadVideo(ComPtr<IVODUzuruData>& frame)
{
    if (!reader_)
        return false;
    if (output_.compressed_video)
        return reader_->ReadVideo(frame) == S_OK;
    if (HasVideo() && !FindFrame())
        return true;

    auto const picture = current_ ? current_->Duplicate().As<IKIVUncompressedVideoFrame>() : nullptr;
    frame = ApplyTransforms(transforms_, video_position_, picture);
    return true;
}

// Reads up to the picture of the current position; false when the file has none there, or none that can be read. Only
// the former is the pictures' end.
bool CVideoFile::FindFrame()
{
    double const wanted = FileTime(video_position_);
    if (wanted > pictures_end_ + kTail)
        return false;
    bool looked_back = false;
    while (!current_ || HasEnded(*current_, wanted)) {
        ComPtr<IVODUzuruData> next;
        reader_->PassPictures([&](double begin, double end) { return HasEnded(begin, end, wanted); });
        if (reader_->ReadVideo(next) != S_OK)
            return bool(current_);
        if (next) {
            current_ = next;
        } else if (current_) {
            pictures_end_ = current_->TimeStamp() + current_->Duration();
            return !HasEnded(*current_, wanted);
        } else if (!std::exchange(looked_back, true)) {
            // The last picture may lie a little before.
            MoveVideo(std::max(wanted - kTail, 0.0));
        } else {
            pictures_end_ = wanted - kTail;
            return false;
        }
    }
    return true;
}

int32_t CVideoFile::SampleRate() const
{
    return GetSampleRate(*output_.audio);
}

bool CVideoFile::SetAudioPosition(double time)
{
    if (!reader_)
        return false;
    if (!HasAudio()) {
        audio_position_ = time;
        return true;
    }
    double const held = buffer_->SampleCount() * 1000.0 / SampleRate();
    if (audio_position_ < time + kSameSound && time < audio_position_ + held + kNearAhead) {
        ComPtr<IKIVAudioData> passed;
        if (time - audio_position_ > kSameSound)
            ReadAudio(time - audio_position_, passed);
        return true;
    }
    ResetAudio(time);
    MoveAudio(FileTime(time));
    return true;
}

void CVideoFile::ResetAudio(double time)
{
    buffer_->Clear();
    audio_position_ = time;
    if (setting_.Loops())
        samples_in_pass_ = media::SampleAt(SampleRate(), setting_.loop_end - FileTime(time));
    stretch_ = HasAudio() ? MakeTimeStretch(setting_.speed) : nullptr;
    audio_transforms_ = HasAudio() ? MakeAudioTransforms(setting_.audio_transforms) : nullptr;
    if (audio_transforms_)
        audio_transforms_->Seek(time);
}

void CVideoFile::MoveAudio(double file_time)
{
    double const ahead = file_time - reader_->AudioPosition();
    if (std::abs(ahead) < 500.0 / SampleRate())
        return;
    bool const shared = IsVideoActive() && HasVideo();
    if (shared && ahead > 0)
        reader_->SkipAudio(ahead);
    else
        MoveReader(shared ? reader_->VideoPosition() : file_time, file_time);
}

bool CVideoFile::ReadAudio(double length, ComPtr<IKIVAudioData>& audio)
{
    if (!reader_)
        return false;
    if (!HasAudio()) {
        audio = CreateSilentAudio(*output_.audio, audio_position_, length, false);
        return true;
    }
    int32_t const samples = media::WholeSamples(SampleRate(), length);
    if (samples == 0)
        return false;
    FillAudioBuffer(samples, length);
    audio = buffer_->Take(samples);
    if (audio)
        audio_position_ = audio->TimeStamp() + audio->Duration();
    return bool(audio);
}

void CVideoFile::FillAudioBuffer(int32_t samples, double length)
{
    for (int fruitless = 0; buffer_->SampleCount() < samples && fruitless < kMostPiecesWithoutSound; fruitless++) {
        auto piece = ReadFromFile(std::max(length * setting_.speed, kShortestPiece));
        for (auto& transform : {stretch_, audio_transforms_}) {
            if (transform && piece)
                piece = transform->Transform(piece.Get());
        }
        if (!piece)
            continue;
        piece->SetTimeStamp(audio_position_);
        if (Failed(buffer_->Append(piece.Get())))
            return;
        fruitless = 0;
    }
}

// Silence where the file has no more sound. A clip that loops is read up to the loop's end, and then from its start.
ComPtr<IKIVAudioData> CVideoFile::ReadFromFile(double length)
{
    if (setting_.Loops()) {
        if (samples_in_pass_ <= 0) {
            MoveAudio(setting_.start_time);
            samples_in_pass_ = media::SampleAt(SampleRate(), setting_.loop_end - setting_.start_time);
        }
        length = std::min(length, (samples_in_pass_ + 0.25) * 1000 / SampleRate());
    }
    ComPtr<IKIVAudioData> piece;
    if (reader_->ReadAudio(length, piece) != S_OK || !piece || piece->SampleCount() == 0)
        piece = MakeSilence(*output_.audio, media::WholeSamples(SampleRate(), length));
    if (piece)
        samples_in_pass_ -= piece->SampleCount();
    return piece;
}

bool CVideoFile::ReadSubPicture(double time, ComPtr<IVODUzuruData>& data)
{
    return reader_ && reader_->ReadData(FileTime(time), data) == S_OK;
}

double CVideoFile::Seek(double time, SeekMode mode)
{
    if (!reader_)
        return -1;
    if (HasVideo())
        current_.Reset();
    // Sound goes to its exact place when it is read.
    audio_position_ = kNoTime;
    reader_->SetSeekMode(mode);
    reader_->Seek(FileTime(time));
    reader_->SetSeekMode(SeekMode::Exact);
    if (mode == SeekMode::Exact || !HasVideo())
        return time;
    return time + (reader_->VideoPosition() - FileTime(time)) / setting_.speed;
}

}
