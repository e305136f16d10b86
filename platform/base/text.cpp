/*
 * Converts between UTF-8, UTF-16 and code points by taking one letter off the front and appending
 * it in the other form. ICU's macros do the decoding, and the functions that step through UTF-8
 * use them too. Case conversion works on single bytes and touches A to Z alone.
 */
#include "text.h"

#include <algorithm>
#include <cstdint>
#include <unicode/utf16.h>
#include <unicode/utf8.h>

namespace base {
namespace {

// Takes one letter off the front of a text that is not empty; what is not well-formed is U+FFFD.
char32_t TakeLetter(std::string_view& text)
{
    size_t end = 0;
    char32_t letter = 0;
    // Moves on by at least one byte even when the input is malformed, so loops that call this come
    // to an end.
    U8_NEXT_OR_FFFD(text.data(), end, text.size(), letter);
    text.remove_prefix(end);
    return letter;
}

char32_t TakeLetter(std::u16string_view& text)
{
    size_t end = 0;
    char32_t letter = 0;
    U16_NEXT_OR_FFFD(text.data(), end, text.size(), letter);
    text.remove_prefix(end);
    return letter;
}

void Append(std::string& text, char32_t letter)
{
    char bytes[U8_MAX_LENGTH];
    size_t length = 0;
    U8_APPEND_UNSAFE(bytes, length, letter);
    text.append(bytes, length);
}

void Append(std::u16string& text, char32_t letter)
{
    char16_t units[U16_MAX_LENGTH];
    size_t length = 0;
    U16_APPEND_UNSAFE(units, length, letter);
    text.append(units, length);
}

template <class To, class From>
To Convert(From text)
{
    To converted;
    // Just a first guess: the euro sign is one UTF-16 unit but three UTF-8 bytes.
    converted.reserve(text.size());
    while (!text.empty())
        Append(converted, TakeLetter(text));
    return converted;
}

char LowerAscii(char c)
{
    // Bytes of longer UTF-8 letters lie outside this range and stay as they are.
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c;
}

}

std::u16string ToUtf16(std::string_view text)
{
    return Convert<std::u16string>(text);
}

std::string ToUtf8(std::u16string_view text)
{
    return Convert<std::string>(text);
}

std::u32string ToUtf32(std::string_view text)
{
    std::u32string letters;
    // Enough in any case, since a letter takes at least one byte.
    letters.reserve(text.size());
    while (!text.empty())
        letters += TakeLetter(text);
    return letters;
}

std::string ToUtf8(std::u32string_view letters)
{
    std::string text;
    text.reserve(letters.size());
    for (char32_t letter : letters)
        Append(text, letter);
    return text;
}

size_t NextLetter(std::string_view text, size_t place)
{
    if (place >= text.size())
        return text.size();
    std::string_view rest = text.substr(place);
    TakeLetter(rest);
    return text.size() - rest.size();
}

size_t PreviousLetter(std::string_view text, size_t place)
{
    // A letter has at most so many bytes, and the function counts in 32 bits.
    place = std::min(place, text.size());
    // For "ab€" and place 5 the window starts at 1; the macro steps from 4 back to 1 within it,
    // and the result is 2. At place 0 it must not run, as it reads the byte before.
    size_t const before = place - std::min<size_t>(place, U8_MAX_LENGTH);
    int32_t letter = static_cast<int32_t>(place - before);
    if (letter > 0)
        U8_BACK_1(reinterpret_cast<const uint8_t*>(text.data()) + before, 0, letter);
    return before + letter;
}

std::string LowerAscii(std::string_view text)
{
    std::string lower(text);
    std::ranges::transform(lower, lower.begin(), [](char c) { return LowerAscii(c); });
    return lower;
}

bool EqualIgnoringCase(std::string_view a, std::string_view b)
{
    return std::ranges::equal(a, b, {}, [](char c) { return LowerAscii(c); }, [](char c) { return LowerAscii(c); });
}

}
