#include "dst_wraper.h"

#include "codecs.h"
#include "errors.h"
#include "mpeg2_frame.h"

#include "platform/com/server.h"

#include <algorithm>
#include <cstring>

namespace vidoshift::UniversalConverter {
namespace {

constexpr double kMuxingBytesPerMs = 3.072;
// Sound this close to its picture is left as it is.
constexpr double kAlignedWithinMs = 5;

double BytesPerMs(double bitrate)
{
    return bitrate * 0.125 / 1000;
}

// The bit rate of uncompressed frames follows from their size.
double ComputeBitrate(const IKIVVideoFormat& format)
{
    int32_t const bits = BitsPerPixel(format);
    double const rate = format.FrameRate() > 0 ? format.FrameRate() : 1;
    return bits ? double(format.Width()) * format.Height() * bits * rate : format.Bitrate();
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
    video_bytes_per_ms_ = BytesPerMs(ComputeBitrate(*destination_.video));
    audio_.clear();
    for (auto& format : destination_.audio)
        audio_.push_back({.bytes_per_ms = BytesPerMs(format->Bitrate())});
    bool const disc =
        destination_.file_type == FileType::TransportStream || destination_.file_type == FileType::BluRayFolder;
    overhead_ = disc ? 1.1 : 1.01;
    if (compressed_input_)
        ChooseSplitMode();
    return true;
}

void CDstWraper::ChooseSplitMode()
{
    IKIVVideoFormat& format = *destination_.video;
    int32_t const codec = format.InternalCodecType() ? format.InternalCodecType() : FindCodec(format.FccHandler());
    cut_at_key_frames_ = codec != 0;
    renumber_references_ = codec == kRenumberedVideo;
    if (codec == kMpegVideo) {
        auto const mpeg = com::Query<IKIVMPEG2VideoFormat>(&format);
        cut_at_key_frames_ = renumber_references_ = mpeg && mpeg->Kind() == 2;
    }
}

int32_t CDstWraper::Open(std::vector<ComPtr<IVODUzuruFormat>> subpicture_formats)
{
    subpicture_formats_ = std::move(subpicture_formats);
    return ToErrorCode(OpenNextFile());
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

HRESULT CDstWraper::OpenNextFile()
{
    if (paths_.empty())
        return S_FALSE;
    int32_t const index = current_index_ + 1;
    auto const path = MakePath(index);
    if (!path) {
        // Everything further goes into the last file.
        destination_.max_file_size = 0;
        return S_OK;
    }

    if (writer_) {
        HRESULT const finished = Finish();
        if (finished != S_OK)
            return finished;
        finished_video_ += video_time_;
    }
    auto const writer = com::Create<CVideoFileWriter3>();
    if (!writer)
        return S_FALSE;
    writer->SetFileType(destination_.file_type);
    writer->SetCompressedVideo(compressed_input_);
    writer->SetVideoFormat(destination_.video.Get());
    writer->SetAudioFormats(destination_.audio);
    writer->SetDataFormats(subpicture_formats_);
    writer->SetXmlSetting(destination_.writer_settings);
    HRESULT const opened = writer->Open(*path);
    if (opened != S_OK)
        return opened;

    for (auto& track : audio_)
        track = {.bytes_per_ms = track.bytes_per_ms};
    video_time_ = 0;
    video_bytes_ = 0;
    first_frame_ = true;
    std::lock_guard lock(current_file_mutex_);
    writer_ = writer;
    current_index_ = index;
    current_path_ = *path;
    return S_OK;
}

double CDstWraper::EstimatedSize() const
{
    double bytes = compressed_input_ ? video_bytes_ : video_bytes_per_ms_ * video_time_;
    for (auto& track : audio_)
        bytes += track.bytes_per_ms * track.time;
    return (bytes + video_time_ * kMuxingBytesPerMs) * overhead_;
}

void CDstWraper::CountFrame(IVODUzuruData& frame)
{
    video_time_ += frame.Duration();
    if (!first_frame_)
        return;
    frame.SetDiscontinuity(true);
    first_time_stamp_ = frame.TimeStamp();
    first_frame_ = false;
}

HRESULT CDstWraper::WriteVideo(const ComPtr<IVODUzuruData>& frame)
{
    if (MayCut() && EstimatedSize() > destination_.max_file_size) {
        HRESULT const opened = OpenNextFile();
        if (opened != S_OK)
            return opened;
    }
    if (!writer_ || !frame)
        return S_FALSE;
    CountFrame(*frame);
    return writer_->WriteVideo(frame.Get());
}

HRESULT CDstWraper::WriteCompressedVideo(ComPtr<IKIVCompressedVideoFrame> frame, int64_t segment_size)
{
    if (!frame)
        return S_FALSE;
    if (MayCut() && video_bytes_ > 1) {
        double const coming = cut_at_key_frames_ ? frame->DataSize() : double(segment_size);
        bool const too_large = EstimatedSize() + coming > destination_.max_file_size;
        if (too_large && (!cut_at_key_frames_ || frame->KeyFrame())) {
            HRESULT const opened = OpenNextFile();
            if (opened != S_OK)
                return opened;
            if (renumber_references_) {
                first_reference_ = CMPEG2FrameWraper(*frame).TemporalReference();
                renumbering_ = first_reference_ != 0;
            }
        }
    }
    if (!writer_)
        return S_FALSE;
    if (renumbering_ && !Renumber(*frame, first_frame_))
        return S_OK;

    video_bytes_ += frame->DataSize();
    CountFrame(*frame);
    return writer_->WriteVideo(frame.Get());
}

// After a cut the first group counts from its key frame; pictures shown before that one belong to the file before.
// False for those.
bool CDstWraper::Renumber(IKIVCompressedVideoFrame& frame, bool first_of_file)
{
    if (frame.KeyFrame() && !first_of_file) {
        renumbering_ = false;
        return true;
    }
    CMPEG2FrameWraper picture(frame);
    int32_t const reference = picture.TemporalReference();
    if (reference < first_reference_)
        return false;
    picture.SetTemporalReference(reference - first_reference_);
    return true;
}

HRESULT CDstWraper::WriteAudio(int32_t track, ComPtr<IKIVAudioData> block)
{
    if (!writer_ || !block || track >= AudioTracksCount())
        return S_FALSE;
    if (audio_[track].unaligned) {
        block = Align(block);
        if (!block)
            return S_OK;
    }
    audio_[track].unaligned = false;
    audio_[track].time += block->Duration();
    return writer_->WriteAudio(track, block.Get());
}

// Fits a track's first block to the file's first frame: silence before it, or its beginning cut off. Nothing when it
// ends before the frame.
ComPtr<IKIVAudioData> CDstWraper::Align(const ComPtr<IKIVAudioData>& block) const
{
    double const start = first_time_stamp_;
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

HRESULT CDstWraper::WriteSubPicture(int32_t track, IVODUzuruData* data)
{
    return writer_ ? writer_->WriteData(track, data) : S_FALSE;
}

HRESULT CDstWraper::Finish()
{
    if (!writer_)
        return S_OK;
    HRESULT const finished = writer_->Finish();
    ReleaseWriter();
    return finished;
}

void CDstWraper::Abort()
{
    std::unique_lock lock(current_file_mutex_);
    auto const writer = writer_;
    lock.unlock();
    if (writer)
        writer->Abort();
}

void CDstWraper::ReleaseWriter()
{
    ComPtr<IVideoFileWriter3> released; // after the lock
    std::lock_guard lock(current_file_mutex_);
    std::swap(released, writer_);
}

void CDstWraper::Close()
{
    ReleaseWriter();
    destination_ = {};
    paths_.clear();
    subpicture_formats_.clear();
    audio_.clear();
    std::lock_guard lock(current_file_mutex_);
    current_index_ = -1;
    current_path_.clear();
}

int32_t CDstWraper::CurrentFileIndex() const
{
    std::lock_guard lock(current_file_mutex_);
    return current_index_;
}

std::string CDstWraper::CurrentFileName() const
{
    std::lock_guard lock(current_file_mutex_);
    return current_path_;
}

}
