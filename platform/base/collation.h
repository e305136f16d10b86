#pragma once

#include <string_view>

namespace base {

// Less than, equal to or greater than 0, as people who speak the user's language order names: "a" = "A" < "ä" < "b".
int CompareNames(std::string_view a, std::string_view b);
inline bool ComesBefore(std::string_view a, std::string_view b)
{
    return CompareNames(a, b) < 0;
}

}
