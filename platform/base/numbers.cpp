/*
 * Turns numbers into text and back with std::to_chars and std::from_chars, which ignore the
 * locale. The forgiving readers meet in TakeNumber, which skips blanks and a plus, brings numbers
 * out of range to the nearest end and cuts what it read off the text. ParseDouble and ParseInt
 * call from_chars directly and so refuse blanks, a plus and numbers out of range. DecimalSeparator
 * alone asks for the user's locale, through ICU.
 */
#include "numbers.h"

#include "free_by.h"
#include "text.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <locale.h>
#include <stdlib.h>
#include <unicode/unum.h>

namespace base {
namespace {

constexpr std::string_view kBlanks = " \t\n\r\v\f";

std::string_view WithoutBlanks(std::string_view text)
{
    // For a text of blanks only the search gives npos, with which substr would throw; min turns
    // that into an empty rest.
    return text.substr(std::min(text.find_first_not_of(kBlanks), text.size()));
}

std::string_view WithoutBlanksAndPlus(std::string_view text)
{
    text = WithoutBlanks(text);
    // from_chars knows no plus: "+5" becomes "5", while "+-5" stays and is no number.
    if (text.size() > 1 && text[0] == '+' && text[1] != '-')
        text.remove_prefix(1);
    return text;
}

// A number too large for a double becomes the largest one, a number too small becomes 0.
double NearestEnd(double, const std::string& number)
{
    static locale_t const plain = newlocale(LC_ALL_MASK, "C", nullptr);
    constexpr double kLargest = std::numeric_limits<double>::max();
    // 1e999 gives infinity here, which clamp brings to the largest double.
    return std::clamp(strtod_l(number.c_str(), nullptr, plain), -kLargest, kLargest);
}

template <class Int>
Int NearestEnd(Int, const std::string& number)
{
    return number[0] == '-' ? std::numeric_limits<Int>::min() : std::numeric_limits<Int>::max();
}

template <class T>
T ReadNumber(std::string_view text)
{
    return TakeNumber<T>(text).value_or(T());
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
    // The longest double has 309 digits before the full stop; with a sign, the stop and the
    // decimals that makes 311 + decimals, within the 312 + decimals reserved.
    std::string text(std::numeric_limits<double>::max_exponent10 + 4 + decimals, '\0');
    auto const end = std::to_chars(text.data(), text.data() + text.size(), value, std::chars_format::fixed, decimals);
    text.resize(end.ptr - text.data());
    return text;
}

template <class T>
std::optional<T> TakeNumber(std::string_view& text)
{
    std::string_view const number = WithoutBlanksAndPlus(text);
    T value = 0;
    auto const result = std::from_chars(number.data(), number.data() + number.size(), value);
    if (result.ec == std::errc::invalid_argument)
        return std::nullopt;
    if (result.ec == std::errc::result_out_of_range)
        value = NearestEnd(value, {number.data(), result.ptr});
    if constexpr (std::is_floating_point_v<T>) {
        // from_chars also reads "inf" and "nan"; these count as no number, and the text stays
        // whole.
        if (!std::isfinite(value))
            return std::nullopt;
    }
    text = {result.ptr, number.data() + number.size()};
    return value;
}
// The template is defined in this file, so other files can link only to the types listed here.
template std::optional<int32_t> TakeNumber(std::string_view&);
template std::optional<int64_t> TakeNumber(std::string_view&);
template std::optional<uint64_t> TakeNumber(std::string_view&);
template std::optional<double> TakeNumber(std::string_view&);

double ReadDouble(std::string_view text)
{
    return ReadNumber<double>(text);
}
int32_t ReadInt(std::string_view text)
{
    return ReadNumber<int32_t>(text);
}
int64_t ReadInt64(std::string_view text)
{
    return ReadNumber<int64_t>(text);
}

std::vector<double> ReadDoubles(std::string_view text)
{
    std::vector<double> values;
    for (text = WithoutBlanks(text); !text.empty(); text = WithoutBlanks(text)) {
        auto const word = text.substr(0, text.find_first_of(kBlanks));
        // Each word gives one value: "12px" gives 12 and "abc" gives 0.
        values.push_back(ReadDouble(word));
        text.remove_prefix(word.size());
    }
    return values;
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

std::string DecimalSeparator()
{
    const char* locale = "";
    // The last one set wins, so LC_ALL outranks LC_NUMERIC, which outranks LANG; an empty variable
    // counts as unset.
    for (const char* name : {"LANG", "LC_NUMERIC", "LC_ALL"})
        if (const char* const value = getenv(name); value && *value)
            locale = value;
    UErrorCode error = U_ZERO_ERROR;
    std::unique_ptr<UNumberFormat, FreeBy<unum_close>> const format(
        unum_open(UNUM_DECIMAL, nullptr, 0, locale, nullptr, &error));
    char16_t separator[8];
    // ICU calls do nothing once error holds a failure, so one test at the end covers both.
    int const length =
        unum_getSymbol(format.get(), UNUM_DECIMAL_SEPARATOR_SYMBOL, separator, std::size(separator), &error);
    return U_FAILURE(error) ? "." : ToUtf8({separator, static_cast<size_t>(length)});
}

}
