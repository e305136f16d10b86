#pragma once

#include "key_frames.h"

#include "platform/media/data.h"

#include <deque>
#include <functional>
#include <queue>
#include <vector>

namespace media::files {

// The pictures of one track as they are encoded in the file, in the order in which a decoder takes them.
class PacketReader {
public:
    // Owns the input's position.
    PacketReader(Input& input, int stream) : input_(input), stream_(stream), key_frames_(input, stream) { }
    HRESULT Open();

    // To the key frame at or before that time.
    void Seek(double ms);
    double Position() const { return ahead_.empty() ? end_ : input_.ToMs(ahead_.front().packet->pts, stream_); }
    // Nothing at the end.
    HRESULT Read(ComPtr<IKIVCompressedVideoFrame>& frame);

private:
    struct Picture {
        PacketHandle packet;
        int32_t type;
    };

    void StartAt(double ms);
    bool ReadPacket();
    void Advance();
    void AddHeaders(PacketHandle& packet);
    int32_t TypeOf(const AVPacket& packet);
    double DecodingTime(double shown);

    Input& input_;
    int const stream_;
    KeyFrames key_frames_;
    Handle<AVBSFContext> filter_;
    std::vector<uint8_t> headers_; // the last that the stream had
    CodecHandle parsed_;
    Handle<AVCodecParserContext> parser_;
    std::deque<Picture> ahead_; // the first is the next, and has its time stamp
    double end_ = 0;
    std::priority_queue<double, std::vector<double>, std::greater<>> shown_; // later than what is decoded, ms
};

}
