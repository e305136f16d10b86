#pragma once

#include "source_wraper.h"

#include <deque>

namespace vidoshift::UniversalConverter {

// One step of the output: a frame, a block of one audio track, or a piece of one sub-picture track.
struct Packet {
    enum class Kind { Video, Audio, SubPicture } kind;
    int32_t track;
    ComPtr<IVODUzuruData> data;
};

// Reads a composition from front to back in the order in which it is written: a frame, then each audio track up to the
// frame's end, then the sub-pictures.
class CompositionReader {
public:
    // What becomes of an output track for which the composition has no sound.
    enum class MissingTrack { StaysEmpty, IsAnError };

    CompositionReader(CSourceWraper& source, int32_t audio_tracks, int32_t sub_pictures, MissingTrack missing);

    // The next piece; nothing at the end or after a failure.
    std::optional<Packet> Next();
    ConversionError Error() const { return error_; }
    // Of the frames read so far, in ms.
    double VideoTime() const { return video_time_; }

private:
    void ReadPass();
    void ReadFrame();
    bool ReadTrack(int32_t number, AudioTrack& track);

    CSourceWraper& source_;
    std::vector<AudioTrack> tracks_;
    int32_t const sub_pictures_;
    MissingTrack const missing_;
    std::deque<Packet> ready_;
    double video_time_ = 0;
    bool video_done_ = false;
    bool done_ = false;
    ConversionError error_;
};

}
