#pragma once
// Messages by number: what one control sends to another without knowing its class, and what hooks see.
// Input inside a control arrives as typed virtual functions instead.

#include <cstdint>

namespace ui {

struct TMessage {
    uint32_t Msg = 0;
    intptr_t WParam = 0;
    intptr_t LParam = 0;
    intptr_t Result = 0;
};

// The library performs these on the control itself, after the fact.
inline constexpr uint32_t WM_DESTROY = 0x0002; // the control is going, its children are still there
inline constexpr uint32_t WM_MOVE = 0x0003;
inline constexpr uint32_t WM_SIZE = 0x0005;
inline constexpr uint32_t WM_ACTIVATE = 0x0006; // forms: WParam 1 active, 0 not
inline constexpr uint32_t WM_SHOWWINDOW = 0x0018; // WParam 1 shown, 0 hidden
inline constexpr uint32_t WM_STYLECHANGED = 0x007D; // forms: another BorderStyle
// An fsMDIForm: another child is active now, or one has another state. The answer 1 says that the form shows the
// buttons of a maximised one.
inline constexpr uint32_t WM_MDIACTIVATE = 0x0222;
inline constexpr uint32_t WM_APP = 0x8000; // private numbers start here

}
