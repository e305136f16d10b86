#pragma once
// Numbers in documents: always with a full stop, whatever the locale of the process.

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace base {

// The shortest text that reads back as the same number.
std::string ToText(double value);
std::string ToText(int64_t value);

// With so many digits after the full stop, rounded.
std::string ToFixed(double value, int decimals);

// Reads the number a text begins with, after leading blanks; no number reads as 0, one out of range as the nearest end.
double ReadDouble(std::string_view text);
int32_t ReadInt(std::string_view text);
int64_t ReadInt64(std::string_view text);
// The numbers of a list, with any blanks between and around them.
std::vector<double> ReadDoubles(std::string_view text);

// Takes the number a text begins with, and blanks before it, off the text; nothing when it begins with none. One out of
// range is the nearest end. T is int32_t, int64_t, uint64_t or double.
template <class T>
std::optional<T> TakeNumber(std::string_view& text);

// Reads a text that is a number from its first character to its last.
std::optional<double> ParseDouble(std::string_view text);
std::optional<int32_t> ParseInt(std::string_view text);

// What the user writes in place of the full stop, for fields in which people type numbers.
std::string DecimalSeparator();

}
