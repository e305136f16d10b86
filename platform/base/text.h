#pragma once
// 8-bit text is UTF-8 and wide text UTF-16 everywhere in the suite; these turn one into the other.

#include <string>
#include <string_view>

namespace base {

// What is not well-formed becomes U+FFFD, so the result is always well-formed.
std::u16string ToUtf16(std::string_view text);
std::string ToUtf8(std::u16string_view text);
// One element for each letter (code point): for whoever counts letters all the time.
std::u32string ToUtf32(std::string_view text);
std::string ToUtf8(std::u32string_view letters);

// Steps over letters (code points): where the one at this place ends, and where the one before it begins. Never leaves
// the text.
size_t NextLetter(std::string_view text, size_t place);
size_t PreviousLetter(std::string_view text, size_t place);

// Case counts for the letters A to Z only, whatever the locale.
std::string LowerAscii(std::string_view text);
bool EqualIgnoringCase(std::string_view a, std::string_view b);

}
