#include "text.h"

#include <algorithm>
#include <cstdint>

namespace base {
namespace {

constexpr char32_t kReplacement = 0xFFFD;

bool IsContinuation(char c)
{
    return (static_cast<unsigned char>(c) & 0xC0) == 0x80;
}

// Takes one code point off the front of a text that is not empty.
char32_t TakeCodePoint(std::string_view& text)
{
    unsigned char const lead = text.front();
    text.remove_prefix(1);
    if (lead < 0x80)
        return lead;

    size_t const more = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : 1;
    if (lead < 0xC2 || lead > 0xF4)
        return kReplacement;

    char32_t code = lead & (0x3F >> more);
    for (size_t i = 0; i < more; i++) {
        if (i >= text.size() || !IsContinuation(text[i])) {
            text.remove_prefix(i);
            return kReplacement;
        }
        code = code << 6 | (text[i] & 0x3F);
    }
    text.remove_prefix(more);

    constexpr char32_t kSmallest[] = {0, 0x80, 0x800, 0x10000};
    bool const surrogate = code >= 0xD800 && code < 0xE000;
    return code < kSmallest[more] || code > 0x10FFFF || surrogate ? kReplacement : code;
}

void Append(std::string& text, char32_t code)
{
    if (code < 0x80) {
        text += static_cast<char>(code);
        return;
    }
    int const more = code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
    constexpr int kLead[] = {0, 0xC0, 0xE0, 0xF0};
    text += static_cast<char>(kLead[more] | code >> 6 * more);
    for (int i = more - 1; i >= 0; i--)
        text += static_cast<char>(0x80 | (code >> 6 * i & 0x3F));
}

char LowerAscii(char c)
{
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c;
}

}

std::u16string ToUtf16(std::string_view text)
{
    std::u16string wide;
    wide.reserve(text.size());
    while (!text.empty()) {
        char32_t const code = TakeCodePoint(text);
        if (code < 0x10000) {
            wide += static_cast<char16_t>(code);
        } else {
            wide += static_cast<char16_t>(0xD7C0 + (code >> 10));
            wide += static_cast<char16_t>(0xDC00 | (code & 0x3FF));
        }
    }
    return wide;
}

std::string ToUtf8(std::u16string_view text)
{
    std::string narrow;
    narrow.reserve(text.size());
    for (size_t i = 0; i < text.size(); i++) {
        char32_t code = text[i];
        bool const high = code >= 0xD800 && code < 0xDC00;
        bool const pair = high && i + 1 < text.size() && (text[i + 1] & 0xFC00) == 0xDC00;
        if (pair)
            code = 0x10000 + ((code & 0x3FF) << 10) + (text[++i] & 0x3FF);
        else if (code >= 0xD800 && code < 0xE000)
            code = kReplacement;
        Append(narrow, code);
    }
    return narrow;
}

std::u32string ToUtf32(std::string_view text)
{
    std::u32string letters;
    letters.reserve(text.size());
    while (!text.empty())
        letters += TakeCodePoint(text);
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
    TakeCodePoint(rest);
    return text.size() - rest.size();
}

size_t PreviousLetter(std::string_view text, size_t place)
{
    place = std::min(place, text.size());
    if (place == 0)
        return 0;
    // The start of a well-formed letter is at most four bytes back; other bytes are letters by themselves.
    for (size_t start = place - 1; place - start <= 4; start--) {
        if (!IsContinuation(text[start]))
            return NextLetter(text, start) == place ? start : place - 1;
        if (start == 0)
            break;
    }
    return place - 1;
}

std::string LowerAscii(std::string_view text)
{
    std::string lower(text);
    std::ranges::transform(lower, lower.begin(), [](char c) { return LowerAscii(c); });
    return lower;
}

bool EqualIgnoringCase(std::string_view a, std::string_view b)
{
    return std::ranges::equal(
        a, b, {}, [](char c) { return LowerAscii(c); }, [](char c) { return LowerAscii(c); });
}

}
