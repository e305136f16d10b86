#pragma once

#include "feed.h"
#include "key_frames.h"
#include "picture_converter.h"

#include "platform/media/files/ffmpeg/deinterlace.h"
#include "platform/media/files/ffmpeg/picture_memory.h"
#include "platform/media/video_file.h"

#include <optional>

namespace media::files {

// The pictures of one track, in the order and at the times in which they are shown.
class VideoReader {
public:
    // Owns the input's position.
    VideoReader(Input& input, int stream);
    // 0 threads are as many as there are processors. A Seek must follow.
    HRESULT Open(int threads);

    // The next picture becomes the one that is shown at that time.
    void Seek(double ms, SeekMode mode);
    // The same; it only reads on.
    void SkipTo(double ms);
    // Leaves out the next pictures for as long as `is_over` says so, but never the last one.
    void Pass(const std::function<bool(double begin, double end)>& is_over);
    // When the next picture is shown.
    double Position() const { return next_ ? next_->begin : end_; }
    // Fitted into the format, if there is one. Pictures in fields stay so, or become whole ones. Nothing at the end.
    HRESULT Read(IKIVVideoFrameTransform* format, bool keeps_fields, ComPtr<IKIVUncompressedVideoFrame>& frame);

private:
    struct Picture {
        FrameHandle frame;
        double begin;
        double end;
    };

    int OpenDecoder(int threads);
    bool Decode(Picture& picture);
    void Advance();
    double EndOfLast() const;
    double Ahead() const;
    void StartAt(double stamp);
    void StartBefore(double ms);
    void GoToNearerKeyFrame(double ms);

    Input& input_;
    int const stream_;
    double const usual_length_; // ms
    KeyFrames key_frames_;
    PictureMemory picture_memory_;
    CodecHandle decoder_;
    Deinterlacer deinterlacer_;
    PictureConverter converter_;
    FrameHandle before_; // kept only when the next one is in fields
    std::optional<Picture> next_;
    std::optional<Picture> after_; // tells how long the next one lasts
    double end_ = 0;
    double delay_ = 0; // how much later than it is shown a picture is by the time stamps of the file
    bool has_stamps_ = false;
    Feed feed_{input_};
};

}
