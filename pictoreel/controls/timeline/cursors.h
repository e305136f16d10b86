#pragma once

#include "platform/ui/control/control.h"

namespace pictoreel {

// Pointers of the program's own, by their number in the screen's table.
inline constexpr ui::TCursor crOpenHand = 15; // something can be moved
inline constexpr ui::TCursor crVertical = 22;
inline constexpr ui::TCursor crFadeIn = 23;
inline constexpr ui::TCursor crFadeOut = 24;
inline constexpr ui::TCursor crHorizontal = 25;
inline constexpr ui::TCursor crClosedHand = 26; // it is being moved
inline constexpr ui::TCursor crLeftEdge = 27;
inline constexpr ui::TCursor crRightEdge = 28;
inline constexpr ui::TCursor crAnywhere = 29;
inline constexpr ui::TCursor crZoom = 31;

// Draws them into the table, once.
void LoadCursors();

}
