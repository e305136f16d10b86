#include "machine.h"

#include <algorithm>

namespace dvd {
namespace {

// The upper half of a command's first byte. Those between jumps and calculations set sound, subtitles and the like.
enum : uint8_t { kControl = 0x00, kLink = 0x20, kJump = 0x30, kCalculate = 0x60, kCalculateWithNumber = 0x70 };

uint8_t KindOf(const Command& command)
{
    return command[0] & 0xF0;
}

bool IsCalculation(const Command& command)
{
    return KindOf(command) == kCalculate || KindOf(command) == kCalculateWithNumber;
}

bool Holds(int comparison, uint16_t value, uint16_t other)
{
    switch (comparison) {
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

// Whatever else a loop may wait for, it is not there.
constexpr int kMostSteps = 1000;

}

size_t Machine::RunBefore(size_t number)
{
    steps_left_ = kMostSteps;
    has_guessed_ = false;
    Machine chosen = *this;
    size_t const target = Run(&Pgc::before, number).value_or(0);
    auto const begins_there = [&](auto& chapters) { return !chapters.empty() && chapters[0].pgc == target; };
    if (std::ranges::none_of(set_.titles, begins_there))
        return target;
    // As a title of its own, that is not lost. A check of the player's region or language may lead to a warning.
    if (has_guessed_)
        return 0;
    // Some choice in a menu may play the title itself. If none is found in time, it only leads to others.
    chosen.has_chosen_ = true;
    bool const may_play = !chosen.Run(&Pgc::before, number) && chosen.steps_left_ > 0;
    return !may_play || ComesBack(number, target) ? target : 0;
}

size_t Machine::RunAfter(size_t number)
{
    steps_left_ = kMostSteps;
    return Run(&Pgc::after, number).value_or(set_.pgcs[number - 1].next);
}

std::optional<size_t> Machine::Run(std::vector<Command> Pgc::* list, size_t number, size_t next)
{
    constexpr uint8_t kGoTo = 1, kBreak = 2;
    auto const& commands = set_.pgcs[number - 1].*list;
    while (next < commands.size() && steps_left_ > 0) {
        const Command& command = commands[next++];
        uint8_t const kind = KindOf(command);
        steps_left_--;
        if (kind > kJump && kind < kCalculate)
            continue;
        auto const applies = Applies(command);
        if (!applies.value_or(true))
            continue;
        if (!applies.has_value()) {
            // Tries first what follows when it does not apply.
            auto const registers = registers_;
            if (!Run(list, number, next))
                return std::nullopt;
            registers_ = registers;
        }
        if (IsCalculation(command))
            Calculate(command);
        else if (kind == kLink || kind == kJump)
            return Target(command, number, list == &Pgc::after);
        else if (kind == kControl && (command[1] & 0x0F) == kGoTo)
            next = std::max<size_t>(command[7], 1) - 1;
        else if (kind == kControl && (command[1] & 0x0F) == kBreak)
            break;
    }
    return std::nullopt;
}

bool Machine::ComesBack(size_t number, size_t detour) const
{
    Machine player = *this;
    size_t chain = detour;
    for (size_t i = 0; i < set_.pgcs.size() && chain >= 1 && chain <= set_.pgcs.size() && chain != number; i++) {
        size_t const next = player.Run(&Pgc::before, chain).value_or(0);
        chain = next ? next : player.Run(&Pgc::after, chain).value_or(set_.pgcs[chain - 1].next);
    }
    // The way back may lead through a menu, but then the link is taken no more.
    player.steps_left_ = kMostSteps;
    return player.Run(&Pgc::before, number).value_or(0) == 0;
}

// Those of the system are not kept.
Machine::Value Machine::Register(uint8_t number)
{
    has_guessed_ |= number >= 0x80;
    return number < registers_.size() ? registers_[number] : Value{0, true};
}

Machine::Value Machine::Operand(const Command& command, size_t place, bool is_register)
{
    if (is_register)
        return Register(command[place + 1]);
    return {static_cast<uint16_t>(command[place] << 8 | command[place + 1]), true};
}

std::optional<bool> Machine::Applies(const Command& command)
{
    // What is compared lies in the bytes that the rest of the command leaves free.
    bool const is_jump = KindOf(command) == kJump, calculates = IsCalculation(command);
    Value const value = Register(command[is_jump ? 6 : calculates ? 2 : 3]);
    Value const other = is_jump ? Register(command[7]) : Operand(command, calculates ? 6 : 4, !(command[1] & 0x80));
    int const comparison = command[1] >> 4 & 7;
    if (has_chosen_ && comparison && !(value.is_set && other.is_set))
        return std::nullopt;
    return Holds(comparison, value.number, other.number);
}

void Machine::Calculate(const Command& command)
{
    auto& [value, is_set] = registers_[command[3] % registers_.size()];
    Value const operand = Operand(command, 4, KindOf(command) == kCalculate);
    int64_t const other = operand.number;
    auto const set = [&](int64_t result) { value = static_cast<uint16_t>(std::clamp<int64_t>(result, 0, 0xFFFF)); };
    constexpr uint8_t kCopy = 1;
    uint8_t const operation = command[0] & 0x0F;
    is_set = operand.is_set && (operation == kCopy || is_set);
    switch (operation) {
    case kCopy:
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

size_t Machine::Target(const Command& command, size_t number, bool has_played) const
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
        // Behind a film, a jump to a title before it plays all again.
        return has_played && target <= number ? 0 : target;
    }
    default:
        return 0;
    }
}

}
