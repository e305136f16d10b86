/*
 * Translates the toolkit's key events, modifiers and mouse buttons into the library's key numbers
 * and shift sets. KeyOf tries the ranges that can be computed, then the keypad's operators, then a
 * table. Neither function keeps any state.
 */
#include "keys.h"

#include <algorithm>

namespace ui {

TKey KeyOf(const QKeyEvent& event)
{
    constexpr struct {
        int qt;
        TKey key;
    } kKeys[] = {{Qt::Key_Backspace, VK_BACK}, {Qt::Key_Tab, VK_TAB}, {Qt::Key_Backtab, VK_TAB},
        {Qt::Key_Return, VK_RETURN}, {Qt::Key_Enter, VK_RETURN}, {Qt::Key_Shift, VK_SHIFT},
        {Qt::Key_Control, VK_CONTROL}, {Qt::Key_Alt, VK_MENU}, {Qt::Key_Escape, VK_ESCAPE}, {Qt::Key_Space, VK_SPACE},
        {Qt::Key_PageUp, VK_PRIOR}, {Qt::Key_PageDown, VK_NEXT}, {Qt::Key_End, VK_END}, {Qt::Key_Home, VK_HOME},
        {Qt::Key_Left, VK_LEFT}, {Qt::Key_Up, VK_UP}, {Qt::Key_Right, VK_RIGHT}, {Qt::Key_Down, VK_DOWN},
        {Qt::Key_Insert, VK_INSERT}, {Qt::Key_Delete, VK_DELETE}, {Qt::Key_Menu, VK_APPS}};
    int const key = event.key();
    // Letters and digits have the same numbers on both sides: Qt::Key_A is 0x41 and so is the
    // result.
    if ((key >= Qt::Key_A && key <= Qt::Key_Z) || (key >= Qt::Key_0 && key <= Qt::Key_9))
        return static_cast<TKey>(key);
    // Both sides number these in a row, so F5 becomes VK_F1 + 4.
    if (key >= Qt::Key_F1 && key <= Qt::Key_F24)
        return static_cast<TKey>(VK_F1 + key - Qt::Key_F1);
    // The same characters typed on the main keys fall through to the table, which lacks them, and
    // give 0.
    if (event.modifiers().testFlag(Qt::KeypadModifier)) {
        if (key == Qt::Key_Asterisk)
            return VK_MULTIPLY;
        if (key == Qt::Key_Plus)
            return VK_ADD;
        if (key == Qt::Key_Minus)
            return VK_SUBTRACT;
    }
    auto const found = std::ranges::find(kKeys, key, [](auto& row) { return row.qt; });
    return found == std::end(kKeys) ? 0 : found->key;
}

TShiftState ShiftOf(Qt::KeyboardModifiers modifiers, Qt::MouseButtons buttons)
{
    TShiftState shift;
    shift.Put(ssShift, modifiers.testFlag(Qt::ShiftModifier));
    shift.Put(ssAlt, modifiers.testFlag(Qt::AltModifier));
    shift.Put(ssCtrl, modifiers.testFlag(Qt::ControlModifier));
    shift.Put(ssLeft, buttons.testFlag(Qt::LeftButton));
    shift.Put(ssRight, buttons.testFlag(Qt::RightButton));
    shift.Put(ssMiddle, buttons.testFlag(Qt::MiddleButton));
    return shift;
}

}
