#include "repeated_picture.h"

#include <algorithm>
#include <vector>

namespace media::files {
namespace {

class BitWriter {
public:
    void Put(uint32_t value, int bits)
    {
        for (int bit = bits - 1; bit >= 0; bit--) {
            if (used_ % 8 == 0)
                bytes_.push_back(0);
            bytes_.back() |= (value >> bit & 1) << (7 - used_ % 8);
            used_++;
        }
    }
    void StartCode(uint8_t code)
    {
        used_ = bytes_.size() * 8;
        Put(0x000001, 24);
        Put(code, 8);
    }
    const std::vector<uint8_t>& Bytes() const { return bytes_; }

private:
    std::vector<uint8_t> bytes_;
    size_t used_ = 0;
};

constexpr int kPredictedPicture = 2;

void PutPictureHeader(BitWriter& bits, const VideoCoding& coding, int32_t number)
{
    bits.StartCode(0x00);
    bits.Put(number, 10);
    bits.Put(kPredictedPicture, 3);
    bits.Put(0xFFFF, 16); // the decoder's buffer follows a variable rate
    bits.Put(0b0111'0, 5); // vectors as the extension says; nothing extra

    bits.StartCode(0xB5);
    bits.Put(0b1000, 4); // picture coding extension
    bits.Put(0x11FF, 16); // forward vectors of the shortest range, none backward
    bits.Put(0b00, 2); // 8 bits for the mean of a block
    bits.Put(0b11, 2); // a whole frame
    bits.Put(coding.interlace == kTopFieldFirst, 1);
    bits.Put(0b1, 1); // frame prediction only
    bits.Put(0b00000, 5);
    bits.Put(0b11'0, 3); // progressive chroma and frame
}

// A row of blocks needs its first and its last block written out. What lies between is skipped, and skipped blocks stay
// as they are; the codes can skip 33, 8 or 1 at a step.
void PutRow(BitWriter& bits, int32_t row, int32_t blocks)
{
    struct Step {
        int32_t blocks;
        uint32_t code;
        int length;
    };
    constexpr Step kSteps[] = {{33, 0b00000011000, 11}, {8, 0b0000111, 7}, {1, 0b1, 1}};
    constexpr uint32_t kNotMoved = 0b001'1'1; // predicted, no difference, vector (0, 0)

    bits.StartCode(uint8_t(row + 1));
    bits.Put(0b00001'0, 6); // any quantizer
    for (int32_t at = -1; at < blocks - 1;) {
        int32_t const left = at < 0 ? 1 : blocks - 1 - at;
        Step const& step = *std::ranges::find_if(kSteps, [&](const Step& step) { return step.blocks <= left; });
        bits.Put(step.code, step.length);
        bits.Put(kNotMoved, 5);
        at += step.blocks;
    }
}

}

EncodedPicture RepeatedPicture(const VideoCoding& coding, int32_t number)
{
    BitWriter bits;
    PutPictureHeader(bits, coding, number);
    for (int32_t row = 0; row < (coding.height + 15) / 16; row++)
        PutRow(bits, row, (coding.width + 15) / 16);

    PacketHandle packet = NewPacket();
    if (av_new_packet(packet.get(), static_cast<int>(bits.Bytes().size())) < 0)
        throw std::bad_alloc();
    std::copy(bits.Bytes().begin(), bits.Bytes().end(), packet->data);
    return {std::move(packet), kPredictedPicture, number};
}

}
