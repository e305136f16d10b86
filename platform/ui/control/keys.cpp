/*
 * Compares a letter with the first one marked in a caption; "&&" is skipped as a pair, so "A&&B&C"
 * marks C.
 */
#include "keys.h"

#include "platform/base/collation.h"
#include "platform/base/text.h"

namespace ui {

bool IsMarked(std::string_view caption, std::string_view letter)
{
    for (size_t i = 0; i + 1 < caption.size(); i++)
        if (caption[i] == '&' && caption[++i] != '&')
            return base::CompareNames(caption.substr(i, base::NextLetter(caption, i) - i), letter) == 0;
    return false;
}

}
