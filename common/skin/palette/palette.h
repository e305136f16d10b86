#pragma once
// The colours of the suite. One accent says what is chosen, focused or the main thing to do; all else is grey.

#include "platform/ui/draw/font.h"

namespace skin {

using namespace ui;

inline constexpr TColor kText = Hex(0x24292F);
inline constexpr TColor kMutedText = Hex(0x6B7280);
inline constexpr TColor kDisabledText = Hex(0xA3AAB5);

inline constexpr TColor kWindow = Hex(0xF3F4F6);
inline constexpr TColor kPaper = Hex(0xFFFFFF); // where things are edited and listed
inline constexpr TColor kSunken = Hex(0xE9ECF1);
inline constexpr TColor kTrack = Hex(0xE5E8ED);
inline constexpr TColor kRow = Hex(0xF8F9FB);

inline constexpr TColor kFaintLine = Hex(0xE1E5EA);
inline constexpr TColor kPanelLine = Hex(0xD5DAE2);
inline constexpr TColor kLine = Hex(0xC9CED6);
inline constexpr TColor kWindowLine = Hex(0xB4BAC4);

inline constexpr TColor kHot = Hex(0xE8EBF0);
inline constexpr TColor kHotLine = Hex(0x9AA3B2);
inline constexpr TColor kDown = Hex(0xD5DAE2);
inline constexpr TColor kDownLine = Hex(0x7F8998);

inline constexpr TColor kAccent = Hex(0x2563EB);
inline constexpr TColor kHotAccent = Hex(0x1D4FCC);
inline constexpr TColor kDownAccent = Hex(0x1A41A6);
inline constexpr TColor kSelection = Hex(0xDBE7FE);
inline constexpr TColor kSelectionLine = Hex(0x93B4F5);
inline constexpr TColor kFaintSelection = Hex(0xEFF4FE);

// Things that tell something apart: a place in time, texts, sounds.
inline constexpr TColor kCursor = Hex(0xDC2626);
inline constexpr TColor kPlaying = Hex(0x16A34A);
inline constexpr TColor kActiveMarker = Hex(0xD97706);
inline constexpr TColor kAmber = Hex(0xFDE9C8);
inline constexpr TColor kAmberLine = Hex(0xE7B65C);
inline constexpr TColor kDarkAmber = Hex(0xB45309);
inline constexpr TColor kGreen = Hex(0xD3F0DF);
inline constexpr TColor kGreenLine = Hex(0x79C79A);
inline constexpr TColor kDarkGreen = Hex(0x2F8F5B);

inline constexpr TColor kShadow = Hex(0x101828);

inline const TFont kFont{"MS Sans Serif", 13, {}, kText};

}
