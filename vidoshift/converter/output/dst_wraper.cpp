#include "dst_wraper.h"

#include "errors.h"

#include "platform/base/files.h"
#include "platform/base/text.h"
#include "platform/com/server.h"
#include "vidoshift/mpeg2_frame.h"

#include <algorithm>
#include <cstring>

namespace vidoshift::UniversalConverter {
namespace {

// What a container adds.
constexpr double kMuxingBytesPerMs = 3.072;

double MuxingFactor(int32_t file_type, const std::string& path)
{
    std::string const ending = base::LowerAscii(base::Path(path).extension().native());
    constexpr std::string_view kLargeOnes[] = {".ts", ".mts", ".m2ts", ".avi"};
    bool const is_large = file_type == FileType::TransportStream || file_type == FileType::BluRayFolder ||
        (file_type == FileType::Automatic && std::ranges::count(kLargeOnes, ending));
    return is_large ? 1.1 : 1.01;
}

// About a group of pictures: files are not measured, and so not cut, more often.
constexpr double kGroupMs = 600;
// Sound this close to its picture is left as it is.
constexpr double kAlignedWithinMs = 5;

double SoundBytesPerMs(const std::vector<ComPtr<IKIVAudioFormat>>& formats)
{
    double bits = 0;
    for (auto& format : formats) {
        bits += format->Bitrate() > 0 ? double(format->Bitrate())
                                      : double(format->SampleRate()) * format->Channels() * format->SampleSize();
    }
    return bits / 8000;
}

// Difficult pictures may take more than the bitrate for a while.
double MostPictureBytesPerMs(const IKIVVideoFormat& format)
{
    double const bit_per_pixel = double(format.Width()) * format.Height() * std::max(format.FrameRate(), 25.0);
    return (format.Bitrate() > 0 ? format.Bitrate() * 1.5 : bit_per_pixel) / 8000;
}

}

bool CDstWraper::Init(std::optional<Destination> destination)
{
    if (!destination)
        return false;
    paths_ = SplitPaths(destination->file_path);
    if (paths_.empty())
        return false;
    destination_ = std::move(*destination);
    return true;
}

ConversionError CDstWraper::Open(std::vector<ComPtr<IVODUzuruFormat>> subpicture_formats)
{
    subpicture_formats_ = std::move(subpicture_formats);
    return OpeningError(OpenNextFile(0));
}

// The listed paths come first; after them the last one gets a number before its ending.
std::optional<std::string> CDstWraper::MakePath(int32_t index) const
{
    auto const listed = static_cast<int32_t>(paths_.size());
    if (index < listed)
        return paths_[index];
    if (destination_.file_type == FileType::DvdFolder || destination_.file_type == FileType::BluRayFolder)
        return std::nullopt;

    std::string path = paths_.back();
    size_t const name = path.find_last_of('/') + 1;
    size_t const dot = path.find_last_of('.');
    bool const has_ending = dot != std::string::npos && dot >= name;
    path.insert(has_ending ? dot : path.size(), "_" + std::to_string(index - listed));
    return path;
}

// The file begins at that time of the album.
HRESULT CDstWraper::OpenNextFile(double begin)
{
    if (paths_.empty())
        return S_FALSE;
    auto const path = MakePath(files_);
    if (!path) {
        // Everything further goes into the last file.
        destination_.max_file_size = 0;
        return S_OK;
    }

    if (HRESULT const finished = FinishFile(); finished != S_OK)
        return finished;
    has_finished_part_ = files_ > 0;
    auto const writer = com::Create<CVideoFileWriter3>();
    if (!writer)
        return S_FALSE;
    writer->SetFileType(destination_.file_type);
    writer->SetCompressedVideo(compressed_input_);
    writer->SetVideoFormat(destination_.video.Get());
    writer->SetAudioFormats(destination_.audio);
    writer->SetDataFormats(subpicture_formats_);
    writer->SetXmlSetting(SettingsFrom(destination_, begin));
    if (HRESULT const opened = writer->Open(*path); opened != S_OK)
        return opened;

    files_++;
    muxing_factor_ = MuxingFactor(destination_.file_type, *path);
    first_time_stamp_.reset();
    file_time_ = measured_time_ = measured_bytes_ = most_bytes_per_ms_ = 0;
    unaligned_.assign(destination_.audio.size(), true);
    {
        std::lock_guard lock(writer_mutex_);
        writer_ = writer;
    }
    on_file_opened_(*path);
    return S_OK;
}

// ---- When to go on in the next file

// Whether the current file may grow to so many bytes of pictures and sound.
bool CDstWraper::Fits(double encoded_bytes) const
{
    return (encoded_bytes + file_time_ * kMuxingBytesPerMs) * muxing_factor_ <= destination_.max_file_size;
}

// Frames are encoded side by side while more of them come. Measuring waits for all, so it is done only when the file
// could be full by now.
bool CDstWraper::IsFull()
{
    double const unmeasured = file_time_ - measured_time_;
    if (unmeasured < kGroupMs)
        return false;
    if (most_bytes_per_ms_ == 0) {
        // Some codecs keep to no bitrate; the first pictures show it.
        double const seen = static_cast<double>(writer_->EncodedSize()) / file_time_ * 1.2;
        double const planned = MostPictureBytesPerMs(*destination_.video) + SoundBytesPerMs(destination_.audio);
        most_bytes_per_ms_ = std::max(seen, planned);
    }
    if (Fits(measured_bytes_ + (unmeasured + kGroupMs) * most_bytes_per_ms_))
        return false;

    auto const bytes = static_cast<double>(writer_->EncodedSize());
    double const last_group = (bytes - measured_bytes_) / unmeasured * kGroupMs;
    measured_bytes_ = bytes;
    measured_time_ = file_time_;
    // The next group may be the largest there is; a small file is not left half empty for that.
    double const next_group =
        std::max(last_group * 1.2, std::min(kGroupMs * most_bytes_per_ms_, destination_.max_file_size / 10));
    return !Fits(bytes + next_group);
}

HRESULT CDstWraper::WriteVideo(const ComPtr<IVODUzuruData>& frame)
{
    if (!writer_ || !frame)
        return S_FALSE;
    video_time_ += frame->Duration();
    if (MayCut() && IsFull()) {
        if (HRESULT const opened = OpenNextFile(frame->TimeStamp()); opened != S_OK)
            return opened;
    }
    return WriteFrame(*frame);
}

HRESULT CDstWraper::WriteCompressedVideo(const ComPtr<IKIVCompressedVideoFrame>& frame)
{
    if (!writer_ || !frame)
        return S_FALSE;
    video_time_ += frame->Duration();
    if (!MayCut())
        return WriteFrame(*frame);
    if (frame->KeyFrame()) {
        if (HRESULT const written = WriteGroup(); written != S_OK)
            return written;
    }
    group_.push_back({Piece::Kind::Video, 0, frame});
    return S_OK;
}

// A group goes into the next file as a whole when it does not fit into this one.
HRESULT CDstWraper::WriteGroup()
{
    std::vector<Piece> group = std::exchange(group_, {});
    if (first_time_stamp_ && !group.empty()) {
        double const others = SoundBytesPerMs(destination_.audio) + kMuxingBytesPerMs;
        auto bytes = static_cast<double>(writer_->EncodedSize());
        for (const Piece& piece : group) {
            if (piece.kind == Piece::Kind::Video)
                bytes += piece.data->DataSize() + piece.data->Duration() * others;
        }
        if (!Fits(bytes)) {
            if (HRESULT const opened = OpenNextFile(group.front().data->TimeStamp()); opened != S_OK)
                return opened;
            if (!first_time_stamp_) {
                StreamStart start(media::CodecOf(*destination_.video));
                std::erase_if(group, [&](const Piece& piece) {
                    return piece.kind == Piece::Kind::Video && !start.Take(*piece.data.As<IKIVCompressedVideoFrame>());
                });
            }
        }
    }
    for (const Piece& piece : group) {
        if (HRESULT const written = Write(piece); written != S_OK)
            return written;
    }
    return S_OK;
}

// ---- Writing into the current file

HRESULT CDstWraper::WriteAudio(int32_t track, const ComPtr<IKIVAudioData>& block)
{
    if (!writer_ || !block || track < 0 || track >= AudioTracksCount())
        return S_FALSE;
    if (group_.empty())
        return WriteSound(track, block);
    group_.push_back({Piece::Kind::Audio, track, block});
    return S_OK;
}

HRESULT CDstWraper::WriteSubPicture(int32_t track, const ComPtr<IVODUzuruData>& data)
{
    if (!writer_)
        return S_FALSE;
    if (group_.empty())
        return writer_->WriteData(track, data.Get());
    group_.push_back({Piece::Kind::SubPicture, track, data});
    return S_OK;
}

HRESULT CDstWraper::Write(const Piece& piece)
{
    switch (piece.kind) {
    case Piece::Kind::Video:
        return WriteFrame(*piece.data);
    case Piece::Kind::Audio:
        return WriteSound(piece.track, piece.data.As<IKIVAudioData>());
    case Piece::Kind::SubPicture:
        writer_->WriteData(piece.track, piece.data.Get());
        return S_OK;
    }
    return S_OK;
}

HRESULT CDstWraper::WriteFrame(IVODUzuruData& frame)
{
    file_time_ += frame.Duration();
    if (!first_time_stamp_) {
        frame.SetDiscontinuity(true);
        first_time_stamp_ = frame.TimeStamp();
    }
    return writer_->WriteVideo(&frame);
}

HRESULT CDstWraper::WriteSound(int32_t track, ComPtr<IKIVAudioData> block)
{
    if (unaligned_[track]) {
        block = Align(block);
        if (!block)
            return S_OK;
    }
    unaligned_[track] = false;
    return writer_->WriteAudio(track, block.Get());
}

// Fits a track's first block to the file's first frame: silence before it, or its beginning cut off. Nothing when it
// ends before the frame.
ComPtr<IKIVAudioData> CDstWraper::Align(const ComPtr<IKIVAudioData>& block) const
{
    double const start = first_time_stamp_.value_or(0);
    double const begin = block->TimeStamp();
    double const end = begin + block->Duration();
    auto aligned = media::Copy(block);
    aligned->SetDiscontinuity(true);
    if (std::abs(begin - start) <= kAlignedWithinMs)
        return aligned;
    if (end - kAlignedWithinMs <= start)
        return nullptr;

    aligned->SetTimeStamp(start);
    aligned->SetDuration(end - start);
    WaveHeader const header = block->Header();
    if (header.channels == 0)
        return aligned;

    // Positive samples are silence, negative ones are left out.
    auto const shift = static_cast<int32_t>((begin - start) / 1000 * header.sample_rate);
    int32_t const cut = std::max(0, -shift);
    int32_t const silence = std::max(0, shift);
    int32_t const kept = block->SampleCount() - cut;
    if (kept <= 0)
        return nullptr;
    aligned = media::MakeAudio(header.sample_rate, header.channels, header.bits_per_sample, silence + kept);
    if (!aligned)
        return nullptr;
    std::memcpy(aligned->WritableSamples() + int64_t(silence) * header.block_align,
        block->Samples() + int64_t(cut) * header.block_align, int64_t(kept) * header.block_align);
    aligned->SetTimeStamp(start);
    aligned->SetDiscontinuity(true);
    return aligned;
}

// ---- The end

HRESULT CDstWraper::Finish()
{
    if (HRESULT const written = WriteGroup(); written != S_OK)
        return written;
    return FinishFile();
}

HRESULT CDstWraper::FinishFile()
{
    if (!writer_)
        return S_OK;
    HRESULT const finished = writer_->Finish();
    ReleaseWriter();
    return finished;
}

void CDstWraper::Abort()
{
    std::unique_lock lock(writer_mutex_);
    auto const writer = writer_;
    lock.unlock();
    if (writer)
        writer->Abort();
}

void CDstWraper::ReleaseWriter()
{
    ComPtr<IVideoFileWriter3> released; // after the lock
    std::lock_guard lock(writer_mutex_);
    std::swap(released, writer_);
}

void CDstWraper::Close()
{
    ReleaseWriter();
    destination_ = {};
    paths_.clear();
    files_ = 0;
    subpicture_formats_.clear();
    video_time_ = 0;
    group_.clear();
}

}
