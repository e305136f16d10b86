#pragma once

#include "input.h"

namespace media::files {

// Finds the pictures of a track from which it can be decoded. Containers often mark the wrong ones, so the pictures
// themselves decide wherever a decoder would go on from any of them.
//
// All times are those that the file gives its packets, also where the pictures are shown earlier.
class KeyFrames {
public:
    // Moves the input.
    KeyFrames(Input& input, int stream) : input_(input), stream_(stream) { }
    HRESULT Open();

    // To the last key frame before that time that the container knows, or to any picture if it knows too few.
    void Seek(double ms);
    // As the input does; the packet is marked as a key frame only if it is one.
    HRESULT Read(AVPacket& packet);
    // Reads on to a picture from which decoding works; false if there is none.
    bool ReadKeyFrame(AVPacket& packet);

    // Starts a reader at the last key frame of that time or before. `start` seeks to a place, reads on to a key frame
    // and answers the time of that.
    void StartBefore(double ms, const std::function<double(double place)>& start);

private:
    bool SeemsToLackMarks(double found, double ms) const;
    double Find(double before);

    Input& input_;
    int const stream_;
    // Leaves out all but key frames. Nothing where the decoder of the pictures waits for one by itself.
    CodecHandle judge_;
    bool is_key_frame_ = false;
    bool from_beginning_ = false;
    // The container marks only few of them, or none.
    bool lacks_marks_ = false;
};

}
