#pragma once

#include <string>
#include <string_view>

namespace com {

struct ServedClass;

// The class of that name in the servers that need no registering; null for none.
const ServedClass* FindProgId(std::string_view name);
// The text that a key of the class registry holds itself; empty when there is none.
std::string RegisteredText(const std::string& key);

}
