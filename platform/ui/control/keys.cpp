#include "keys.h"

#include "platform/base/text.h"

namespace ui {
namespace {

// Of the alphabets in which captions are written.
char32_t Lower(char32_t letter)
{
    bool const latin = (letter >= 'A' && letter <= 'Z') || (letter >= 0xC0 && letter < 0xDF && letter != 0xD7);
    bool const cyrillic = letter >= 0x410 && letter < 0x430;
    return latin || cyrillic ? letter + 0x20 : letter;
}

}

bool IsMarked(std::string_view caption, std::string_view letter)
{
    std::u32string const wanted = base::ToUtf32(letter);
    std::u32string const text = base::ToUtf32(caption);
    for (size_t i = 0; i + 1 < text.size(); i++)
        if (text[i] == '&' && text[++i] != '&')
            return wanted.size() == 1 && Lower(text[i]) == Lower(wanted[0]);
    return false;
}

}
