#pragma once
// Small helpers for the texts that people see.

#include <cstdint>
#include <string>
#include <string_view>

namespace KIVUTILS {

// With a comma or a full stop before the fraction; 0 for a text that begins with no number.
double StringToDouble(std::string_view text);

// The number and the suffix. Width 2 and 3 put zeros in front; width -1 leaves out a 0 together with its suffix.
std::string LongToString(int32_t value, int32_t width, std::string_view suffix);
// With zeros in front up to so many characters.
std::string LongToStr(int32_t value, int32_t width);

// Puts the texts in the places of "%1", "%2" and "%3".
std::string FormatString(
    std::string_view text, std::string_view first, std::string_view second, std::string_view third);
// In double quotes, whether it had them already or not.
std::string MakeQuotedString(std::string_view text);
// With blanks and line feeds as a link has them.
std::string ConvertToInternetSafe(std::string_view text);
// What stands after the last line feed; one at the very end belongs to the last line.
std::string LastString(std::string_view text);

}
