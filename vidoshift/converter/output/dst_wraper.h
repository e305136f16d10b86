#pragma once
// Writes a conversion's output: one file, or several when they may not grow beyond a size.

#include "destination.h"

#include "platform/media/video_file.h"

#include <mutex>

namespace vidoshift::UniversalConverter {

class CDstWraper {
public:
    ~CDstWraper() { Close(); }

    // Frames will come compressed already; set before Init.
    void SetCompressedInput(bool value) { compressed_input_ = value; }
    // False for a destination that could not be read.
    bool Init(std::optional<Destination> destination);
    // Opens the first file; the answer is a converter error code.
    int32_t Open(std::vector<ComPtr<IVODUzuruFormat>> subpicture_formats);

    // S_OK also for a frame that belongs to no file and is skipped.
    HRESULT WriteVideo(const ComPtr<IVODUzuruData>& frame);
    // A file whose cuts cannot follow key frames is cut before a segment that would pass the size.
    HRESULT WriteCompressedVideo(ComPtr<IKIVCompressedVideoFrame> frame, int64_t segment_size);
    HRESULT WriteAudio(int32_t track, ComPtr<IKIVAudioData> block);
    HRESULT WriteSubPicture(int32_t track, IVODUzuruData* data);

    // Only after S_OK is the last file whole.
    HRESULT Finish();
    void Close();
    // May be called from another thread; writing and finishing then fail soon.
    void Abort();

    int32_t AudioTracksCount() const { return static_cast<int32_t>(destination_.audio.size()); }
    const IKIVVideoFormat& VideoFormat() const { return *destination_.video; }
    // Milliseconds of video written to all files.
    double VideoTime() const { return finished_video_ + video_time_; }

    // May be asked from another thread; -1 and the empty text before the first file.
    int32_t CurrentFileIndex() const;
    std::string CurrentFileName() const;

private:
    struct AudioTrack {
        double bytes_per_ms = 0;
        // What the current file holds, in ms.
        double time = 0;
        // Its first block still has to be fitted to the file's first frame.
        bool unaligned = true;
    };

    HRESULT OpenNextFile();
    void ReleaseWriter();
    std::optional<std::string> MakePath(int32_t index) const;
    bool MayCut() const { return destination_.max_file_size > 1; }
    double EstimatedSize() const;
    void CountFrame(IVODUzuruData& frame);
    void ChooseSplitMode();
    bool Renumber(IKIVCompressedVideoFrame& frame, bool first_of_file);
    ComPtr<IKIVAudioData> Align(const ComPtr<IKIVAudioData>& block) const;

    Destination destination_;
    std::vector<std::string> paths_;
    std::vector<ComPtr<IVODUzuruFormat>> subpicture_formats_;
    bool compressed_input_ = false;

    std::vector<AudioTrack> audio_;
    double video_bytes_per_ms_ = 0;
    double overhead_ = 1.01;
    double video_time_ = 0;
    double video_bytes_ = 0;
    double finished_video_ = 0;
    bool first_frame_ = true;
    double first_time_stamp_ = 0;

    bool cut_at_key_frames_ = false;
    bool renumber_references_ = false;
    int32_t first_reference_ = 0;
    bool renumbering_ = false;

    // Other threads look at what follows, and abort the writer.
    mutable std::mutex current_file_mutex_;
    ComPtr<IVideoFileWriter3> writer_;
    int32_t current_index_ = -1;
    std::string current_path_;
};

}
