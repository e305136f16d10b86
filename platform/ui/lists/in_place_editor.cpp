/*
 * Lets a text be edited in place: OnEditing is asked whether a text is acceptable, and Return,
 * Escape or losing the focus hands the outcome to OnEnd.
 */
#include "in_place_editor.h"

namespace ui {

InPlaceEditor::InPlaceEditor(TWinControl* owner, const std::string& text, bool many_lines)
    : TCustomEdit(owner, many_lines)
    , wraps_(many_lines)
{
    constexpr int kLongest = 255;
    MaxLength = kLongest;
    SetText(text);
    ClearUndo();
    SetParent(owner);
}

void InPlaceEditor::PlaceOver(const TRect& text)
{
    // A negative inset grows the place: a text from 20 to 120 gets an editor from 16 to 124.
    SetBounds(text.Inset(-kFrame, wraps_ ? -kFrame : 0));
    // Only the space at the end of a wrapped line is too wide, which is no reason to scroll.
    if (wraps_)
        ScrollTo({0, Scroll().y});
}

bool InPlaceEditor::AcceptsText(const std::string& text)
{
    bool allow = true;
    OnEditing(text, allow);
    return allow;
}

bool InPlaceEditor::WantKey(TKey key, TShiftState shift)
{
    return key == VK_RETURN || key == VK_ESCAPE || TCustomEdit::WantKey(key, shift);
}

void InPlaceEditor::KeyDown(TKey& key, TShiftState shift)
{
    if (key == VK_RETURN || key == VK_ESCAPE)
        OnEnd(key == VK_RETURN);
    else
        TCustomEdit::KeyDown(key, shift);
}

void InPlaceEditor::DoExit()
{
    TCustomEdit::DoExit();
    // Stays last, because the editor may be deleted in OnEnd.
    OnEnd(true);
}

}
