/*
 * Measures a text once on the canvas, then cuts it by comparing the places where its letters
 * begin. The three ClipString functions share Measured: one shortens a single line with dots, one
 * breaks a text into lines and leaves the last to the first function, and one counts lines without
 * making them. A cut takes at least one letter, so a narrow width cannot stall the loops.
 */
#include "clip_string.h"

#include "platform/base/text.h"

namespace KIVUTILS {
namespace {

// A text and how far each of its letters begins from the left.
struct Measured {
    Measured(std::string_view text, const ui::TCanvas& canvas)
        : letters(base::ToUtf32(text))
        , places(canvas.LetterPlaces(text))
    {
    }
    int Length() const { return static_cast<int>(letters.size()); }
    int Width(int begin, int end) const { return places[end] - places[begin]; }
    std::string Part(int begin, int end) const { return base::ToUtf8(letters.substr(begin, end - begin)); }
    // How far a part from a letter on may reach, in letters; at least one.
    int EndOfPart(int begin, int width) const
    {
        // The first place beyond the limit, less one, is the last boundary that fits. With places
        // 0, 6, 12, 18 and a width of 13, index 3 is beyond, so the part ends at 2.
        auto const end = std::upper_bound(places.begin() + begin, places.end(), places[begin] + width);
        return std::max(static_cast<int>(end - places.begin()) - 1, std::min(begin + 1, Length()));
    }

    std::u32string letters;
    std::vector<int> places;
};

}

std::string ClipString(std::string_view text, const ui::TCanvas& canvas, int width)
{
    Measured const measured(text, canvas);
    int const length = measured.Length();
    if (length == 0 || measured.Width(0, length) <= width)
        return std::string(text);
    for (std::string_view dots : {"...", "..", "."}) {
        int const room = width - canvas.TextWidth(dots);
        // Fewer dots are tried when not even one letter fits beside three, so they follow the
        // first letter alone.
        int const end = dots.size() == 3 ? measured.EndOfPart(0, room) : 1;
        if (measured.Width(0, end) <= room)
            return measured.Part(0, end).append(dots);
    }
    return measured.Part(0, 1);
}

void ClipString(ui::TStringList& lines, std::string_view text, const ui::TCanvas& canvas, int width, int most_lines)
{
    Measured const measured(text, canvas);
    int begin = 0;
    int behind_space = 0; // of this line
    for (int i = 0; i < measured.Length(); i++) {
        // At 10 per letter and a width of 40, "ab cd" overflows at i = 4. With behind_space at 3,
        // "ab" is added without its space and the next line begins at "cd". The test i > begin
        // keeps a letter that is too wide from making an empty line.
        if (measured.Width(begin, i + 1) > width && i > begin) {
            bool const has_space = behind_space > begin;
            int const end = has_space ? behind_space : i;
            lines.Add(measured.Part(begin, end - has_space));
            begin = end;
            if (lines.Count() == most_lines - 1)
                break;
        }
        if (measured.letters[i] == ' ')
            behind_space = i + 1;
    }
    if (begin < measured.Length())
        lines.Add(ClipString(measured.Part(begin, measured.Length()), canvas, width));
}

int ClipString(std::string_view text, const ui::TCanvas& canvas, int width, int most_lines)
{
    Measured const measured(text, canvas);
    if (measured.Width(0, measured.Length()) <= width || canvas.TextWidth("W") > width)
        return 1;
    int count = 0;
    int begin = 0;
    // The count is at least 1 when it is compared, so a most_lines of 0 or less never ends the
    // loop.
    do {
        begin = measured.EndOfPart(begin, width);
        count++;
    } while (begin < measured.Length() && count != most_lines);
    return count;
}

}
