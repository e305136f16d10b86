#pragma once

#include "form.h"

namespace ui {

// A small window with a text, which takes no input.
class TTipWindow : public TForm {
public:
    explicit TTipWindow(TComponent* owner);
    // On the screen; moved as far as the text needs to stay on it.
    void ShowAt(TPoint place, const std::string& text);
    static constexpr TPoint kTextPlace{4, 2}; // in the window

protected:
    void Paint() override;
};

// Shows the hint of the control on which the pointer rests.
class Hints {
public:
    static Hints& Main();
    // Shows hints in another kind of window from now on.
    void SetWindow(std::unique_ptr<TTipWindow> tip);
    void PointerMoved();
    void PointerLeft();
    const std::string& LongText() const { return long_text_; }
    void Activate(TPoint screen);
    void Cancel();

private:
    Hints();
    void TimeOver(TComponent*);
    void TellLongText();

    TTimer timer_{nullptr};
    std::unique_ptr<TTipWindow> tip_;
    std::string long_text_; // for the control under the pointer
    TRect area_; // on the screen, in which the shown hint stays
};

}
