#pragma once

#include "platform/ui/control/control.h"

namespace ui {

// A text on a form. "&" underlines the letter behind it.
class TLabel : public TGraphicControl {
public:
    using TGraphicControl::TGraphicControl;

    Property<bool> AutoSize{this, true, &TLabel::FitText}; // as large as the text; with WordWrap only as high
    Property<TAlignment> Alignment{this, taLeftJustify};
    Property<TVerticalAlignment> Layout{this, taAlignTop};
    Property<bool> WordWrap{this, false, &TLabel::FitText};
    Property<bool> ShowAccelChar{this, true, &TLabel::FitText};
    Property<bool> Transparent{this, false}; // its own Color is not shown

protected:
    void Paint() override;
    void Resize() override;
    void CaptionChanged() override { FitText(); }
    void FontChanged() override { FitText(); }
    virtual void FitText();

private:
    TTextLayout TextLayout() const;
};

}
