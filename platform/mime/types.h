#pragma once
// What files are, as the system's list of file types tells by their names and by the first bytes of their contents.

#include "platform/base/files.h"

#include <optional>
#include <string>
#include <string_view>

namespace mime {

// As many first bytes as the list looks at.
inline constexpr size_t kBeginning = 1 << 14;

// Whether a file is a picture, a film or sound, be it by its name or by its content. Nothing where the content is not
// known, or may be no more than text: so begin some films, too.
std::optional<bool> IsMedia(const base::Path& path, std::string_view beginning);
// What kind of picture a file is, in English: "a JPEG XL image". Empty for all else.
std::string KindOfPicture(const base::Path& path, std::string_view beginning);

}
