#pragma once

#include "platform/ui/control/win_control.h"

namespace ui {

enum TScrollBarKind { sbHorizontal, sbVertical };

// Moves through what is larger than its place; its thumb is as long as the part that is seen. It shows no thumb when
// all is seen.
class TScrollBar : public TCustomControl {
public:
    explicit TScrollBar(TComponent* owner, TScrollBarKind kind = sbHorizontal);

    void SetRange(int total, int page);
    int Position() const { return position_; } // from 0 to total - page
    void SetPosition(int position);

    TNotifyEvent OnChange; // by the user

    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseMove(TShiftState shift, int x, int y) override;
    void MouseUp(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseCancel() override { Invalidate(); }
    void MouseEnter() override { Invalidate(), TCustomControl::MouseEnter(); }
    void MouseLeave() override { Invalidate(), TCustomControl::MouseLeave(); }

protected:
    void Paint() override;

private:
    int Along(TPoint point) const { return kind_ == sbVertical ? point.y : point.x; }
    int Length() const { return kind_ == sbVertical ? Height() : Width(); }
    int Last() const { return std::max(total_ - page_, 0); }
    int ThumbLength() const;
    int ThumbStart() const;
    void MoveTo(int position);

    TScrollBarKind const kind_;
    int total_ = 0;
    int page_ = 0;
    int position_ = 0;
    int grip_ = 0; // where the thumb was taken
};

}
