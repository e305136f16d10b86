#pragma once

#include "platform/ui/core/set.h"

#include <cstdint>
#include <string_view>

namespace ui {

enum TShiftKey { ssShift, ssAlt, ssCtrl, ssLeft, ssRight, ssMiddle, ssDouble };
inline constexpr TShiftKey kButtonKeys[] = {ssLeft, ssRight, ssMiddle}; // by button
using TShiftState = Set<TShiftKey>;

enum TMouseButton { mbLeft, mbRight, mbMiddle };

// Letters and digits are their capital character: 'A', '7'.
using TKey = uint16_t;
inline constexpr TKey VK_BACK = 0x08;
inline constexpr TKey VK_TAB = 0x09;
inline constexpr TKey VK_RETURN = 0x0D;
inline constexpr TKey VK_SHIFT = 0x10;
inline constexpr TKey VK_CONTROL = 0x11;
inline constexpr TKey VK_MENU = 0x12; // Alt
inline constexpr TKey VK_ESCAPE = 0x1B;
inline constexpr TKey VK_SPACE = 0x20;
inline constexpr TKey VK_PRIOR = 0x21; // page up
inline constexpr TKey VK_NEXT = 0x22; // page down
inline constexpr TKey VK_END = 0x23;
inline constexpr TKey VK_HOME = 0x24;
inline constexpr TKey VK_LEFT = 0x25;
inline constexpr TKey VK_UP = 0x26;
inline constexpr TKey VK_RIGHT = 0x27;
inline constexpr TKey VK_DOWN = 0x28;
inline constexpr TKey VK_INSERT = 0x2D;
inline constexpr TKey VK_DELETE = 0x2E;
inline constexpr TKey VK_APPS = 0x5D; // the menu key
inline constexpr TKey VK_MULTIPLY = 0x6A;
inline constexpr TKey VK_ADD = 0x6B;
inline constexpr TKey VK_SUBTRACT = 0x6D;
inline constexpr TKey VK_F1 = 0x70; // F2 is the next, and so on

// Whether a letter, in either case, is the one that a caption marks with "&".
bool IsMarked(std::string_view caption, std::string_view letter);

}
