#pragma once

#include "platform/ui/core/strings.h"
#include "platform/ui/widgets/edit.h"
#include "platform/ui/widgets/scroll_bar.h"

namespace ui {

enum TScrollStyle { ssNone, ssHorizontal, ssVertical, ssBoth };

// Many lines of text.
class TMemo : public TCustomEdit {
public:
    explicit TMemo(TComponent* owner);

    TStringList Lines() const;
    void SetLines(const TStringList& lines);
    int LineCount() const { return static_cast<int>(ShownLines().size()); } // as shown, long lines broken

    Property<bool> WordWrap{this, true, &TMemo::LayOut};
    Property<TScrollStyle> ScrollBars{this, ssNone, &TMemo::PlaceBars};
    // Whether these keys belong to the text; else to the form, and Ctrl with the key to the text.
    bool WantReturns = true;
    bool WantTabs = false;

    bool WantKey(TKey key, TShiftState shift) override;
    void KeyDown(TKey& key, TShiftState shift) override;
    bool MouseWheel(TShiftState shift, int delta, TPoint place) override;

protected:
    int WrapWidth() const override { return WordWrap ? std::max(TextArea().Width() - 1, 1) : kNoWrap; }
    TRect TextArea() const override;
    void Scrolled() override;
    void Resize() override;
    void PlaceBars();

private:
    const char* LetterOf(TKey key, TShiftState shift) const;
    void BarMoved(TComponent*) { ScrollTo({across_.Position(), down_.Position()}); }

    TScrollBar across_{this, sbHorizontal};
    TScrollBar down_{this, sbVertical};
};

}
