/*
 * Turns a mask into a blank text and a row of flags for digit places, then fits whatever is set or
 * typed into them. An empty blank_ means no mask is in force, and both SetText and Replace then
 * leave the work to TCustomEdit.
 */
#include "mask_edit.h"

#include "platform/base/text.h"

namespace ui {

void TMaskEdit::MaskChanged()
{
    // "!99:99;1;0" gives the blank "0", the text "00:00", and flags set for all places but 2, the
    // colon.
    std::u32string mask = Cleaned(*EditMask);
    size_t const end = mask.find(U';');
    char32_t const blank = end == std::u32string::npos ? U'_' : mask.back();
    mask.resize(std::min(end, mask.size()));
    std::erase(mask, U'!');

    digits_.clear();
    for (char32_t& letter : mask) {
        digits_.push_back(letter == '9' || letter == '0');
        if (digits_.back())
            letter = blank;
    }
    blank_.clear();
    if (!AcceptsText(base::ToUtf8(mask)))
        return;
    blank_ = std::move(mask);
    ClearUndo(); // earlier texts may be shorter
    SetText("");
}

// A digit goes to the next place for one; a sign moves on behind the next one like it. Returns where the caret goes.
int TMaskEdit::Put(std::u32string& text, int place, std::u32string_view letters) const
{
    // With the mask "99:99", "123" put at 0 fills 0, 1 and 3 and returns 4. A letter that finds no
    // place is dropped, and the search for the following one starts from the same place.
    size_t next = place;
    for (char32_t letter : letters) {
        bool const digit = letter >= '0' && letter <= '9';
        size_t fitting = next;
        while (fitting < digits_.size() && !(digit ? digits_[fitting] : !digits_[fitting] && blank_[fitting] == letter))
            fitting++;
        if (fitting == digits_.size())
            continue;
        text[fitting] = letter;
        next = fitting + 1;
    }
    return static_cast<int>(next);
}

void TMaskEdit::SetText(std::string_view text)
{
    if (blank_.empty()) {
        TCustomEdit::SetText(text);
        return;
    }
    std::u32string filled = blank_;
    Put(filled, 0, base::ToUtf32(text));
    TCustomEdit::SetText(base::ToUtf8(filled));
}

void TMaskEdit::Replace(int begin, int end, std::u32string letters)
{
    if (blank_.empty()) {
        TCustomEdit::Replace(begin, end, std::move(letters));
        return;
    }
    std::u32string text = Edited().Letters();
    // Begin and end index both texts, so they must be equally long. Selecting "12" in "12:30" and
    // typing 4 first blanks both digits, then fills the first.
    std::copy(blank_.begin() + begin, blank_.begin() + end, text.begin() + begin);
    int const caret = Put(text, begin, letters);
    bool const changed = text != Edited().Letters() && AcceptsText(base::ToUtf8(text));
    // Replacing the whole text makes each change a single undo step, but leaves the caret at the
    // end.
    if (changed)
        Edited().Replace(0, Edited().Length(), text);
    // The caret moves even if the text stays the same, so typing a colon steps over the one
    // already there.
    MoveCaret(caret, false);
    if (changed)
        TextChanged();
}

}
