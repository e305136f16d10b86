#pragma once

#include "input.h"

#include "platform/media/data.h"

namespace media::files {

// The pictures of one track as they are encoded in the file, in the order in which a decoder takes them.
class PacketReader {
public:
    // Owns the input's position.
    PacketReader(Input& input, int stream) : input_(input), stream_(stream) { }
    HRESULT Open();

    // To the key frame at or before that time.
    void Seek(double ms);
    double Position() const { return next_ ? input_.ToMs(next_->pts, stream_) : end_; }
    // Nothing at the end.
    HRESULT Read(ComPtr<IKIVCompressedVideoFrame>& frame);

private:
    struct CloseParser {
        void operator()(AVCodecParserContext* parser) const { av_parser_close(parser); }
    };

    void Advance();
    int32_t TypeOf(const AVPacket& packet);

    Input& input_;
    int const stream_;
    Handle<AVBSFContext> filter_;
    CodecHandle parsed_;
    std::unique_ptr<AVCodecParserContext, CloseParser> parser_;
    PacketHandle next_;
    double end_ = 0;
};

}
