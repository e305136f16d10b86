#pragma once

#include "skinned_button.h"

#include "disctorch/kvz/skin/styles.h"

namespace disctorch {

enum TKVZPositionCheck { pcLeftTop, pcBottomRight, pcCenter };

// What check boxes and radio buttons share: a small box that is on or off, and a caption of one or more lines. The
// space bar clicks it, and so does any button of the mouse.
class TickControl : public SkinnedButton {
public:
    using SkinnedButton::SkinnedButton;

    Property<std::string>& Text = Caption; // of one or more lines
    Property<TKVZPositionImage> PositionCaption{this, sRight}; // seen from the box
    Property<TKVZPositionCaption> AlignText{this, pLeft};
    Property<TKVZPositionCheck> AlignCheck{this, pcLeftTop}; // along the caption
    Property<int> SizeSeparator{this, 5};

    Property<bool> Transparent{this, false}; // its own Color is not shown
    Property<TColor>& BackColor = Color;
    Property<bool> Gradient{this, false};
    Property<TColor> FaceColor{this, clWindow};
    Property<TColor> ActiveFaceColor{this, clWindow};
    Property<TColor> FaceColorEnd{this, clWindow};
    Property<TColor> ActiveFaceColorEnd{this, clWindow};
    Property<TColor> BorderColor{this, clBtnShadow};
    Property<TColor> ActiveBorderColor{this, cl3DDkShadow};
    Property<TColor> CheckedColor{this, clBlack};
    Property<TColor> ActiveCheckedColor{this, clBlack};
    Property<TColor> DisabledTextColor{this, clGrayText};

    void MouseUp(TMouseButton button, TShiftState shift, int x, int y) override;

protected:
    // The size of the box without a skin.
    virtual int PlainSize() const = 0;
    // Of the element, whose masks follow after all pictures.
    virtual int PictureCount() const = 0;
    virtual int PictureIndex() const = 0;
    struct BoxColors {
        TColor face, face_end, border, mark;
    };
    virtual BoxColors Colors() const;
    virtual bool IsLit() const { return Active(); } // the box has its active colours
    virtual void PaintBox(const TRect& box, const BoxColors& colors) = 0;
    virtual bool Is3D() const = 0;
    // A square, or with round corners.
    void PaintFlatBox(const TRect& box, const BoxColors& colors, bool round);

    TSkinState Look() const { return State(); }
    bool Accepts(const TKVZSkinElement& element) const override;
    void SkinChanged() override;
    void Paint() override;

private:
    struct Places {
        TRect box, caption;
    };
    Places Layout() const;
    TTextLayout CaptionLayout() const;
    void PaintCaption(const TRect& rect);
    TRect FocusRect(const TRect& caption) const;
};

}
