#pragma once

#include "platform/media/data.h"

namespace vidoshift::UniversalConverter {

// How formats number the codecs MPEG-1 and 2.
inline constexpr int32_t kMpegVideo = 21;

// Reads and changes the temporal reference of a compressed MPEG picture: its place in its group, in display order.
class CMPEG2FrameWraper {
public:
    explicit CMPEG2FrameWraper(IVODUzuruData& frame);
    // -1 when the frame has no picture header.
    int32_t TemporalReference() const;
    void SetTemporalReference(int32_t value);

private:
    IVODUzuruData& frame_;
    // Of the ten bits in the buffer; 0 when there is no picture header.
    int32_t offset_ = 0;
};

}
