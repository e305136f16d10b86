/*
 * Checks conversion between UTF-8 and UTF-16 and steps through text by letters, including bytes
 * that form no letter.
 */
#include "platform/base/text.h"

#include <gtest/gtest.h>

namespace base {

TEST(Text, GoesToUtf16AndBack)
{
    std::string const text = "Grüße, 写真 🎞";
    EXPECT_EQ(ToUtf16(text), u"Grüße, 写真 🎞");
    EXPECT_EQ(ToUtf8(ToUtf16(text)), text);
}

TEST(Text, ReplacesWhatIsNotWellFormed)
{
    // A sequence cut short gives one replacement character, as "\xE2\x82" does, while bytes that
    // can never begin or continue properly give one each.
    struct {
        std::string text;
        std::u16string expected;
    } const cases[] = {{"\xC0\x80", u"\uFFFD\uFFFD"}, {"a\xE2\x82", u"a\uFFFD"},
        {"\xED\xA0\x80", u"\uFFFD\uFFFD\uFFFD"},
        {"\xE2"
         "b",
            u"\uFFFDb"}};
    for (auto& c : cases)
        EXPECT_EQ(ToUtf16(c.text), c.expected);
    EXPECT_EQ(ToUtf8(std::u16string(1, 0xD800)), "\uFFFD");
}

TEST(Text, StepsOverLettersBothWays)
{
    // The "é" in front takes two bytes, so the letter starts at 2. A stray byte counts as a letter
    // of its own.
    for (std::string_view letter : {"a", "ü", "写", "🎞", "\x80", "\xFF"}) {
        std::string const text = "é" + std::string(letter) + "é";
        EXPECT_EQ(NextLetter(text, 2), 2 + letter.size()) << letter;
        EXPECT_EQ(PreviousLetter(text, 2 + letter.size()), 2) << letter;
    }
    // At either end of the text the position stays where it is.
    EXPECT_EQ(NextLetter("é", 2), 2);
    EXPECT_EQ(PreviousLetter("é", 0), 0);
}

}
