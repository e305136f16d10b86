#pragma once

#include "input.h"

namespace media::files {

// Gives the packets of one stream to its decoder, and notices what is missing on the way.
class Feed {
public:
    explicit Feed(Input& input) : input_(input) { }

    // Begins anew with that packet; nothing at the end.
    void Start(PacketHandle first);
    // Reads as far as the decoder needs to give a frame; nothing at the end. What is damaged is left out, and pictures
    // are noted.
    FrameHandle Decode(AVCodecContext& decoder);

    // The decoder has got the last packet.
    bool HasEnded() const { return has_ended_; }
    // Nothing useful came out of the last packet, as where a recording was stopped.
    bool EndsUnfinished() const { return ends_unfinished_; }

private:
    bool EndsAnywhere() const;
    bool IsHoleBehind(const AVPacket& packet);
    bool SoundGoesOn(double begin, double end);
    int Checked(AVCodecContext& decoder, int answer);
    void SendNext(AVCodecContext& decoder);

    Input& input_;
    std::unique_ptr<Input> sound_; // the same recording, once its pictures have paused
    PacketHandle next_; // waits until it is known whether another follows; nothing at the end
    bool has_ended_ = false;
    bool may_be_unfinished_ = false; // the last packet
    bool ends_unfinished_ = false;
    // Of the last packet that told them.
    int64_t position_ = 0;
    int64_t time_ = AV_NOPTS_VALUE; // of decoding
};

}
