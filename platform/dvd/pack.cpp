/*
 * Reads and patches single sectors of a film, and builds one from nothing. Navigation packets are
 * looked up at fixed places, while the other functions walk over the sector's packets and see only
 * those with flags and time stamps. The search for groups of pictures builds on that walk. Changes
 * are made in place and nothing is kept between calls; a sector without the expected start codes
 * stays as it is or yields nothing.
 */
#include "pack.h"

#include <algorithm>

namespace dvd {
namespace {

constexpr size_t kHeadSize = 14;
// Of what stands in front of each packet: its start code, number and length.
constexpr size_t kPacketStart = 6;

// In the eighth byte of a packet.
constexpr uint8_t kHasTime = 0x80, kHasDecodingTime = 0x40;
// In the last byte of a group's header.
constexpr uint8_t kIsClosed = 0x40, kBrokenLink = 0x20;

// Padding and navigation packets have no flags behind their length, so the walk over packets must
// not pass them on.
enum PacketId : uint8_t { kPackStart = 0xBA, kPrivateStream1 = 0xBD, kPadding = 0xBE, kNavigation = 0xBF };

bool IsVideo(uint8_t id)
{
    return id >= 0xE0 && id <= 0xEF;
}
bool IsAudio(uint8_t id)
{
    return id >= 0xC0 && id <= 0xDF;
}

bool HasStartCode(std::span<const uint8_t> bytes)
{
    // Asks for four bytes though it compares three, so that callers may read the kind behind them
    // unchecked.
    return bytes.size() >= 4 && bytes[0] == 0 && bytes[1] == 0 && bytes[2] == 1;
}

// Calls the function with each packet that has a head of its own, in which flags and time stamps stand.
template <class Function>
void ForEachPacket(Pack pack, const Function& function)
{
    if (!HasStartCode(pack) || pack[3] != kPackStart)
        return;
    // The low three bits of byte 13 count the stuffing behind the head. The size is tested first,
    // as a subspan must not begin beyond the end.
    for (size_t at = kHeadSize + (pack[13] & 7); at + kPacketStart <= pack.size() && HasStartCode(pack.subspan(at));) {
        // The stored length counts only what follows it, so each step is at least 6 bytes and the
        // loop ends even when that length is 0.
        size_t const length = kPacketStart + (pack[at + 4] << 8 | pack[at + 5]);
        auto const packet = pack.subspan(at, std::min(length, pack.size() - at));
        // With 9 bytes there, functions may read the flags and the head's length in packet[6] to
        // packet[8] without a check.
        if ((packet[3] == kPrivateStream1 || IsVideo(packet[3]) || IsAudio(packet[3])) && packet.size() >= 9)
            function(packet);
        at += length;
    }
}

// Calls the function with each packet of pictures in which a group of them begins, and the group's flags.
template <class Function>
void ForEachGroup(Pack pack, const Function& function)
{
    ForEachPacket(pack, [&](auto packet) {
        constexpr uint8_t kGroup[] = {0, 0, 1, 0xB8};
        auto const group = std::ranges::search(packet, kGroup);
        // When nothing is found, the group is empty at the packet's end and the distance is 0. The
        // flags go on by reference, so a function can change them in the pack.
        if (IsVideo(packet[3]) && packet.end() - group.begin() >= 8)
            function(packet, group.begin()[7]);
    });
}

uint32_t NumberAt(Pack pack, size_t place)
{
    return uint32_t(pack[place]) << 24 | pack[place + 1] << 16 | pack[place + 2] << 8 | pack[place + 3];
}

// 33 bits, with a marker behind the third, the 18th and the last.
int64_t ReadStamp(const uint8_t* bytes)
{
    return int64_t(bytes[0] >> 1 & 7) << 30 | bytes[1] << 22 | (bytes[2] >> 1) << 15 | bytes[3] << 7 | bytes[4] >> 1;
}
void WriteStamp(uint8_t* bytes, int64_t stamp)
{
    // The upper half stays, as it tells which stamps follow. Bits above the 33rd are cut off, so
    // times wrap around, also below 0. With that half 0, 90000 is written as 1, 0, 5, 0xBF, 0x21.
    bytes[0] = static_cast<uint8_t>((bytes[0] & 0xF0) | (stamp >> 29 & 0x0E) | 1);
    bytes[1] = static_cast<uint8_t>(stamp >> 22);
    bytes[2] = static_cast<uint8_t>(stamp >> 14 | 1);
    bytes[3] = static_cast<uint8_t>(stamp >> 7);
    bytes[4] = static_cast<uint8_t>(stamp << 1 | 1);
}

}

std::optional<UnitTime> ReadUnitTime(Pack pack)
{
    constexpr size_t kPacket = 0x26;
    if (!HasStartCode(pack) || !HasStartCode(pack.subspan(kPacket)) || pack[kPacket + 3] != kNavigation)
        return std::nullopt;
    return UnitTime{NumberAt(pack, 0x39), NumberAt(pack, 0x3D)};
}

std::optional<InterleavedUnit> ReadInterleavedUnit(Pack pack)
{
    constexpr size_t kPacket = 0x400, kKind = 0x427;
    constexpr uint8_t kIsInterleaved = 0x40;
    if (!HasStartCode(pack.subspan(kPacket)) || pack[kPacket + 3] != kNavigation || !(pack[kKind] & kIsInterleaved))
        return std::nullopt;
    // The stored number is the distance to the last sector, so 9 means 10 sectors. In 64 bits the
    // largest one does not wrap to 0. A smaller distance to the next unit, such as 0, is raised to
    // the same 10.
    uint64_t const sectors = uint64_t(NumberAt(pack, kKind + 2)) + 1;
    return InterleavedUnit{sectors, std::max<uint64_t>(sectors, NumberAt(pack, kKind + 6))};
}

bool IsScrambled(Pack pack)
{
    bool scrambled = false;
    ForEachPacket(pack, [&](auto packet) { scrambled = scrambled || packet[6] & 0x30; });
    return scrambled;
}

void MoveClock(Pack pack, int64_t ticks)
{
    ForEachPacket(pack, [&](auto packet) {
        // The time of showing, and that of decoding behind it.
        for (auto [flag, place] : {std::pair{kHasTime, size_t(9)}, {kHasDecodingTime, 14}}) {
            if (packet[7] & flag && packet.size() >= place + 5)
                WriteStamp(&packet[place], ReadStamp(&packet[place]) + ticks);
        }
    });
}

void SetPictureShape(Pack pack, PictureShape shape)
{
    constexpr uint8_t kSequence = 0xB3;
    ForEachPacket(pack, [&](auto packet) {
        // The ninth byte counts the rest of the head: with 5 bytes for one stamp, the content
        // begins at 14.
        size_t const content = 9 + packet[8];
        if (!IsVideo(packet[3]) || packet.size() < content + 8)
            return;
        auto const sequence = packet.subspan(content);
        // The lower half is the frame rate and must stay: for 16:9, 0x24 becomes 0x34.
        if (HasStartCode(sequence) && sequence[3] == kSequence)
            sequence[7] = static_cast<uint8_t>(static_cast<uint8_t>(shape) << 4 | (sequence[7] & 0x0F));
    });
}

std::optional<PictureGroup> ReadPictureGroup(Pack pack)
{
    std::optional<PictureGroup> found;
    ForEachGroup(pack, [&](auto packet, uint8_t flags) {
        // The first group whose packet has a time wins; later ones in the pack do not replace it.
        if (!found && packet[7] & kHasTime)
            found = PictureGroup{!(flags & kIsClosed), ReadStamp(&packet[9])};
    });
    return found;
}

void MarkBrokenLink(Pack pack)
{
    ForEachGroup(pack, [](auto, uint8_t& flags) { flags |= kBrokenLink; });
}

std::array<uint8_t, kSectorSize> MakeOpeningPack(std::span<const uint8_t> subpicture_streams, int64_t time)
{
    std::array<uint8_t, kSectorSize> pack{0, 0, 1, kPackStart, 0x44, 0, 4, 0, 4, 1, 0, 0, 3, 0xF8};
    // Its length, where its commands begin, and these: at once, the last, stop showing, end.
    constexpr uint8_t kNothing[] = {0, 10, 0, 4, 0, 0, 0, 4, 2, 0xFF};
    constexpr uint8_t kHead[] = {0x81, 0x80, 5, 0x20, 0, 0, 0, 0};

    size_t at = kHeadSize;
    auto const begin = [&](uint8_t id, size_t length) {
        for (size_t const byte : {size_t(0), size_t(0), size_t(1), size_t(id), length >> 8, length & 0xFF})
            pack[at++] = static_cast<uint8_t>(byte);
    };
    for (uint8_t const stream : subpicture_streams) {
        // 8 bytes of head, the stream's number and 10 bytes of picture make 19, or 25 with the
        // packet's start. In a sector of 2048 bytes, no more than 81 streams leave room for the
        // start of the padding.
        begin(kPrivateStream1, std::size(kHead) + 1 + std::size(kNothing));
        std::ranges::copy(kHead, &pack[at]);
        WriteStamp(&pack[at + 3], time);
        at += std::size(kHead);
        pack[at++] = stream;
        std::ranges::copy(kNothing, &pack[at]);
        at += std::size(kNothing);
    }
    // This length is worked out before the start is written, so the 6 bytes of that start are
    // taken off here.
    begin(kPadding, pack.size() - at - kPacketStart);
    std::fill(pack.begin() + at, pack.end(), uint8_t(0xFF));
    return pack;
}

}
