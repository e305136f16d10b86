#include "numbers.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <locale.h>
#include <stdlib.h>

namespace base {
namespace {

constexpr std::string_view kBlanks = " \t\n\r\v\f";

std::string_view WithoutBlanksAndPlus(std::string_view text)
{
    text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
    if (text.size() > 1 && text[0] == '+' && text[1] != '-')
        text.remove_prefix(1);
    return text;
}

template <class Int>
Int ReadLeadingInt(std::string_view text)
{
    text = WithoutBlanksAndPlus(text);
    Int value = 0;
    auto const result = std::from_chars(text.data(), text.data() + text.size(), value);
    if (result.ec == std::errc::result_out_of_range)
        return text[0] == '-' ? std::numeric_limits<Int>::min() : std::numeric_limits<Int>::max();
    return value;
}

// A number too large for a double becomes the largest one, a number too small becomes 0.
double OutOfRange(const std::string& number)
{
    static locale_t const plain = newlocale(LC_ALL_MASK, "C", nullptr);
    constexpr double kLargest = std::numeric_limits<double>::max();
    return std::clamp(strtod_l(number.c_str(), nullptr, plain), -kLargest, kLargest);
}

}

std::string ToText(double value)
{
    char buffer[32];
    return {buffer, std::to_chars(buffer, buffer + sizeof buffer, value).ptr};
}

std::string ToText(int64_t value)
{
    return std::to_string(value);
}

std::string ToFixed(double value, int decimals)
{
    std::string text(std::numeric_limits<double>::max_exponent10 + 4 + decimals, '\0');
    auto const end = std::to_chars(text.data(), text.data() + text.size(), value, std::chars_format::fixed, decimals);
    text.resize(end.ptr - text.data());
    return text;
}

double ReadDouble(std::string_view text)
{
    text = WithoutBlanksAndPlus(text);
    double value = 0;
    auto const result = std::from_chars(text.data(), text.data() + text.size(), value);
    if (result.ec == std::errc::result_out_of_range)
        return OutOfRange({text.data(), result.ptr});
    return std::isfinite(value) ? value : 0;
}

int32_t ReadInt(std::string_view text)
{
    return ReadLeadingInt<int32_t>(text);
}
int64_t ReadInt64(std::string_view text)
{
    return ReadLeadingInt<int64_t>(text);
}

std::vector<double> ReadDoubles(std::string_view text)
{
    std::vector<double> numbers;
    for (size_t begin = text.find_first_not_of(kBlanks); begin != text.npos;) {
        size_t const end = std::min(text.find_first_of(kBlanks, begin), text.size());
        numbers.push_back(ReadDouble(text.substr(begin, end - begin)));
        begin = text.find_first_not_of(kBlanks, end);
    }
    return numbers;
}

std::optional<double> ParseDouble(std::string_view text)
{
    double value = 0;
    auto const result = std::from_chars(text.data(), text.data() + text.size(), value);
    if (result.ec != std::errc() || result.ptr != text.data() + text.size() || !std::isfinite(value))
        return std::nullopt;
    return value;
}

std::optional<int32_t> ParseInt(std::string_view text)
{
    int32_t value = 0;
    auto const result = std::from_chars(text.data(), text.data() + text.size(), value);
    if (result.ec != std::errc() || result.ptr != text.data() + text.size())
        return std::nullopt;
    return value;
}

}
