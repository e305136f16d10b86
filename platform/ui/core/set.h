/*
 * Keeps a set of enumerators as the bits of one 32-bit number, so that union, intersection and
 * difference are single bit operations and sets can be constants.
 */
#pragma once

#include <cstdint>
#include <initializer_list>

namespace ui {

// A set of enumerators.
template <class Item>
class Set {
public:
    constexpr Set() = default;
    // Not explicit, so a lone enumerator can stand where a set is expected.
    constexpr Set(Item item) : bits_(Bit(item)) { }
    constexpr Set(std::initializer_list<Item> items)
    {
        for (Item item : items)
            bits_ |= Bit(item);
    }

    constexpr bool Has(Item item) const { return bits_ & Bit(item); }
    constexpr bool Empty() const { return bits_ == 0; }
    constexpr void Put(Item item, bool in) { bits_ = in ? bits_ | Bit(item) : bits_ & ~Bit(item); }

    constexpr Set operator|(Set other) const { return FromBits(bits_ | other.bits_); }
    constexpr Set operator&(Set other) const { return FromBits(bits_ & other.bits_); }
    constexpr Set operator-(Set other) const { return FromBits(bits_ & ~other.bits_); }
    constexpr bool operator==(const Set&) const = default;

private:
    // Enumerator 3 becomes 8. The values must lie from 0 to 31, as a wider shift is undefined.
    static constexpr uint32_t Bit(Item item) { return 1u << static_cast<int>(item); }
    static constexpr Set FromBits(uint32_t bits)
    {
        Set set;
        set.bits_ = bits;
        return set;
    }

    uint32_t bits_ = 0;
};

}
