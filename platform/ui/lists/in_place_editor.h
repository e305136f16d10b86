#pragma once

#include "platform/ui/widgets/edit.h"

namespace ui {

// Where the text of an item or a node is changed, right on it. Whoever makes it deletes it in OnEnd.
class InPlaceEditor : public TCustomEdit {
public:
    InPlaceEditor(TWinControl* owner, const std::string& text, bool many_lines);

    // So that its text comes to lie there, with the frame around it.
    void PlaceOver(const TRect& text);

    Closure<void(const std::string& text, bool& allow)> OnEditing; // a refused change is not made
    Closure<void(bool keep)> OnEnd; // not after Escape

    bool WantKey(TKey key, TShiftState shift) override;
    void KeyDown(TKey& key, TShiftState shift) override;
    void DoExit() override;

protected:
    bool AcceptsText(const std::string& text) override;
    int WrapWidth() const override { return wraps_ ? TextArea().Width() - 1 : TCustomEdit::WrapWidth(); }

private:
    static constexpr int kFrame = 4; // a line and the margin inside it

    bool const wraps_;
};

}
