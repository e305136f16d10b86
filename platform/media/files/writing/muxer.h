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
    ~Muxer();
    Muxer(const Muxer&) = delete;

    bool WantsGlobalHeader() const { return context_->oformat->flags & AVFMT_GLOBALHEADER; }
    // Everything is added before the start. Time stamps will count in the time base given here. Gives the stream's
    // number.
    int AddStream(const AVCodecParameters& parameters, AVRational time_base);
    void AddChapters(const std::vector<double>& begins_ms);

    HRESULT Start();
    HRESULT Write(int stream, const AVPacket& packet);
    HRESULT Finish();

private:
    struct FreeContext {
        void operator()(AVFormatContext* context) const { avformat_free_context(context); }
    };

    // The output's own error is more precise than FFmpeg's.
    HRESULT Result(int error) const;

    Output& output_;
    std::unique_ptr<AVFormatContext, FreeContext> context_;
    std::vector<AVRational> time_bases_;
    HRESULT output_result_ = S_OK;
};

}
