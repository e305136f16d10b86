#pragma once

#include <cstdint>

namespace slideshow {

// 0 is one too: none at all.
bool IsTransition(int32_t id);
// Prints all with their names, by category.
void ListTransitions();

}
