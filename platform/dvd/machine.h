#pragma once
// As much of a player's machine as home-made discs use to lead from one program chain to the next.

#include "ifo.h"

namespace dvd {

// Its registers are empty at first, as when nobody chose anything in a menu.
class Machine {
public:
    explicit Machine(const TitleSet& set) : set_(set) { }

    // The chain to which the commands before or behind one lead, counting from 1; 0 when they lead to none, or in a way
    // that is not known here.
    size_t RunBefore(size_t number);
    size_t RunAfter(size_t number);

private:
    struct Value {
        uint16_t number = 0;
        bool is_set = false; // by the commands that ran; what other registers hold is up to the menus
    };

    // Nothing when no link applies; when somebody has chosen, it is enough that none may apply.
    std::optional<size_t> Run(std::vector<Command> Pgc::* list, size_t number, size_t next = 0);
    // Whether a player that left a chain before its first picture gets back to it, as from an intro.
    bool ComesBack(size_t number, size_t detour) const;
    // Nothing when that is up to a menu.
    std::optional<bool> Applies(const Command& command);
    void Calculate(const Command& command);
    size_t Target(const Command& command, size_t number, bool has_played) const;

    Value Register(uint8_t number);
    // The two bytes at that place: a number, or that of a register.
    Value Operand(const Command& command, size_t place, bool is_register);

    const TitleSet& set_;
    std::array<Value, 16> registers_{};
    int steps_left_ = 0;
    bool has_guessed_ = false; // at a register of the system
    bool has_chosen_ = false; // somebody, in a menu: conditions that ask it may turn out either way
};

}
