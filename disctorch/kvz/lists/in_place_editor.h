#pragma once

#include "platform/ui/widgets/edit.h"

namespace disctorch {

// Where the text of an item or a node is changed, right on it. Whoever makes it deletes it in OnEnd.
class InPlaceEditor : public ui::TCustomEdit {
public:
    InPlaceEditor(ui::TWinControl* owner, const std::string& text, bool many_lines);

    // So that its text comes to lie there, with the frame around it.
    void PlaceOver(const ui::TRect& text);

    ui::Closure<void(const std::string& text, bool& allow)> OnEditing; // a refused change is not made
    ui::Closure<void(bool keep)> OnEnd; // not after Escape

    bool WantKey(ui::TKey key, ui::TShiftState shift) override;
    void KeyDown(ui::TKey& key, ui::TShiftState shift) override;
    void DoExit() override;

protected:
    bool Accepts(const std::string& text) override;
    int WrapWidth() const override { return wraps_ ? TextArea().Width() - 1 : TCustomEdit::WrapWidth(); }

private:
    static constexpr int kFrame = 4; // a line and the margin inside it

    bool const wraps_;
};

}
