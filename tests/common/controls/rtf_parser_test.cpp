/*
 * Reads small RTF documents and checks the number of lines, the picture, the error and the state
 * in which the parser is left. The fixture's canvas measures the text for a width of 200 pixels,
 * and Picture() draws it on a second one. At the end documents with random damage go through the
 * fuzzer's entry function.
 */
#include "common/controls/rtf_parser.h"
#include "platform/base/files.h"

#include <gmock/gmock.h>

#include <random>

// It aborts the process when it finds something wrong and returns 0 otherwise, so a caller has no
// result to check.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size);

namespace common {
namespace {

class RtfParser : public testing::Test {
protected:
    // The height in lines.
    int Lines(std::string_view document)
    {
        EXPECT_EQ(parser.Read(document, canvas), RFTParser::prDone) << document;
        return parser.Height() / canvas.TextHeight("L");
    }
    TBitmap Picture(std::string_view document)
    {
        EXPECT_EQ(parser.Read(document, canvas), RFTParser::prDone) << document;
        TBitmap drawn(kWidth, 60);
        TCanvas target(drawn);
        // The lines were broken by the widths of this font, so they must be drawn with it.
        target.Font = canvas.Font;
        parser.Draw(target);
        return drawn;
    }

    static constexpr int kWidth = 200;
    TBitmap picture{kWidth, 1};
    TCanvas canvas{picture};
    RFTParser parser;
};

TEST_F(RtfParser, BreaksTextIntoLines)
{
    // Two spaces in a row begin a new line, while a raw line end inside a word counts for nothing.
    // Text without a final \par still makes a line.
    struct {
        const char* document;
        int lines;
    } const cases[] = {
        {"{\\rtf1 Hello world\\par}", 1},
        {"{\\rtf1 Hello world}", 1},
        {"{\\rtf1 Hello world }", 1},
        {"{\\rtf1 Hello\\line world}", 2},
        {"{\\rtf1 Hello\\par\\par world\\par}", 3},
        {"{\\rtf1 Hello  world\\par}", 2},
        {"{\\rtf1 Hel\r\nlo\\par}", 1},
        {"{\\rtf1 These words are too many to find room on one line\\par}", 2},
        {"", 0},
    };
    for (auto& c : cases)
        EXPECT_EQ(Lines(c.document), c.lines) << c.document;
}

TEST_F(RtfParser, ShowsOnlyTheText)
{
    // \bin3 takes the next three bytes as they are, so the brace and the backslash among them open
    // and escape nothing.
    struct {
        const char* document;
        const char* plain;
    } const cases[] = {
        {"{{\\fonttbl{\\f0 Arial;}}a\\b b\\b0 c\\par}", "{abc\\par}"},
        {"{{\\*\\generator Word;}abc\\par}", "{abc\\par}"}, {"{{\\*\\b abc}\\par}", "{abc\\par}"},
        {"{\\{\\\\\\}\\par}", "{\\'7b\\'5C\\'7d\\par}"}, {"{\\bin3 {\\}a\\par}", "{\\{\\\\\\}a\\par}"},
        {"{Hello world}", "{Hello world\\par}"}, {"{Don\\rquote t\\par}", "{Don't\\par}"},
        {"{a\\endash b\\emdash c\\_d\\par}", "{a-b-c-d\\par}"}, {"{a\\~b\\par}", "{a b\\par}"},
        {"{\\ldblquote a\\rdblquote\\par}", "{\"a\"\\par}"}, {"{\\u1234?\\par}", "{?\\par}"},
        {"{caf\\'e9\\par}", "{caf\xE9\\par}"},
        {"{{\\fonttbl{\\f0\\fcharset204 A;}}\\'c4\\par}", "{{\\fonttbl{\\f0\\fcharset161 A;}}\\'d7\\par}"}, // Д and Χ
    };
    // The last case is the opposite of the others: its two charsets read the bytes as different
    // letters, so the pictures must differ. New cases go before it.
    for (auto& c : cases)
        EXPECT_EQ(Picture(c.document) == Picture(c.plain), &c != std::end(cases) - 1) << c.document;
    // Without this, a parser that draws nothing would pass the cases that expect equal pictures.
    EXPECT_NE(Picture("{a\\par}"), Picture("{b\\par}"));
}

TEST_F(RtfParser, SaysWhatIsWrongAndGoesOn)
{
    struct {
        const char* document;
        RFTParser::Result result;
    } const cases[] = {
        {"{text \\par}}", RFTParser::prNotOpened},
        {"{text \\par", RFTParser::prNotClosed},
        {"{text \\'4g}", RFTParser::prBadByte},
        {"{text \\'4", RFTParser::prCutOff},
        {"{text \\", RFTParser::prCutOff},
        {"{text \\li-", RFTParser::prCutOff},
    };
    for (auto& c : cases) {
        EXPECT_EQ(parser.Read(c.document, canvas), c.result) << c.document;
        EXPECT_EQ(parser.Height(), 0) << c.document;
        // The same parser reads on, so nothing of the failed document may be left in it.
        EXPECT_EQ(Lines("{Hello\\par}"), 1) << "after " << c.document;
    }
}

TEST_F(RtfParser, ReadsFiles)
{
    base::TempFolder const folder;
    std::string const file = folder.Location() / "text.rtf";
    // The result is the height of the text or a code: 8 while the file does not exist, -1 when it
    // has no text.
    EXPECT_EQ(parser.Parse(file, canvas), 8);
    base::ReplaceFile(file, "{\\rtf1 Hello\\par}");
    EXPECT_EQ(parser.Parse(file, canvas), canvas.TextHeight("L"));
    base::ReplaceFile(file, "{\\rtf1}");
    EXPECT_EQ(parser.Parse(file, canvas), -1);
}

TEST(Documents, HarmNobodyWhenDamaged)
{
    // A fixed seed and a plain remainder give the same documents on each run and platform; the
    // results of the standard distributions differ between libraries.
    std::mt19937 random(1);
    std::string const pieces[] = {"{", "}", "\\", "\\'", "\\'e9", "\\bin", "\\bin99999999999999999999 ", "\\*", "\\par",
        "\\fcharset128 ", "\\fcharset204 ", "\\fcharset-2147483648 ", "\\pict", " ", "\n", "\r", "-", "word", "\x81",
        "\xff", std::string(1, '\0'), "\\u-1 ", "\\tab "};
    auto const below = [&](size_t count) { return random() % count; };
    for (int round = 0; round < 300; round++) {
        std::string document = "{\\rtf1{\\fonttbl{\\f0\\fcharset128 A;}}Hello \\'82\\'a0 {\\*\\x y}\\par world\\par}";
        for (size_t changes = 1 + below(20); changes > 0; changes--) {
            // Changes insert or overwrite but never remove, so the size cannot become 0, by which
            // no remainder can be taken.
            size_t const place = below(document.size());
            if (below(2))
                document.insert(place, pieces[below(std::size(pieces))]);
            else
                document[place] = static_cast<char>(below(256));
        }
        LLVMFuzzerTestOneInput(reinterpret_cast<const uint8_t*>(document.data()), document.size());
    }
}

}
}
