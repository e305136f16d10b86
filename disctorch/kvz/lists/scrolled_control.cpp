#include "scrolled_control.h"

#include "platform/ui/control/application.h"

namespace disctorch {

ScrolledControl::ScrolledControl(TComponent* owner) : TWinControl(owner)
{
    ControlStyle = {csDoubleClicks, csCaptureMouse};
    TabStop = true;
    auto prepare = [this](auto* bar) {
        bar->SetParent(this);
        bar->SetVisible(false);
        bar->SetBounds(0, 0, kScrollBarSize, kScrollBarSize);
        bar->OnChange = {this, &ScrolledControl::ScrollChange};
    };
    prepare(v_scroll_);
    prepare(h_scroll_);
}

// Layout.

void ScrolledControl::Rearrange()
{
    arranged_ = false;
    Invalidate();
}

void ScrolledControl::KeepArranged()
{
    if (std::exchange(arranged_, true))
        return;
    ScrollRanges ranges;
    v_shown_ = h_shown_ = false;
    for (int i = 0; i < 3; i++) {
        ranges = Arrange(ContentRect());
        v_shown_ |= ScrollsVisible && ranges.vertical.total > ranges.vertical.fitting;
        h_shown_ |= ScrollsVisible && ranges.horizontal.total > ranges.horizontal.fitting;
    }
    SetRange(*v_scroll_, ranges.vertical);
    SetRange(*h_scroll_, ranges.horizontal);
    PlaceBars();
    DressBars();
}

template <class Bar>
void ScrolledControl::SetRange(Bar& bar, const ScrollRange& range)
{
    bar.Max = std::max(range.total - range.fitting, 0);
    bar.ThumbSize = static_cast<int>(int64_t{range.fitting} * 100 / std::max(range.total, 1));
    bar.SmallChange = range.small_change;
    bar.LargeChange = range.large_change;
}

void ScrolledControl::Resize()
{
    Rearrange();
    TWinControl::Resize();
}

// The bars lie on the frame's inner line, or on the whole frame when it is flat.
TRect ScrolledControl::BarsRect() const
{
    TRect const all = ClientRect();
    if (!ShowBorder || BorderStyle != sRect3D)
        return all;
    return {2, 2, all.right - 1, all.bottom - 1};
}

TRect ScrolledControl::ContentRect() const
{
    TRect rect = ClientRect().Inset(BorderWidth());
    TRect const bars = BarsRect();
    if (v_shown_)
        rect.right = std::min(rect.right, bars.right - v_scroll_->Width());
    if (h_shown_)
        rect.bottom = std::min(rect.bottom, bars.bottom - h_scroll_->Height());
    return rect;
}

void ScrolledControl::PlaceBars()
{
    TRect const rect = BarsRect();
    int const right = rect.right - v_scroll_->Width();
    int const bottom = rect.bottom - h_scroll_->Height();
    v_scroll_->SetVisible(v_shown_);
    h_scroll_->SetVisible(h_shown_);
    v_scroll_->SetBounds({right, rect.top, rect.right, h_shown_ ? bottom : rect.bottom});
    h_scroll_->SetBounds({rect.left, bottom, v_shown_ ? right : rect.right, rect.bottom});
    if (BorderStyle == sFlatRoundRect)
        SetRegion(TRegion::Rounded(rect, 5));
    else
        SetRegion({});
}

void ScrolledControl::DressBars()
{
    auto dress = [this](auto* bar) {
        bar->BorderStyle = BorderStyle;
        bar->Gradient = Gradient;
        bar->BorderColor = ColorBorder;
        bar->ActBorderColor = ColorBorderActive;
        bar->BackColor = ColorBack;
        bar->FaceColor = ColorScrollFace;
        bar->FaceColorEnd = ColorScrollFaceEnd;
        bar->ActFaceColor = ColorScrollFaceActive;
        bar->ActFaceColorEnd = ColorScrollFaceActiveEnd;
        bar->DownFaceColor = ColorScrollFaceDown;
        bar->DownFaceColorEnd = ColorScrollFaceDownEnd;
    };
    dress(v_scroll_);
    dress(h_scroll_);
}

void ScrolledControl::PaintBorder()
{
    TRect const all = ClientRect();
    int const right = all.right - 1;
    int const bottom = all.bottom - 1;
    if (!ShowBorder)
        return;
    if (BorderStyle == sFlatRect)
        canvas_.FrameRect(all, LineColor());
    if (BorderStyle == sFlatRoundRect)
        canvas_.RoundRect(all, 5, LineColor(), clNone);
    if (BorderStyle != sRect3D)
        return;
    TColor const inner = Active() ? cl3DDkShadow : BackColor();
    canvas_.FillRect({0, bottom, right, bottom + 1}, clBtnHighlight);
    canvas_.FillRect({right, 0, right + 1, bottom + 1}, clBtnHighlight);
    canvas_.FillRect({0, 0, right, 1}, clBtnShadow);
    canvas_.FillRect({0, 0, 1, bottom}, clBtnShadow);
    canvas_.FillRect({1, 1, right, 2}, inner);
    canvas_.FillRect({1, 1, 2, bottom}, inner);
    canvas_.FillRect({1, bottom - 1, right, bottom}, clBtnFace);
    canvas_.FillRect({right - 1, 1, right, bottom}, clBtnFace);
}

void ScrolledControl::PaintCheckBox(const TRect& box, bool checked, TColor color, TColor inside)
{
    canvas_.RoundRect(box, BorderStyle == sFlatRoundRect ? 3 : 0, color, inside);
    for (int i = 0; checked && i < 3; i++)
        canvas_.Polyline(
            {{{box.left + 2, box.top + 4 + i}, {box.left + 4, box.top + 6 + i}, {box.left + 9, box.top + 1 + i}}},
            color);
}

// Input.

bool ScrolledControl::WantKey(TKey key, TShiftState shift)
{
    if (key == VK_TAB || UsesKey(key))
        return true;
    bool pass_on = false;
    OnShortCut(this, key, shift, pass_on);
    return !pass_on;
}

void ScrolledControl::KeyDown(TKey& key, TShiftState shift)
{
    if (key == VK_TAB)
        Form()->SelectNext(true);
    else if (UsesKey(key))
        UseKey(key, shift);
    TWinControl::KeyDown(key, shift);
}

void ScrolledControl::MouseEnter()
{
    Invalidate();
    TWinControl::MouseEnter();
}

void ScrolledControl::MouseLeave()
{
    Invalidate();
    TWinControl::MouseLeave();
}

void ScrolledControl::DoEnter()
{
    Invalidate();
    TWinControl::DoEnter();
}

void ScrolledControl::DoExit()
{
    Invalidate();
    TWinControl::DoExit();
}

bool ScrolledControl::MouseWheel(TShiftState shift, int delta, TPoint place)
{
    if (TWinControl::MouseWheel(shift, delta, place))
        return true;
    KeepArranged();
    int const notches = delta / 120;
    if (v_scroll_->Max > 0)
        v_scroll_->Value = v_scroll_->Value - notches * WheelStep().height;
    else
        h_scroll_->Value = h_scroll_->Value - notches * WheelStep().width;
    return v_scroll_->Max > 0 || h_scroll_->Max > 0;
}

}
