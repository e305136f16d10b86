/*
 * Finds start codes in a compressed MPEG picture and reads or patches the bits behind them. On top
 * of that, StreamStart decides which pictures to keep when a stream is entered in its middle. The
 * first picture handed to it must be the key frame, whose time and number become the reference for
 * the rest of its group. The next key frame ends that phase, and from then on pictures pass
 * unchanged.
 */
#include "mpeg2_frame.h"

#include <algorithm>
#include <array>

namespace vidoshift {
namespace {

constexpr uint8_t kPicture = 0x00;
constexpr uint8_t kSequence = 0xB3;
constexpr uint8_t kExtension = 0xB5;
constexpr uint8_t kGroup = 0xB8;

// Where the content of the first header of a kind begins, which has at least so many bytes; 0 when there is none.
int32_t FindHeader(const IVODUzuruData& frame, uint8_t kind, int32_t least)
{
    std::array const start{uint8_t(0), uint8_t(0), uint8_t(1), kind};
    const uint8_t* const end = frame.Data() + frame.DataSize();
    const uint8_t* const found = std::search(frame.Data(), end, start.begin(), start.end());
    // When nothing is found the search gives the end, so the distance is 0 and fails the test.
    // Content begins at offset 4 at the earliest, which leaves 0 free to mean none.
    return end - found >= std::ssize(start) + least ? int32_t(found - frame.Data() + std::ssize(start)) : 0;
}

}

int32_t CMPEG2FrameWraper::TemporalReference() const
{
    int32_t const header = FindHeader(frame_, kPicture, 2);
    const uint8_t* const bits = frame_.Data() + header;
    // The number has ten bits: eight in the first byte and two at the top of the second. Bytes
    // 0x02 and 0x40 give 2 * 4 + 1 = 9.
    return header == 0 ? -1 : bits[0] << 2 | bits[1] >> 6;
}

void CMPEG2FrameWraper::SetTemporalReference(int32_t value)
{
    int32_t const header = FindHeader(frame_, kPicture, 2);
    if (header == 0)
        return;
    uint8_t* const bits = frame_.Buffer() + header;
    bits[0] = static_cast<uint8_t>(value >> 2);
    // The low six bits belong to the fields that follow and must survive.
    bits[1] = static_cast<uint8_t>((bits[1] & 0x3F) | (value & 3) << 6);
}

bool CMPEG2FrameWraper::BeginsClosedGroup() const
{
    int32_t const header = FindHeader(frame_, kGroup, 4);
    // The flag follows 25 bits of time code, so it is the second highest bit of the fourth byte.
    return header != 0 && frame_.Data()[header + 3] & 0x40;
}

bool CMPEG2FrameWraper::BeginsMainProfile() const
{
    int32_t const sequence = FindHeader(frame_, kSequence, 8);
    int32_t const extension = FindHeader(frame_, kExtension, 2);
    if (sequence == 0 || extension == 0)
        return false;
    const uint8_t* const bits = frame_.Data() + extension;
    // Only a sequence extension has kind 1. Bytes 0x14 and 0x82 give kind 1, profile 4, level 8
    // and colors 1, which is accepted.
    int const kind = bits[0] >> 4, profile = bits[0] & 15, level = bits[1] >> 4, colors = bits[1] >> 1 & 3;
    // The simple profile and the low level lie within the main ones.
    return kind == 1 && (profile == 4 || profile == 5) && (level == 8 || level == 10) && colors == 1;
}

bool StreamStart::Take(IKIVCompressedVideoFrame& picture)
{
    if (place_ == Place::Before) {
        place_ = Place::FirstGroup;
        begin_ = picture.TimeStamp();
        CMPEG2FrameWraper const frame(picture);
        // With 0 nothing is left out or renumbered, as in a closed group, where no picture needs
        // the group before.
        first_number_ = is_numbered_ && !frame.BeginsClosedGroup() ? frame.TemporalReference() : 0;
    } else if (picture.KeyFrame()) {
        place_ = Place::Behind;
    }
    if (place_ == Place::Behind)
        return true;
    return is_numbered_ ? CountFromKeyFrame(picture) : picture.TimeStamp() >= begin_;
}

bool StreamStart::CountFromKeyFrame(IKIVCompressedVideoFrame& picture)
{
    if (first_number_ <= 0)
        return true;
    CMPEG2FrameWraper frame(picture);
    // If the key frame has number 2, it becomes 0 itself, pictures 0 and 1 come out negative and
    // are left out, and 5 becomes 3. The new number is written into the caller's picture.
    int32_t const number = frame.TemporalReference() - first_number_;
    if (number >= 0)
        frame.SetTemporalReference(number);
    return number >= 0;
}

}
