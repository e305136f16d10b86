#pragma once

#include "messages.h"

#include <string>

namespace disctorch {

// In the language of the program.
std::string GetLangText(const char* key, const char* english);
inline std::string Text(MessageKey message)
{
    return GetLangText((*message).key.data(), (*message).english);
}

}
