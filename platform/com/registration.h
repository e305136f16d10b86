#pragma once

#include <string>

namespace com {

// The text that a key of the class registry holds itself; empty when there is none.
std::string RegisteredText(const std::string& key);

}
