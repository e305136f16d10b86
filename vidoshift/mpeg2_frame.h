#pragma once

#include "platform/media/data.h"
#include "platform/media/formats.h"

namespace vidoshift {

// Looks into a compressed MPEG picture.
class CMPEG2FrameWraper {
public:
    explicit CMPEG2FrameWraper(IVODUzuruData& frame) : frame_(frame) { }
    // Its place in its group, in display order; -1 when the frame has no picture header.
    int32_t TemporalReference() const;
    void SetTemporalReference(int32_t value);
    // Whether the group that begins with this picture refers to nothing before it.
    bool BeginsClosedGroup() const;
    // Whether a sequence begins with this picture that is of the main profile, at most at its main level: colours of
    // half the size in both directions, and pictures as television has them.
    bool BeginsMainProfile() const;

private:
    IVODUzuruData& frame_;
};

// A stream that begins in the middle of another one. Some pictures of its first group may be shown before the key frame
// and refer to the group before: they are left out. Those of MPEG-1 and 2 are numbered, and count from the key frame.
class StreamStart {
public:
    // A CodecType.
    explicit StreamStart(int32_t codec) : is_numbered_(codec == media::kMpegVideo) { }

    // Takes the pictures as they are decoded, from the key frame on; false for one that is left out.
    bool Take(IKIVCompressedVideoFrame& picture);

private:
    bool CountFromKeyFrame(IKIVCompressedVideoFrame& picture);

    bool is_numbered_;
    enum class Place { Before, FirstGroup, Behind } place_ = Place::Before;
    double begin_ = 0;
    int32_t first_number_ = 0;
};

}
