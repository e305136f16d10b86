#pragma once

#include "platform/media/files/ffmpeg/handles.h"

#include <vector>

namespace media::files {

// Streams for broadcast and DVD. They can be joined as they are, and their clock begins anew every 26.5 hours.
bool IsBroadcast(const AVFormatContext& file);

// Several recordings in one file, as "cat" and some recorders join them. Each has a clock of its own, which says
// nothing about the others; in the whole file each begins where the pictures of the one before it end. A pause in a
// recording is something else: its clock goes on, and so does the file.
//
// All times are milliseconds by the clock of the first recording.
class Recordings {
public:
    // Looks at the clock in several places, and closer where it does not go on with the file. `sound` is the stream
    // that is heard, or -1.
    void Find(AVFormatContext& file, int sound);
    bool AreSeveral() const { return parts_.size() > 1; }

    // Later recordings have pictures or sound of another kind than the first. They are not played.
    bool HasMore() const { return has_more_; }

    // Gives a packet that was just read its time in the whole file.
    void Place(AVPacket& packet, const AVStream& stream);
    // To the last packet that is decoded at that time or before; of any stream when that is -1.
    void Seek(AVFormatContext& file, int stream, double time) const;
    // A time shortly before the last one ends.
    double NearEnd() const { return near_end_; }

private:
    struct Part {
        int64_t position; // of its first byte
        double begin;
        double shift; // from its own clock
    };

    const Part& PartAt(int64_t position) const;

    std::vector<Part> parts_;
    std::vector<int64_t> positions_; // of the last packet of each stream that told its own
    double near_end_ = 0;
    bool has_more_ = false;
};

}
