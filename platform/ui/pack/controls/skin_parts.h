#pragma once

#include "platform/ui/core/clock.h"
#include "platform/ui/pack/skin_control.h"

namespace ui {

// A control of parts that answer to the pointer, such as the arrows and the thumb of a scroll bar; a button is one
// part.
class TspSkinPartsControl : public TspSkinCustomControl {
public:
    explicit TspSkinPartsControl(TComponent* owner);

    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseMove(TShiftState shift, int x, int y) override;
    void MouseUp(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseLeave() override;
    void MouseCancel() override { Press(kNoPart); }

protected:
    static constexpr int kNoPart = -1;
    virtual int PartAt(TPoint) const { return 0; }
    // How the part looks now. Pressed ones look so only while the pointer is on them.
    virtual TSkinState State(int part) const;
    int Pressed() const { return pressed_; }
    TPoint Pointer() const { return pointer_; } // where it was last

    // Comes at the press, and for a part that repeats again and again while the pointer stays on it.
    virtual void PartPressed(int) { }
    virtual bool Repeats(int) const { return false; }

private:
    void Press(int part);
    void PointTo(TPoint place);
    void SetHot(int part);
    void Repeat(TComponent*);

    int pressed_ = kNoPart;
    int hot_ = kNoPart;
    TPoint pointer_;
    TTimer repeating_{nullptr};
};

// The look without a skin.
void DrawPlainFace(TCanvas& canvas, const TRect& rect, TSkinState state, bool focused = false);

enum TArrow { arUp, arRight, arDown, arLeft };
void DrawArrow(TCanvas& canvas, const TRect& rect, TArrow arrow, TColor color);

}
