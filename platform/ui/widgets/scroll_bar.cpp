/*
 * Turns a position from 0 to total - page into pixels along the bar, and the pointer's place back
 * into a position. ThumbLength and ThumbStart work the thumb out afresh from the range, so
 * painting and hit testing agree. A press keeps in grip_ how far into the thumb it fell, and
 * MouseMove takes that off again. User input goes through MoveTo, which reports changes; SetRange
 * and SetPosition change the position silently.
 */
#include "scroll_bar.h"

#include "platform/ui/draw/smooth.h"

namespace ui {

constexpr int kShortestThumb = 16;
constexpr int kThumbMargin = 4;

TScrollBar::TScrollBar(TComponent* owner, TScrollBarKind kind) : TCustomControl(owner), kind_(kind)
{
    ControlStyle = csCaptureMouse;
    Cursor = crArrow;
}

void TScrollBar::SetRange(int total, int page)
{
    if (total == total_ && page == page_)
        return;
    total_ = total;
    page_ = page;
    position_ = std::clamp(position_, 0, Last());
    Invalidate();
}

void TScrollBar::SetPosition(int position)
{
    position = std::clamp(position, 0, Last());
    if (std::exchange(position_, position) != position)
        Invalidate();
}

void TScrollBar::MoveTo(int position)
{
    int const old = position_;
    SetPosition(position);
    // Compared after clamping, so dragging on past either end raises no more events.
    if (position_ != old)
        OnChange(this);
}

int TScrollBar::ThumbLength() const
{
    // A length of 200, a total of 1000 and a page of 50 give 10, raised to 16. A bar shorter than
    // 16 lowers that bound, as clamp needs its bounds in order.
    return std::clamp(MulDiv(Length(), page_, std::max(total_, 1)), std::min(kShortestThumb, Length()), Length());
}

int TScrollBar::ThumbStart() const
{
    return MulDiv(Length() - ThumbLength(), position_, std::max(Last(), 1));
}

// A press beside the thumb turns a page.
void TScrollBar::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    grip_ = Along({x, y}) - ThumbStart();
    if (button == mbLeft && (grip_ < 0 || grip_ >= ThumbLength())) {
        MoveTo(position_ + (grip_ < 0 ? -page_ : page_));
        // After one page the thumb may still lie away from the pointer; the clamped grip lets a
        // drag go on from its nearer edge.
        grip_ = std::clamp(Along({x, y}) - ThumbStart(), 0, ThumbLength());
    }
    TCustomControl::MouseDown(button, shift, x, y);
}

void TScrollBar::MouseMove(TShiftState shift, int x, int y)
{
    int const way = Length() - ThumbLength();
    // way is the divisor below, and is zero when the thumb fills the bar.
    if (MouseCapture() && shift.Has(ssLeft) && way > 0)
        MoveTo(MulDiv(Along({x, y}) - grip_, Last(), way));
    TCustomControl::MouseMove(shift, x, y);
}

void TScrollBar::MouseUp(TMouseButton button, TShiftState shift, int x, int y)
{
    Invalidate();
    TCustomControl::MouseUp(button, shift, x, y);
}

// Shades of what lies behind, so that it goes with any colours.
void TScrollBar::Paint()
{
    constexpr int kTrack = 20, kThumb = 64, kLitThumb = 100;
    TSmoothCanvas(canvas_).RoundRect({0, 0, double(Width()), double(Height())}, 0).Fill(clBlack, kTrack);
    if (Last() == 0)
        return;
    double const start = ThumbStart() + 1;
    double const end = ThumbStart() + ThumbLength() - 1;
    double const near = kThumbMargin;
    double const far = (kind_ == sbVertical ? Width() : Height()) - kThumbMargin;
    TRectF const thumb = kind_ == sbVertical ? TRectF{near, start, far, end} : TRectF{start, near, end, far};
    bool const lit = MouseInside() || MouseCapture();
    TSmoothCanvas(canvas_).RoundRect(thumb, (far - near) / 2).Fill(clBlack, lit ? kLitThumb : kThumb);
}

}
