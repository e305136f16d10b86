#pragma once

#include "platform/ui/widgets/edit.h"

namespace ui {

// One line in which digits stand in fixed places between fixed signs, such as a time. Typing replaces the digits there;
// deleted ones become blanks. Without a mask, or with one that it may not show, it is an ordinary edit.
class TMaskEdit : public TCustomEdit {
public:
    explicit TMaskEdit(TComponent* owner) : TCustomEdit(owner, false) { AutoSelect = true; }

    // "!99:99;1;0": 9 or 0 is a digit, "!" says nothing here, all else stands for itself; the sign behind the last ";"
    // shows a blank.
    Property<std::string> EditMask{this, "", &TMaskEdit::MaskChanged};

    void SetText(std::string_view text) override;

protected:
    void Replace(int begin, int end, std::u32string letters) override;

private:
    void MaskChanged();
    int Put(std::u32string& text, int place, std::u32string_view letters) const;

    std::u32string blank_; // the text without any digits typed
    std::vector<bool> digits_; // where they go
};

}
