#pragma once

#include "output.h"

#include "platform/media/files/ffmpeg/handles.h"

#include <vector>

namespace media::files {

// Interleaves encoded streams into one file.
class Muxer {
public:
    // `container` is FFmpeg's name of a kind of file. The output must outlive the muxer.
    Muxer(const char* container, Output& output);
    Muxer(const Muxer&) = delete;

    // Whether a stream of that codec can be read again from such a file. The colours count for uncompressed video.
    bool CanHold(AVCodecID codec, AVPixelFormat colors = AV_PIX_FMT_NONE) const;
    bool WantsGlobalHeader() const { return context_->oformat->flags & AVFMT_GLOBALHEADER; }
    // Everything is added before the start. Time stamps will count in the time base given here. Gives the stream's
    // number.
    int AddStream(const AVCodecParameters& parameters, AVRational time_base);
    // Those that the file turns out to be too short for are left out.
    void AddChapters(std::vector<double> begins_ms) { chapters_ = std::move(begins_ms); }

    HRESULT Start();
    HRESULT Write(int stream, const AVPacket& packet);
    HRESULT Finish();

private:
    struct FreeContext {
        void operator()(AVFormatContext* context) const { avformat_free_context(context); }
    };

    void WriteChapters(double end_ms);
    // The output's own error is more precise than FFmpeg's.
    HRESULT Result(int error) const;

    Output& output_;
    BytesHandle bytes_;
    std::unique_ptr<AVFormatContext, FreeContext> context_;
    std::vector<AVRational> time_bases_;
    std::vector<double> chapters_;
    double end_ = 0; // of what was written so far, ms
    HRESULT output_result_ = S_OK;
};

}
