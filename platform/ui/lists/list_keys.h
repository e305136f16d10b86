#pragma once

#include "platform/ui/control/keys.h"

#include <algorithm>
#include <optional>

namespace ui {

// How many items a key goes on in a list; 0 for one that it doesn't use.
struct KeySteps {
    int sideways = 0; // Left, Right
    int line = 0; // Up, Down
    int page = 0; // Page Up, Page Down
};

// The item to which a key leads; none for a key that the list doesn't use.
inline std::optional<int> ItemForKey(TKey key, int from, int count, const KeySteps& steps)
{
    int const last = count - 1;
    if (last < 0)
        return std::nullopt;
    auto const move = [&](int by) { return by ? std::optional(std::clamp(from + by, 0, last)) : std::nullopt; };
    switch (key) {
    case VK_HOME:
        return 0;
    case VK_END:
        return last;
    case VK_LEFT:
        return move(-steps.sideways);
    case VK_RIGHT:
        return move(steps.sideways);
    case VK_UP:
        return move(-steps.line);
    case VK_DOWN:
        return move(steps.line);
    case VK_PRIOR:
        return move(-steps.page);
    case VK_NEXT:
        return move(steps.page);
    }
    return std::nullopt;
}

}
