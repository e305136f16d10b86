/*
 * Turns an RTF document into words with fixed places and draws those that are in sight. Reader
 * goes through the bytes once, obeys control words, drops groups that hold no text and gathers the
 * bytes of a word. At the end of a word they are converted to UTF-8, measured and placed. Since
 * places depend on the font and width of the canvas given to Read, drawing needs the same font,
 * and a change of either needs another Read.
 */
#include "rtf_parser.h"

#include "platform/base/files.h"
#include "platform/base/free_by.h"

#include <iconv.h>

#include <algorithm>
#include <memory>

namespace common {
namespace {

// Where each line begins, and the space kept free at its right end.
constexpr int kMargin = 4;

// What follows a backslash.
enum Kind {
    kKnown, // says how things look, which is left out here
    kCharacter,
    kSkipped, // the rest of its group is no text
    kBytes,
    kByte,
    kOptional // a group that begins with an unknown word may be skipped
};
struct Keyword {
    std::string_view name;
    Kind kind = kKnown;
    char character = 0;
};

// Names stand without the backslash and must match exactly, case included. A word that is not
// listed is passed over, and its group is skipped only if it was marked as optional.
constexpr Keyword kKeywords[] = {{"b"}, {"u"}, {"i"}, {"li"}, {"ri"}, {"fi"}, {"cols"}, {"sbknone"}, {"sbkcol"},
    {"sbkeven"}, {"sbkodd"}, {"sbkpage"}, {"pgnx"}, {"pgny"}, {"pgndec"}, {"pgnucrm"}, {"pgnlcrm"}, {"pgnucltr"},
    {"pgnlcltr"}, {"qc"}, {"ql"}, {"qr"}, {"qj"}, {"paperw"}, {"paperh"}, {"margl"}, {"margr"}, {"margt"}, {"margb"},
    {"pgnstart"}, {"facingp"}, {"landscape"}, {"par", kCharacter, '\n'}, {"\n", kCharacter, '\n'},
    {"\r", kCharacter, '\n'}, {"line", kCharacter, '\n'}, {"tab", kCharacter, '\t'}, {"~", kCharacter, ' '},
    {"ldblquote", kCharacter, '"'}, {"rdblquote", kCharacter, '"'}, {"lquote", kCharacter, '\''},
    {"rquote", kCharacter, '\''}, {"endash", kCharacter, '-'}, {"emdash", kCharacter, '-'}, {"_", kCharacter, '-'},
    {"bullet", kCharacter, '*'}, {"{", kCharacter, '{'}, {"}", kCharacter, '}'}, {"\\", kCharacter, '\\'},
    {"bin", kBytes}, {"'", kByte}, {"*", kOptional}, {"author", kSkipped}, {"buptim", kSkipped}, {"colortbl", kSkipped},
    {"comment", kSkipped}, {"creatim", kSkipped}, {"doccomm", kSkipped}, {"fonttbl", kSkipped}, {"footer", kSkipped},
    {"footerf", kSkipped}, {"footerl", kSkipped}, {"footerr", kSkipped}, {"footnote", kSkipped}, {"ftncn", kSkipped},
    {"ftnsep", kSkipped}, {"ftnsepc", kSkipped}, {"header", kSkipped}, {"headerf", kSkipped}, {"headerl", kSkipped},
    {"headerr", kSkipped}, {"info", kSkipped}, {"keywords", kSkipped}, {"operator", kSkipped}, {"pict", kSkipped},
    {"printim", kSkipped}, {"private1", kSkipped}, {"revtim", kSkipped}, {"rxe", kSkipped}, {"stylesheet", kSkipped},
    {"subject", kSkipped}, {"tc", kSkipped}, {"title", kSkipped}, {"txe", kSkipped}, {"xe", kSkipped}};

// The code page of a font's character set; western unless known.
const char* CodePage(int charset)
{
    constexpr std::pair<int, const char*> kPages[] = {{128, "CP932"}, {129, "CP949"}, {134, "CP936"}, {136, "CP950"},
        {161, "CP1253"}, {162, "CP1254"}, {163, "CP1258"}, {177, "CP1255"}, {178, "CP1256"}, {186, "CP1257"},
        {204, "CP1251"}, {222, "CP874"}, {238, "CP1250"}};
    auto const page = std::ranges::find(kPages, charset, &std::pair<int, const char*>::first);
    return page == std::end(kPages) ? "CP1252" : page->second;
}

// What has no meaning there becomes a question mark.
std::string ToUtf8(std::string bytes, int charset)
{
    // ASCII is the same in UTF-8 and needs no converter.
    if (std::ranges::all_of(bytes, [](char c) { return c > 0; }))
        return bytes;
    std::unique_ptr<void, base::FreeBy<iconv_close>> const converter(iconv_open("UTF-8", CodePage(charset)));
    // No UTF-8 character is longer than four bytes, so there is room even if each byte becomes
    // one.
    std::string text(bytes.size() * 4, '\0');
    char *from = bytes.data(), *to = text.data();
    size_t left = bytes.size(), room = text.size();
    // On an error iconv has moved the pointers and counts up to the byte it could not convert.
    // That byte is replaced and the conversion goes on behind it.
    while (left > 0 && iconv(converter.get(), &from, &left, &to, &room) == size_t(-1)) {
        from++, left--;
        *to++ = '?', room--;
    }
    text.resize(text.size() - room);
    return text;
}

bool IsLetter(char c)
{
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}

bool IsDigit(char c)
{
    return c >= '0' && c <= '9';
}

int HexDigit(char c)
{
    constexpr std::string_view kDigits = "0123456789abcdef";
    // Setting bit 0x20 makes a letter small, so E and e both give 14.
    size_t const digit = kDigits.find(IsLetter(c) ? c | 0x20 : c);
    return digit == kDigits.npos ? -1 : static_cast<int>(digit);
}

}

// One pass over one document. It writes straight into the words and the height of the parser, so a
// pass that fails leaves them half filled; Read clears them then.
class RFTParser::Reader {
public:
    Reader(std::string_view document, const TCanvas& canvas, RFTParser& text)
        : rest_(document)
        , canvas_(canvas)
        , text_(text)
        , line_height_(canvas.TextHeight("L"))
    {
    }

    Result Run()
    {
        // Line ends in the file are no text, only control words make lines. The first result other
        // than prDone ends the pass, and groups still open at the end count as an error.
        while (!rest_.empty()) {
            char const c = Next();
            Result result = prDone;
            if (c == '\\')
                result = ReadControl();
            else if (c == '{')
                groups_.push_back(skipping_);
            else if (c == '}')
                result = EndGroup();
            else if (c != '\r' && c != '\n')
                Put(c);
            if (result != prDone)
                return result;
        }
        EndText();
        return groups_.empty() ? prDone : prNotClosed;
    }

private:
    char Next()
    {
        char const c = rest_.front();
        rest_.remove_prefix(1);
        return c;
    }

    template <class Test>
    std::string_view TakeWhile(Test test)
    {
        auto const end = std::ranges::find_if_not(rest_, test);
        std::string_view const taken = rest_.substr(0, end - rest_.begin());
        rest_.remove_prefix(taken.size());
        return taken;
    }

    Result EndGroup()
    {
        if (groups_.empty())
            return prNotOpened;
        // A group skipped by a word inside it ends here, and the text goes on as it was before the
        // group began.
        skipping_ = groups_.back();
        groups_.pop_back();
        return prDone;
    }

    Result ReadControl()
    {
        if (rest_.empty())
            return prCutOff;
        // A control is either one sign or a run of letters with an optional number. In
        // \fcharset204 the word is fcharset and the parameter 204. One blank behind it belongs to
        // the control and is not text. The sign of a number is dropped, and large numbers stop at
        // INT32_MAX.
        std::string_view word = rest_.substr(0, 1);
        int64_t parameter = 0;
        if (IsLetter(rest_.front())) {
            word = TakeWhile(IsLetter);
            if (rest_ == "-")
                return prCutOff;
            if (rest_.starts_with('-'))
                rest_.remove_prefix(1);
            for (char digit : TakeWhile(IsDigit))
                parameter = std::min<int64_t>(parameter * 10 + digit - '0', INT32_MAX);
            if (rest_.starts_with(' '))
                rest_.remove_prefix(1);
        } else
            rest_.remove_prefix(1);
        // The last font decides for the whole text.
        if (word == "fcharset" && parameter != 0)
            charset_ = static_cast<int>(parameter);
        return Obey(word, parameter);
    }

    Result Obey(std::string_view word, int64_t parameter)
    {
        // The mark of \* holds for the next control only. In {\*\foo text} the unknown foo makes
        // the rest of the group skipped, while a listed word there is obeyed as usual.
        bool const optional = std::exchange(optional_, false);
        auto const keyword = std::ranges::find(kKeywords, word, &Keyword::name);
        if (keyword == std::end(kKeywords)) {
            skipping_ |= optional;
            return prDone;
        }
        switch (keyword->kind) {
        case kKnown:
            break;
        case kCharacter:
            Put(keyword->character);
            break;
        case kSkipped:
            skipping_ = true;
            break;
        case kBytes:
            // Taken one by one without a look at their meaning, so a brace or backslash among
            // these bytes opens or ends nothing.
            for (; parameter > 0 && !rest_.empty(); parameter--)
                Put(Next());
            break;
        case kByte:
            // In skipped text the two digits stay unread; they pass through Put, which drops them,
            // and bad ones do no harm.
            return skipping_ ? prDone : ReadByte();
        case kOptional:
            optional_ = !skipping_;
        }
        return prDone;
    }

    Result ReadByte()
    {
        if (rest_.size() < 2)
            return prCutOff;
        // High is read before low, as declarations run from left to right: \'e4 gives 14 * 16 + 4
        // = 228. The byte joins the word unconverted, so that the halves of a two-byte character
        // meet before ToUtf8.
        int const high = HexDigit(Next()), low = HexDigit(Next());
        if (high < 0 || low < 0)
            return prBadByte;
        Put(static_cast<char>(high * 16 + low));
        return prDone;
    }

    // Words end at blanks and lines. Each further blank or line begins a new line.
    void Put(char c)
    {
        if (skipping_)
            return;
        if (c != ' ' && c != '\n') {
            word_ += c;
            return;
        }
        // After "a" and two blanks, the first blank ends the word and the second finds none, so it
        // begins a new line.
        if (word_.empty())
            return BreakLine();
        EndWord(c == ' ');
        if (c == '\n')
            BreakLine();
    }

    void EndWord(bool blank)
    {
        if (blank)
            word_ += ' ';
        // Uses the character set known by now, so a font table has to come before the text it
        // describes.
        std::string text = ToUtf8(std::exchange(word_, {}), charset_);
        int const width = canvas_.TextWidth(text);
        // In a width of 200, a word of 46 at x 150 no longer fits, since the margin brings it to
        // 200. Words are never split, even when one is wider than a line.
        if (x_ + width + kMargin >= canvas_.Clip().Width())
            BreakLine();
        // The height so far is also the y of the current line. It never shrinks, which keeps the
        // words sorted by y as Draw needs them.
        text_.words_.push_back({{x_, text_.height_}, std::move(text)});
        x_ += width;
    }

    void EndText()
    {
        if (!word_.empty())
            EndWord(false);
        // A last line with words on it counts towards the height too.
        if (x_ > kMargin)
            BreakLine();
    }

    void BreakLine()
    {
        x_ = kMargin;
        text_.height_ += line_height_;
    }

    std::string_view rest_;
    const TCanvas& canvas_;
    RFTParser& text_;
    int const line_height_;
    std::vector<bool> groups_; // whether what is around each open group is skipped
    bool skipping_ = false;
    bool optional_ = false;
    // Set even inside the skipped font table; a 0 in the document leaves it unchanged.
    int charset_ = 0;
    std::string word_;
    int x_ = kMargin;
};

RFTParser::Result RFTParser::Read(std::string_view document, const TCanvas& canvas)
{
    *this = {};
    // On failure nothing of the document remains, so Draw then shows no text.
    Result const result = Reader(document, canvas, *this).Run();
    if (result != prDone)
        *this = {};
    return result;
}

void RFTParser::Draw(TCanvas& canvas, int top) const
{
    TRect const seen = canvas.Clip().Moved(0, top);
    int const line_height = canvas.TextHeight("L");
    // Finds the first word in sight by halving. With lines of 16 and top 40, the lines at 0 and 16
    // are passed over and the one at 32 is drawn at -8, partly visible.
    auto word =
        std::ranges::partition_point(words_, [&](const Word& word) { return word.place.y + line_height <= seen.top; });
    for (; word != words_.end() && word->place.y < seen.bottom; ++word)
        canvas.TextOut(word->place.x, word->place.y - top, word->text);
}

// Gives the height of the text after drawing it, -1 if it has no lines, or the result that stopped
// the reading.
int RFTParser::Parse(const std::string& file_name, TCanvas& canvas)
{
    auto const document = base::ReadFile(file_name);
    if (!document)
        return prNoFile;
    if (Result const result = Read(*document, canvas); result != prDone)
        return result;
    Draw(canvas);
    return height_ > 0 ? height_ : -1;
}

}
