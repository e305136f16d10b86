#include "cut_off.h"

#include <array>
#include <bit>
#include <string_view>

extern "C" {
#include <libavutil/intreadwrite.h>
}

namespace media::files {
namespace {

template <size_t count>
std::array<uint8_t, count> BytesAt(Bytes& file, int64_t position)
{
    std::array<uint8_t, count> bytes{};
    file.Read(position, bytes);
    return bytes;
}

bool BeginsWith(std::span<const uint8_t> bytes, std::string_view mark)
{
    return std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()).starts_with(mark);
}

// Each of these tells how long the file should be; 0 when that is not known.

// Long films have several chunks of this kind.
int64_t SizeOfRiff(Bytes& file)
{
    constexpr uint32_t kUnknown = 0xFFFFFFFF;
    int64_t position = 0;
    while (position < file.Size()) {
        auto const head = BytesAt<8>(file, position);
        uint32_t const size = AV_RL32(&head[4]);
        if (!BeginsWith(head, "RIFF") || size == 0 || size == kUnknown)
            break;
        position += 8 + int64_t(size) + size % 2;
    }
    return position;
}

// The size of a Matroska element, behind its name. Its length is told by the zeros in front; all ones stand for a size
// that was not known.
struct ElementSize {
    int length;
    int64_t value;
};
ElementSize ReadElementSize(Bytes& file, int64_t position)
{
    auto const bytes = BytesAt<8>(file, position);
    int const length = std::countl_zero(bytes[0]) + 1;
    if (length > 8)
        return {1, 0};
    uint64_t const all = (uint64_t(1) << 7 * length) - 1;
    uint64_t const value = AV_RB64(bytes.data()) >> (64 - 8 * length) & all;
    return {length, value == all ? 0 : static_cast<int64_t>(value)};
}

int64_t SizeOfMatroska(Bytes& file)
{
    constexpr int kName = 4;
    auto const header = ReadElementSize(file, kName);
    int64_t const segment = kName + header.length + header.value;
    if (segment >= file.Size() || !BeginsWith(BytesAt<kName>(file, segment), "\x18\x53\x80\x67"))
        return 0;
    auto const size = ReadElementSize(file, segment + kName);
    return segment + kName + size.length + size.value;
}

// The size stands in one of the header's objects. Broadcasts have none.
int64_t SizeOfWindowsMedia(Bytes& file)
{
    constexpr std::string_view kFileProperties = "\xA1\xDC\xAB\x8C\x47\xA9\xCF\x11";
    constexpr int64_t kFirstObject = 30;
    constexpr int kMostObjects = 100;
    int64_t position = kFirstObject;
    for (int i = 0; i < kMostObjects && position < file.Size(); i++) {
        auto const object = BytesAt<92>(file, position);
        if (BeginsWith(object, kFileProperties)) {
            bool const is_broadcast = object[88] & 1;
            return is_broadcast ? 0 : static_cast<int64_t>(AV_RL64(&object[40]));
        }
        uint64_t const size = AV_RL64(&object[16]);
        if (size < 24 || size > uint64_t(file.Size()))
            return 0;
        position += static_cast<int64_t>(size);
    }
    return 0;
}

// The size of the sound stands in its first frame, which is silent. A tag with the song's name may come before it.
int64_t SizeOfMp3(Bytes& file)
{
    auto const tag = BytesAt<10>(file, 0);
    int64_t begin = 0;
    if (BeginsWith(tag, "ID3"))
        begin = int64_t(tag.size()) + (tag[6] << 21 | tag[7] << 14 | tag[8] << 7 | tag[9]);
    auto const frame = BytesAt<52>(file, begin);
    if (frame[0] != 0xFF || frame[1] < 0xE0)
        return 0;
    // Behind the frame's settings, which take more room in stereo and at high sample rates.
    for (size_t const place : {13, 21, 36}) {
        std::span const header = std::span(frame).subspan(place);
        bool const has_size = (header[7] & 3) == 3;
        if ((BeginsWith(header, "Xing") || BeginsWith(header, "Info")) && has_size)
            return begin + AV_RB32(&header[12]);
    }
    return 0;
}

}

bool IsCutOff(Bytes& file)
{
    // Some programs count a header twice.
    constexpr int64_t kHeader = 1024;
    struct {
        std::string_view mark;
        int64_t (*size)(Bytes&);
    } constexpr kKinds[] = {{"RIFF", SizeOfRiff}, {"\x1A\x45\xDF\xA3", SizeOfMatroska},
        {"\x30\x26\xB2\x75\x8E\x66\xCF\x11", SizeOfWindowsMedia}, {"ID3", SizeOfMp3}, {"\xFF", SizeOfMp3}};
    auto const begin = BytesAt<8>(file, 0);
    for (auto& kind : kKinds) {
        if (BeginsWith(begin, kind.mark))
            return kind.size(file) > file.Size() + kHeader;
    }
    return false;
}

}
