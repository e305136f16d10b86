#pragma once

#include <array>
#include <compare>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

struct GUID {
    uint32_t data1 = 0;
    uint16_t data2 = 0;
    uint16_t data3 = 0;
    std::array<uint8_t, 8> data4{};

    constexpr auto operator<=>(const GUID&) const = default;
};

namespace com {

// "{XXXXXXXX-XXXX-XXXX-XXXX-XXXXXXXXXXXX}", the letters in either case. A mistake in a constant does not compile.
constexpr GUID ParseGuid(std::string_view text)
{
    size_t next = 0;
    auto literal = [&](char expected) {
        if (next >= text.size() || text[next++] != expected)
            throw "not a GUID";
    };
    auto hex = [&](int digits) {
        uint32_t value = 0;
        for (; digits > 0; digits--) {
            char const c = next < text.size() ? text[next++] : '?';
            uint32_t const digit = c >= '0' && c <= '9' ? c - '0'
                : c >= 'A' && c <= 'F'                  ? c - 'A' + 10
                : c >= 'a' && c <= 'f'                  ? c - 'a' + 10
                                                        : throw "not a GUID";
            value = value << 4 | digit;
        }
        return value;
    };

    GUID guid;
    literal('{');
    guid.data1 = hex(8);
    literal('-');
    guid.data2 = static_cast<uint16_t>(hex(4));
    literal('-');
    guid.data3 = static_cast<uint16_t>(hex(4));
    literal('-');
    for (size_t i = 0; i < guid.data4.size(); i++) {
        if (i == 2)
            literal('-');
        guid.data4[i] = static_cast<uint8_t>(hex(2));
    }
    literal('}');
    if (next != text.size())
        throw "not a GUID";
    return guid;
}

// In braces, with capital letters.
std::string ToText(const GUID& guid);

}

consteval GUID operator""_guid(const char* text, size_t length)
{
    return com::ParseGuid({text, length});
}
