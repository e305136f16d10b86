/*
 * Breaks text into lines by measured letter edges, and turns places in the text into x positions
 * and back. BreakIntoLines treats each paragraph between line feeds by itself, and UpdateLines
 * relies on that to measure only what an edit touched. Each line's begin counts from the start of
 * the whole text, so lines stay sorted by it, which the binary searches in LineOf and UpdateLines
 * need.
 */
#include "text_lines.h"

#include "platform/base/text.h"

namespace ui {
namespace {

// Japanese and Chinese lines end anywhere but before these.
constexpr std::u32string_view kNeverFirst = U"、。，．・：；！？ー」』）〕】";

bool IsIdeographic(char32_t letter)
{
    // Kana and fullwidth forms count too. Hangul syllables lie in the range left out, so Korean
    // words break at spaces.
    return letter > 0x3000 && letter < 0x10000 && !(letter >= 0xA000 && letter < 0xF900);
}

bool MayBreak(char32_t before, char32_t after)
{
    // In a run of spaces only the gap behind the last one will do, so no wrapped line starts with
    // a space.
    if (before == ' ')
        return after != ' ';
    return (IsIdeographic(before) || IsIdeographic(after)) && after != ' ' &&
        kNeverFirst.find(after) == std::u32string_view::npos;
}

// Where the line that starts at a letter ends. Spaces at its end may stand out.
size_t EndOfLine(std::u32string_view text, const std::vector<int>& edges, size_t begin, int width)
{
    // One letter is taken even when it is wider than the line; otherwise BreakIntoLines would
    // never get on.
    size_t end = begin + 1;
    while (end < text.size() && edges[end + 1] - edges[begin] <= width)
        end++;
    while (end < text.size() && text[end] == ' ')
        end++;
    // Goes back to the last gap that may break. For "ab cd" with room for four letters, end is 4,
    // the gap before "d" fails and the one before "c" returns 3. Without such a gap the word is
    // cut at end.
    for (size_t place = end; place > begin && end < text.size(); place--)
        if (MayBreak(text[place - 1], text[place]))
            return place;
    return end;
}

}

int TextLine::Width() const
{
    int width = 0;
    // A letter that runs leftwards has its end left of its begin, so both edges are compared.
    for (const TLetterSpan& letter : letters)
        width = std::max({width, letter.begin, letter.end});
    return width;
}

int TextLine::X(int place) const
{
    if (letters.empty())
        return 0;
    return place < End() ? letters[std::max(place - begin, 0)].begin : letters.back().end;
}

int TextLine::PlaceAt(int x) const
{
    x = std::clamp(x, 0, Width());
    auto const letter = std::ranges::find_if(letters, [&](const TLetterSpan& letter) {
        return std::min(letter.begin, letter.end) <= x && x <= std::max(letter.begin, letter.end);
    });
    if (letter == letters.end())
        return End();
    bool const behind = std::abs(x - letter->begin) >= std::abs(x - letter->end);
    return begin + static_cast<int>(letter - letters.begin()) + behind;
}

std::vector<TLetterSpan> TextLine::Pieces(int from, int to) const
{
    std::vector<TLetterSpan> pieces;
    for (int place = std::max(from, begin); place < std::min(to, End()); place++) {
        auto const [first, last] = std::minmax(letters[place - begin].begin, letters[place - begin].end);
        // Letters that touch grow one piece, to the right or, in leftward words, to the left.
        if (!pieces.empty() && pieces.back().end == first)
            pieces.back().end = last;
        else if (!pieces.empty() && pieces.back().begin == last)
            pieces.back().begin = first;
        else
            pieces.push_back({first, last});
    }
    return pieces;
}

std::vector<TextLine> BreakIntoLines(const TCanvas& canvas, std::u32string_view text, int width)
{
    std::vector<TextLine> lines;
    // The start may equal the size, so that an empty text gives one line and "a\n" gives a second,
    // empty one at place 2.
    for (size_t start = 0; start <= text.size();) {
        std::u32string_view const paragraph = text.substr(start, text.substr(start).find(U'\n'));
        std::vector<int> const edges = canvas.LetterPlaces(base::ToUtf8(paragraph));
        size_t begin = 0;
        do {
            size_t const end = width == kNoWrap || edges.back() - edges[begin] <= width
                ? paragraph.size()
                : EndOfLine(paragraph, edges, begin, width);
            lines.push_back({static_cast<int>(start + begin),
                canvas.LetterSpans(base::ToUtf8(paragraph.substr(begin, end - begin)))});
            begin = end;
        } while (begin < paragraph.size());
        start += paragraph.size() + 1;
    }
    return lines;
}

// The lines must come from the text before, broken at the same width, since those outside the
// change are kept with their letters.
void UpdateLines(std::vector<TextLine>& lines, const TCanvas& canvas, std::u32string_view before,
    std::u32string_view text, int width)
{
    size_t const same_before = std::ranges::mismatch(before, text).in2 - text.begin();
    // Keeps the common end from overlapping the common start: from "aa" to "aaa" the start takes 2
    // letters and leaves 0 for the end.
    size_t const rest = std::min(before.size(), text.size()) - same_before;
    size_t same_after = 0;
    while (same_after < rest && before[before.size() - same_after - 1] == text[text.size() - same_after - 1])
        same_after++;

    // Without a line feed before the change, npos + 1 wraps to 0, the start of the text.
    size_t const begin = text.substr(0, same_before).rfind(U'\n') + 1;
    size_t const end = std::min(text.find(U'\n', text.size() - same_after), text.size());
    int const growth = static_cast<int>(text.size()) - static_cast<int>(before.size());
    auto const first = std::ranges::lower_bound(lines, static_cast<int>(begin), {}, &TextLine::begin);
    // The old lines still count in the old text, so growth is taken off the new end before
    // searching.
    auto const last = std::ranges::upper_bound(lines, static_cast<int>(end) - growth, {}, &TextLine::begin);
    for (auto line = last; line != lines.end(); ++line)
        line->begin += growth;

    auto changed = BreakIntoLines(canvas, text.substr(begin, end - begin), width);
    for (TextLine& line : changed)
        line.begin += static_cast<int>(begin);
    lines.insert(lines.erase(first, last), std::move_iterator(changed.begin()), std::move_iterator(changed.end()));
}

int LineOf(const std::vector<TextLine>& lines, int place)
{
    auto const next = std::ranges::upper_bound(lines, place, {}, &TextLine::begin);
    // A place before the first line, or an empty list, gives 0.
    return std::max(static_cast<int>(next - lines.begin()) - 1, 0);
}

}
