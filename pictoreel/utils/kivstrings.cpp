#include "kivstrings.h"

#include "platform/base/numbers.h"

#include <algorithm>

namespace KIVUTILS {
namespace {

// What stands between the quotes that a text begins with, doubled ones inside taken as one; else the text itself.
std::string Unquoted(std::string_view text)
{
    if (!text.starts_with('"'))
        return std::string(text);
    std::string plain;
    for (size_t i = 1; i < text.size(); i++) {
        if (text[i] == '"' && !text.substr(++i).starts_with('"'))
            break;
        plain += text[i];
    }
    return plain;
}

}

double StringToDouble(std::string_view text)
{
    std::string number(text.substr(0, text.find_first_not_of(" +-0123456789.,")));
    std::ranges::replace(number, ',', '.');
    return base::ReadDouble(number);
}

std::string LongToString(int32_t value, int32_t width, std::string_view suffix)
{
    if (width == -1 && value == 0)
        return {};
    std::string text = base::ToText(int64_t(value)).append(suffix);
    if (width == 3 && value < 100)
        text.insert(0, "0");
    if ((width == 2 || width == 3) && value < 10)
        text.insert(0, "0");
    return text;
}

std::string LongToStr(int32_t value, int32_t width)
{
    std::string text = base::ToText(int64_t(value));
    if (int32_t const missing = width - static_cast<int32_t>(text.size()); missing > 0)
        text.insert(0, missing, '0');
    return text;
}

std::string FormatString(std::string_view text, std::string_view first, std::string_view second, std::string_view third)
{
    std::string_view const inserted[] = {first, second, third};
    std::string result;
    for (size_t mark; (mark = text.find('%')) != text.npos;) {
        result += text.substr(0, mark);
        text.remove_prefix(mark + 1);
        if (!text.empty() && text[0] >= '1' && text[0] <= '3') {
            result += inserted[text[0] - '1'];
            text.remove_prefix(1);
        } else {
            result += '%';
        }
    }
    return result.append(text);
}

std::string MakeQuotedString(std::string_view text)
{
    std::string quoted = "\"";
    for (char c : Unquoted(text))
        quoted.append(c == '"' ? 2 : 1, c);
    return quoted + '"';
}

std::string ConvertToInternetSafe(std::string_view text)
{
    std::string safe;
    for (char c : text) {
        if (c == ' ')
            safe += "%20";
        else if (c == '\n')
            safe += "%0d%0a";
        else
            safe += c;
    }
    return safe;
}

std::string LastString(std::string_view text)
{
    size_t const feed = text.size() < 2 ? text.npos : text.rfind('\n', text.size() - 2);
    return std::string(text.substr(feed + 1));
}

}
