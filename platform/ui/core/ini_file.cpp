/*
 * Turns text into an ordered list of sections, each an ordered list of key and value pairs, and
 * back again. Parse and Write get their section from Make, which adds it when it is new, while the
 * readers go through Section, which adds nothing. Lookups walk the lists from the front and ignore
 * case, so the first of several equal keys wins. Comments and lines that are neither header nor
 * pair are dropped by Parse and so are absent from ToText.
 */
#include "ini_file.h"

#include "platform/base/numbers.h"
#include "platform/base/text.h"

#include <algorithm>

namespace ui {
namespace {

// The result is a view into the given text and lives no longer than it. '\r' counts as a blank,
// which takes care of lines that end in "\r\n".
std::string_view Trimmed(std::string_view text)
{
    constexpr std::string_view kBlanks = " \t\r";
    size_t const first = text.find_first_not_of(kBlanks);
    return first == text.npos ? "" : text.substr(first, text.find_last_not_of(kBlanks) + 1 - first);
}

// Takes const and changeable lists alike and returns an iterator, the end when there is no match.
auto Find(auto& pairs, std::string_view key)
{
    return std::ranges::find_if(pairs, [&](auto& pair) { return base::EqualIgnoringCase(pair.first, key); });
}

}

TIniFile TIniFile::Parse(std::string_view text)
{
    // A UTF-8 byte order mark would otherwise hide the '[' of the first header.
    if (text.starts_with("\xEF\xBB\xBF"))
        text.remove_prefix(3);

    TIniFile file;
    // Points into the file's list of sections. Adding a section may move that list, but the same
    // statement sets this pointer anew.
    Values* section = nullptr;
    while (!text.empty()) {
        // A last line without a line break ends at the end of the text; both minimums keep the
        // cuts inside it.
        size_t const end = std::min(text.find('\n'), text.size());
        std::string_view const line = Trimmed(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));

        size_t const equals = line.find('=');
        if (line.empty() || line.front() == ';')
            continue;
        // A header without ']' takes the rest of the line as its name, since npos - 1 still
        // reaches past the end. A name seen before continues the earlier section.
        if (line.front() == '[')
            section = &file.Make(Trimmed(line.substr(1, line.find(']') - 1)));
        else if (section && equals != line.npos)
            section->emplace_back(Trimmed(line.substr(0, equals)), Trimmed(line.substr(equals + 1)));
    }
    return file;
}

std::string TIniFile::ToText() const
{
    std::string text;
    for (const auto& [section, values] : sections_) {
        // An empty line goes between sections, but not before the first.
        text += (text.empty() ? "[" : "\n[") + section + "]\n";
        for (const auto& [key, value] : values)
            text += key + '=' + value + '\n';
    }
    return text;
}

std::optional<std::string> TIniFile::Find(std::string_view section, std::string_view key) const
{
    const Values& values = Section(section);
    // Qualified, because the member Find hides the function above.
    auto found = ui::Find(values, key);
    return found == values.end() ? std::nullopt : std::optional(found->second);
}

std::string TIniFile::Read(std::string_view section, std::string_view key, std::string_view missing) const
{
    return Find(section, key).value_or(std::string(missing));
}

int32_t TIniFile::ReadInteger(std::string_view section, std::string_view key, int32_t missing) const
{
    return base::ParseInt(Read(section, key)).value_or(missing);
}

void TIniFile::Write(std::string_view section, std::string_view key, std::string_view value)
{
    // A line break would make the rest of the value a key of its own.
    std::string line(value);
    std::ranges::replace_if(line, [](char c) { return c == '\n' || c == '\r'; }, ' ');

    Values& values = Make(section);
    auto found = ui::Find(values, key);
    // A known key keeps its place and its spelling, and only the value is replaced.
    if (found == values.end())
        values.emplace_back(key, std::move(line));
    else
        found->second = std::move(line);
}

void TIniFile::WriteInteger(std::string_view section, std::string_view key, int32_t value)
{
    Write(section, key, base::ToText(int64_t{value}));
}

void TIniFile::EraseSection(std::string_view section)
{
    std::erase_if(sections_, [&](const auto& pair) { return base::EqualIgnoringCase(pair.first, section); });
}

const TIniFile::Values& TIniFile::Section(std::string_view section) const
{
    // One shared empty list lets an unknown section be returned by reference too.
    static Values const none;
    auto found = ui::Find(sections_, section);
    return found == sections_.end() ? none : found->second;
}

TIniFile::Values& TIniFile::Make(std::string_view section)
{
    auto found = ui::Find(sections_, section);
    // The reference holds until a section is added or erased. Since sections come in only here, no
    // two have names that differ just in case.
    return found == sections_.end() ? sections_.emplace_back(section, Values()).second : found->second;
}

}
