#include "collation.h"

#include <stdexcept>
#include <unicode/ucol.h>
#include <unicode/uloc.h>

namespace base {
namespace {

const UCollator* MakeCollator()
{
    // Without a language, names would be ordered by their bytes; the rules for all languages serve better.
    std::string_view const locale = uloc_getDefault();
    UErrorCode error = U_ZERO_ERROR;
    UCollator* const collator = ucol_open(locale.ends_with("POSIX") ? "" : locale.data(), &error);
    if (U_FAILURE(error))
        throw std::runtime_error(u_errorName(error));
    ucol_setStrength(collator, UCOL_SECONDARY); // accents count, case does not
    return collator;
}

}

int CompareNames(std::string_view a, std::string_view b)
{
    static const UCollator* const collator = MakeCollator();
    UErrorCode error = U_ZERO_ERROR;
    return ucol_strcollUTF8(
        collator, a.data(), static_cast<int32_t>(a.size()), b.data(), static_cast<int32_t>(b.size()), &error);
}

}
