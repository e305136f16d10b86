#include "machine.h"

#include <algorithm>

namespace dvd {
namespace {

// The upper half of a command's first byte.
enum : uint8_t { kControl = 0x00, kLink = 0x20, kJump = 0x30, kCalculate = 0x60, kCalculateWithNumber = 0x70 };

uint8_t KindOf(const Command& command)
{
    return command[0] & 0xF0;
}

}

size_t Machine::ChainAfter(size_t number)
{
    const Pgc& chain = set_.pgcs[number - 1];
    constexpr uint8_t kGoTo = 1;
    // Whatever else a loop may wait for, it is not there.
    constexpr int kMostSteps = 1000;
    size_t next = 0;
    for (int step = 0; step < kMostSteps && next < chain.after.size(); step++) {
        const Command& command = chain.after[next++];
        uint8_t const kind = KindOf(command);
        if (kind == kCalculate || kind == kCalculateWithNumber)
            Calculate(command);
        else if ((kind == kLink || kind == kJump) && Applies(command))
            return Target(command, number);
        else if (kind == kControl && (command[1] & 0x0F) == kGoTo && Applies(command))
            next = std::max<size_t>(command[7], 1) - 1;
    }
    return chain.next;
}

uint16_t Machine::Operand(const Command& command, bool is_register) const
{
    return is_register ? Register(command[5]) : static_cast<uint16_t>(command[4] << 8 | command[5]);
}

bool Machine::Applies(const Command& command) const
{
    bool const is_jump = KindOf(command) == kJump;
    uint16_t const value = Register(command[is_jump ? 6 : 3]);
    uint16_t const other = is_jump ? Register(command[7]) : Operand(command, !(command[1] & 0x80));
    switch (command[1] >> 4 & 7) {
    case 1:
        return value & other;
    case 2:
        return value == other;
    case 3:
        return value != other;
    case 4:
        return value >= other;
    case 5:
        return value > other;
    case 6:
        return value <= other;
    case 7:
        return value < other;
    default:
        return true;
    }
}

void Machine::Calculate(const Command& command)
{
    uint16_t& value = registers_[command[3] % registers_.size()];
    int64_t const other = Operand(command, KindOf(command) == kCalculate);
    auto const set = [&](int64_t result) { value = static_cast<uint16_t>(std::clamp<int64_t>(result, 0, 0xFFFF)); };
    switch (command[0] & 0x0F) {
    case 1:
        return set(other);
    case 3:
        return set(value + other);
    case 4:
        return set(value - other);
    case 5:
        return set(value * other);
    case 6:
        return set(other ? value / other : 0xFFFF);
    case 7:
        return set(other ? value % other : 0xFFFF);
    case 9:
        return set(value & other);
    case 10:
        return set(value | other);
    case 11:
        return set(value ^ other);
    }
}

size_t Machine::Target(const Command& command, size_t number) const
{
    enum { kLinkToPlace = 0x2001, kLinkToChain = 0x2004, kJumpToTitle = 0x3003 };
    constexpr uint8_t kNextChain = 10;
    switch (KindOf(command) << 8 | (command[1] & 0x0F)) {
    case kLinkToPlace:
        return command[7] == kNextChain ? set_.pgcs[number - 1].next : 0;
    case kLinkToChain:
        return command[6] << 8 | command[7];
    case kJumpToTitle: {
        size_t const title = command[5];
        bool const is_there = title >= 1 && title <= set_.titles.size() && !set_.titles[title - 1].empty();
        size_t const target = is_there ? set_.titles[title - 1][0].pgc : 0;
        // To a title before it, a film leads when all shall be played again.
        return target > number ? target : 0;
    }
    default:
        return 0;
    }
}

}
