#pragma once

#include "platform/ui/widgets/edit.h"

namespace disctorch {

// Where the text of an item or a node is changed, right on it. Whoever makes it deletes it in OnEnd.
class InPlaceEditor : public ui::TCustomEdit {
public:
    InPlaceEditor(ui::TWinControl* owner, const std::string& text, bool many_lines);

    ui::Closure<void(const std::string& text, bool& allow)> OnEditing; // a refused change is not made
    ui::Closure<void(bool keep)> OnEnd; // not after Escape

    bool WantKey(ui::TKey key, ui::TShiftState shift) override;
    void KeyDown(ui::TKey& key, ui::TShiftState shift) override;
    void DoExit() override;

protected:
    bool Accepts(const std::string& text) override;
    int WrapWidth() const override { return wraps_ ? Width() : TCustomEdit::WrapWidth(); }

private:
    bool const wraps_;
};

}
