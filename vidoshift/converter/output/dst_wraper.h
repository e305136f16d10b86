#pragma once
// Writes a conversion's output: one file, or several when they may not grow beyond a size.

#include "destination.h"
#include "errors.h"

#include "platform/media/video_file.h"

#include <functional>
#include <mutex>

namespace vidoshift::UniversalConverter {

class CDstWraper {
public:
    using FileOpened = std::function<void(const std::string& path)>;

    explicit CDstWraper(FileOpened on_file_opened = [](auto&) { }) : on_file_opened_(std::move(on_file_opened)) { }
    ~CDstWraper() { Close(); }

    // Frames will come compressed already; set before Init.
    void SetCompressedInput(bool value) { compressed_input_ = value; }
    // False for a destination that could not be read.
    bool Init(std::optional<Destination> destination);
    // Opens the first file.
    ConversionError Open(std::vector<ComPtr<IVODUzuruFormat>> subpicture_formats);

    // S_OK also for what belongs to no file and is left out. A failure may be told by a later call or by Finish.
    HRESULT WriteVideo(const ComPtr<IVODUzuruData>& frame);
    HRESULT WriteCompressedVideo(const ComPtr<IKIVCompressedVideoFrame>& frame);
    HRESULT WriteAudio(int32_t track, const ComPtr<IKIVAudioData>& block);
    HRESULT WriteSubPicture(int32_t track, const ComPtr<IVODUzuruData>& data);

    // Only after S_OK is the last file whole.
    HRESULT Finish();
    void Close();
    // May be called from another thread; writing and finishing then fail soon.
    void Abort();

    int32_t AudioTracksCount() const { return static_cast<int32_t>(destination_.audio.size()); }
    const IKIVVideoFormat& VideoFormat() const { return *destination_.video; }
    // Milliseconds of video that came so far.
    double VideoTime() const { return video_time_; }
    // A file of a split output, which stays whatever becomes of the rest. Also true after Close.
    bool HasFinishedPart() const { return has_finished_part_; }

private:
    struct Piece {
        enum class Kind { Video, Audio, SubPicture } kind;
        int32_t track;
        ComPtr<IVODUzuruData> data;
    };

    HRESULT OpenNextFile(double begin);
    HRESULT FinishFile();
    void ReleaseWriter();
    std::optional<std::string> MakePath(int32_t index) const;

    bool MayCut() const { return destination_.max_file_size > 1; }
    bool Fits(double encoded_bytes) const;
    bool IsFull();
    HRESULT WriteGroup();

    HRESULT Write(const Piece& piece);
    HRESULT WriteFrame(IVODUzuruData& frame);
    HRESULT WriteSound(int32_t track, ComPtr<IKIVAudioData> block);
    ComPtr<IKIVAudioData> Align(const ComPtr<IKIVAudioData>& block) const;

    FileOpened const on_file_opened_;
    Destination destination_;
    std::vector<std::string> paths_;
    int32_t files_ = 0;
    bool has_finished_part_ = false;
    std::vector<ComPtr<IVODUzuruFormat>> subpicture_formats_;
    bool compressed_input_ = false;
    double video_time_ = 0;

    double muxing_factor_ = 1;
    // Of the current file, in ms; nothing before its first frame.
    std::optional<double> first_time_stamp_;
    double file_time_ = 0;
    // How much of it was measured, and how large that is.
    double measured_time_ = 0;
    double measured_bytes_ = 0;
    // What it may grow by; 0 before its first pictures are encoded.
    double most_bytes_per_ms_ = 0;
    // The tracks whose first block still has to be fitted to the first frame.
    std::vector<bool> unaligned_;

    // A compressed group of pictures that is not complete yet, with the sound that came meanwhile.
    std::vector<Piece> group_;

    // Other threads abort the writer.
    std::mutex writer_mutex_;
    ComPtr<IVideoFileWriter3> writer_;
};

}
