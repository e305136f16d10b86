/*
 * Finds the first picture header in a compressed frame and reads or overwrites, in place, the ten
 * bits that follow it.
 */
#include "mpeg2_frame.h"

#include <string_view>

namespace vidoshift::UniversalConverter {

CMPEG2FrameWraper::CMPEG2FrameWraper(IVODUzuruData& frame) : frame_(frame)
{
    using namespace std::string_view_literals;
    constexpr std::string_view kPictureStart = "\0\0\1\0"sv;
    // Keeps the subtraction below from wrapping around.
    if (frame.DataSize() < 6)
        return;
    std::string_view const bytes(reinterpret_cast<const char*>(frame.Data()), frame.DataSize());
    size_t const start = bytes.find(kPictureStart);
    if (start < bytes.size() - 6)
        offset_ = static_cast<int32_t>(start + kPictureStart.size());
}

int32_t CMPEG2FrameWraper::TemporalReference() const
{
    if (offset_ == 0)
        return -1;
    const uint8_t* const bits = frame_.Data() + offset_;
    // Eight bits, then the top two of the next byte: 0x01 0x40 gives 5.
    return bits[0] << 2 | bits[1] >> 6;
}

void CMPEG2FrameWraper::SetTemporalReference(int32_t value)
{
    if (offset_ == 0)
        return;
    uint8_t* const bits = frame_.Buffer() + offset_;
    bits[0] = static_cast<uint8_t>(value >> 2);
    // The lower six bits belong to other fields and must stay.
    bits[1] = static_cast<uint8_t>((bits[1] & 0x3F) | (value & 3) << 6);
}

}
