#include "common.h"

namespace disctorch {

std::string GetLangText(const char*, const char* english)
{
    return english;
}

}
