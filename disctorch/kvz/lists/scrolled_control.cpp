#include "scrolled_control.h"

#include "platform/ui/control/application.h"

namespace disctorch {

ScrolledControl::ScrolledControl(TComponent* owner) : SkinnedControl(owner)
{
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
    Arranged();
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
    SkinnedControl::Resize();
}

TRect ScrolledControl::InsideBorder() const
{
    if (!ShowBorder)
        return ClientRect();
    if (!FrameElement())
        return ClientRect().Inset(BorderStyle == sFlatRect ? 1 : 2);
    const SkinPictures& frame = FrameElement()->GetPictures();
    int const first = FirstFramePicture();
    return {frame[first + 6].Width(), frame[first + 4].Height(), Width() - frame[first + 7].Width(),
        Height() - frame[first + 5].Height()};
}

// Without a skin the bars lie on the inner line of the frame, or on the whole of it when it is flat.
TRect ScrolledControl::BarsRect() const
{
    if (!ShowBorder || FrameElement())
        return InsideBorder();
    if (BorderStyle != sRect3D)
        return ClientRect();
    return {2, 2, Width() - 1, Height() - 1};
}

TRect ScrolledControl::ContentRect() const
{
    TRect rect = InsideBorder();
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
    // The header of a skin goes on above the bar.
    int const top = rect.top + (Element() ? GetHeaderHeight() : 0);
    v_scroll_->SetVisible(v_shown_);
    h_scroll_->SetVisible(h_shown_);
    v_scroll_->SetBounds({right, top, rect.right, h_shown_ ? bottom : rect.bottom});
    h_scroll_->SetBounds({rect.left, bottom, v_shown_ ? right : rect.right, rect.bottom});
    if (BorderStyle == sFlatRoundRect && !FrameElement())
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

// Painting.

void ScrolledControl::PaintFrame()
{
    PaintBorder();
    TRect face = InsideBorder();
    face.top += GetHeaderHeight();
    if (*ShareImage)
        (*ShareImage)->Draw(canvas_, face);
}

void ScrolledControl::PaintBorder()
{
    TRect const all = ClientRect();
    TColor const back = BackColor();
    if (ShowBorder && FrameElement()) {
        DrawActiveFrame(
            canvas_, all, FrameElement()->GetPictures(), Active(), back, FrameOf::kBox, FirstFramePicture());
        return;
    }
    canvas_.FillRect(all, back);
    if (!ShowBorder)
        return;
    if (BorderStyle != sRect3D) {
        DrawFlatBorder(canvas_, all, BorderStyle, LineColor());
        return;
    }
    DrawSunkenFrame(canvas_, all, clBtnShadow, clBtnHighlight);
    DrawSunkenFrame(canvas_, all.Inset(1), Active() ? cl3DDkShadow : back, clBtnFace);
}

int ScrolledControl::CheckBoxSize() const
{
    constexpr int kFlatSize = 11;
    const TKVZSkinElement* const element = CheckElement();
    return element ? element->GetPictures().PartSize(0).height : kFlatSize;
}

void ScrolledControl::PaintCheckBox(const TRect& box, bool checked, TColor color, TColor inside)
{
    if (const TKVZSkinElement* const element = CheckElement()) {
        canvas_.Draw(box.left, box.top, element->GetPictures().Pieces(checked ? 5 : 0, 1, 10)[0]);
        return;
    }
    canvas_.RoundRect(box, BorderStyle == sFlatRoundRect ? 3 : 0, color, inside);
    for (int i = 0; checked && i < 3; i++) {
        TPoint const tick[] = {{2, 4 + i}, {4, 6 + i}, {9, 1 + i}};
        canvas_.Polyline(std::vector{tick[0] + box.TopLeft(), tick[1] + box.TopLeft(), tick[2] + box.TopLeft()}, color);
    }
}

TColor ScrolledControl::GetHighlightColor() const
{
    if (!HasFocus())
        return ColorChannelsChange(ColorBack, -30);
    return Element() ? Element()->GetColor(2) : clHighlight;
}

TColor ScrolledControl::GetHighlightTextColor() const
{
    if (!HasFocus())
        return Font->color;
    return Element() ? Element()->GetColor(3) : clHighlightText;
}

void ScrolledControl::SetImages(Ref<TImageList>& list, TImageList* images)
{
    if (list == images)
        return;
    Closure<void()> const changed(this, &ScrolledControl::Rearrange);
    if (list)
        list->OnChange.Remove(changed);
    list = images;
    if (list)
        list->OnChange.Add(changed);
    Rearrange();
}

// Skin.

void ScrolledControl::ShareImageChanged()
{
    if (*ShareImage)
        (*ShareImage)->OnChange.Add({this, &ScrolledControl::Invalidate});
    Invalidate();
}

void ScrolledControl::SkinChanged()
{
    if (const TKVZSkinElement* const element = FrameElement()) {
        ColorBack = element->GetColor(0);
        ColorBackActive = element->GetColor(1);
    }
    Rearrange();
    SkinnedControl::SkinChanged();
}

// Input.

// A Cursor that the program has set since the last call is the control's own.
void ScrolledControl::ShowCursor(std::optional<TCursor> cursor)
{
    if (Cursor != shown_cursor_)
        own_cursor_ = Cursor;
    Cursor = shown_cursor_ = cursor.value_or(own_cursor_);
}

bool ScrolledControl::WantKey(TKey key, TShiftState shift)
{
    return UsesKey(key) || KeepsKey(this, OnShortCut, key, shift);
}

void ScrolledControl::KeyDown(TKey& key, TShiftState shift)
{
    if (UsesKey(key))
        UseKey(key, shift);
    SkinnedControl::KeyDown(key, shift);
}

bool ScrolledControl::MouseWheel(TShiftState shift, int delta, TPoint place)
{
    if (SkinnedControl::MouseWheel(shift, delta, place))
        return true;
    KeepArranged();
    int const notches = delta / kWheelNotch;
    if (v_scroll_->Max > 0)
        v_scroll_->Value = v_scroll_->Value - notches * WheelStep().height;
    else
        h_scroll_->Value = h_scroll_->Value - notches * WheelStep().width;
    return v_scroll_->Max > 0 || h_scroll_->Max > 0;
}

}
