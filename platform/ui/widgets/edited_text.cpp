/*
 * Keeps a text with its selection and a list of steps for undo. Replace makes an edit and records
 * it as a step, and Undo and Redo walk done_ back and forth through the list, putting the removed
 * or the added letters back at the step's place. A step's place fits only the text as it stood
 * then, so steps must be undone in reverse order, and Set drops them all.
 */
#include "edited_text.h"

#include <algorithm>

namespace ui {
namespace {

enum class Kind { Space, Sign, Word };

Kind KindOf(char32_t letter)
{
    if (letter <= ' ' || letter == 0xA0 || letter == 0x3000)
        return Kind::Space;
    // Beyond these, letters from 0xC0 on count as Word except in two punctuation blocks, so
    // accented letters and ideographs join words.
    bool const digit_or_latin = (letter >= '0' && letter <= '9') || (letter >= 'A' && letter <= 'Z') ||
        (letter >= 'a' && letter <= 'z') || letter == '_';
    bool const sign = letter < 0xC0 || (letter >= 0x2000 && letter < 0x2070) || (letter > 0x3000 && letter < 0x3020);
    return digit_or_latin || !sign ? Kind::Word : Kind::Sign;
}

}

void EditedText::Set(std::u32string letters)
{
    letters_ = std::move(letters);
    ClearUndo();
    // Passing the old ends through Select clamps them to the new length.
    Select(anchor_, caret_);
}

void EditedText::Select(int anchor, int caret)
{
    anchor_ = std::clamp(anchor, 0, Length());
    caret_ = std::clamp(caret, 0, Length());
}

void EditedText::Replace(int begin, int end, std::u32string_view letters)
{
    // The step must be taken before the text changes, as it keeps the letters about to go and the
    // old selection.
    Step step{begin, letters_.substr(begin, end - begin), std::u32string(letters), anchor_, caret_};
    letters_.replace(begin, end - begin, letters);
    anchor_ = caret_ = begin + static_cast<int>(letters.size());

    // A new edit drops the steps that were undone, since their places no longer fit the text.
    steps_.resize(done_);
    if (!steps_.empty() && Continues(steps_.back(), step)) {
        Step& last = steps_.back();
        last.added += step.added;
        // Backspace moves to lower places, so its letter goes in front; Delete stays in place, so
        // its letter goes behind. Two Backspaces behind "abc" remove "c" at 2, then "b" at 1,
        // giving one step with "bc" at 1. The first anchor and caret stay, so Undo returns to
        // where the run began.
        last.removed.insert(step.place < last.place ? 0 : last.removed.size(), step.removed);
        last.place = std::min(last.place, step.place);
    } else {
        steps_.push_back(std::move(step));
    }
    done_ = steps_.size();
}

// Letters typed one after the other up to the end of a word, or deleted one after the other.
bool EditedText::Continues(const Step& last, const Step& next)
{
    // A pasted run, or a letter typed over a selection, starts its own step.
    if (next.added.size() + next.removed.size() != 1)
        return false;
    int const end = last.place + static_cast<int>(last.added.size());
    // A space may still join the word before it, but a letter after a space begins a new step.
    if (next.removed.empty())
        return !last.added.empty() && next.place == end &&
            (KindOf(last.added.back()) != Kind::Space || KindOf(next.added.front()) == Kind::Space);
    return last.added.empty() && (next.place == last.place || next.place == last.place - 1);
}

bool EditedText::Undo()
{
    if (done_ == 0)
        return false;
    const Step& step = steps_[--done_];
    letters_.replace(step.place, step.added.size(), step.removed);
    Select(step.anchor, step.caret);
    return true;
}

bool EditedText::Redo()
{
    if (done_ == steps_.size())
        return false;
    const Step& step = steps_[done_++];
    letters_.replace(step.place, step.removed.size(), step.added);
    anchor_ = caret_ = step.place + static_cast<int>(step.added.size());
    return true;
}

void EditedText::ClearUndo()
{
    steps_.clear();
    done_ = 0;
}

int EditedText::NextWord(int place) const
{
    // In "ab, cd" the stops from 0 are 2, 4 and 6: signs count as a word of their own, and spaces
    // belong to what stands before them. Line ends are spaces too, so the search crosses lines.
    Kind const kind = place < Length() ? KindOf(letters_[place]) : Kind::Space;
    while (place < Length() && KindOf(letters_[place]) == kind)
        place++;
    while (place < Length() && KindOf(letters_[place]) == Kind::Space)
        place++;
    return place;
}

int EditedText::PreviousWord(int place) const
{
    while (place > 0 && KindOf(letters_[place - 1]) == Kind::Space)
        place--;
    Kind const kind = place > 0 ? KindOf(letters_[place - 1]) : Kind::Space;
    while (place > 0 && KindOf(letters_[place - 1]) == kind)
        place--;
    return place;
}

void EditedText::SelectWord(int place)
{
    int begin = std::clamp(place, 0, Length());
    int end = begin;
    // Behind the last word it is still that one.
    Kind const kind = KindOf(begin < Length() ? letters_[begin] : begin > 0 ? letters_[begin - 1] : ' ');
    while (begin > 0 && KindOf(letters_[begin - 1]) == kind)
        begin--;
    while (end < Length() && KindOf(letters_[end]) == kind)
        end++;
    Select(begin, end);
}

}
