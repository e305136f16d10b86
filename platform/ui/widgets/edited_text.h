#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace ui {

// A text being edited: its selection, of which the caret is one end, and the steps that lead back. Places count
// letters.
class EditedText {
public:
    const std::u32string& Letters() const { return letters_; }
    int Length() const { return static_cast<int>(letters_.size()); }
    // A new text, with no way back. The caret stays where it is, as far as the text reaches.
    void Set(std::u32string letters);

    int Caret() const { return caret_; }
    int Anchor() const { return anchor_; } // the other end of the selection
    int Begin() const { return anchor_ < caret_ ? anchor_ : caret_; }
    int End() const { return anchor_ < caret_ ? caret_ : anchor_; }
    bool HasSelection() const { return anchor_ != caret_; }
    std::u32string Selected() const { return letters_.substr(Begin(), End() - Begin()); }
    void Select(int anchor, int caret);

    // The caret ends behind the new letters. What is typed or deleted in one go is one step.
    void Replace(int begin, int end, std::u32string_view letters);
    bool CanUndo() const { return done_ > 0; }
    bool Undo(); // false when there is nothing to undo
    bool Redo();
    void ClearUndo();

    // Where the word after the one at a place begins, and where the one before it does.
    int NextWord(int place) const;
    int PreviousWord(int place) const;
    void SelectWord(int place);

private:
    struct Step {
        int place;
        std::u32string removed;
        std::u32string added;
        int anchor; // before it
        int caret;
    };
    static bool Continues(const Step& last, const Step& next);

    std::u32string letters_;
    int anchor_ = 0;
    int caret_ = 0;
    std::vector<Step> steps_;
    size_t done_ = 0; // of the steps; the others have been undone
};

}
