#pragma once
// As much of a player's machine as home-made discs use to lead from one program chain to the next.

#include "ifo.h"

namespace dvd {

// Its registers are empty at first, as when nobody chose anything in a menu.
class Machine {
public:
    explicit Machine(const TitleSet& set) : set_(set) { }

    // The chain that plays after one, counting from 1; 0 when the film ends there.
    size_t ChainAfter(size_t number);

private:
    bool Applies(const Command& command) const;
    void Calculate(const Command& command);
    size_t Target(const Command& command, size_t number) const;

    // Those of the system are not kept.
    uint16_t Register(uint8_t number) const { return number < registers_.size() ? registers_[number] : 0; }
    // A number in the command itself, or that of a register.
    uint16_t Operand(const Command& command, bool is_register) const;

    const TitleSet& set_;
    std::array<uint16_t, 16> registers_{};
};

}
