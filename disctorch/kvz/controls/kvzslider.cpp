#include "kvzslider.h"

#include "platform/ui/control/keys.h"

namespace disctorch {
namespace {

constexpr int kWheelStep = 5;

// The pictures of an element: three for the bar, then those for the thumb or the fill; the same again for a slider
// under the pointer. The masks of all follow, then everything for upright sliders.
class Pictures {
public:
    Pictures(const TKVZSkinElement& element, bool progress, bool upright)
        : all_(element.GetPictures())
        , mark_pieces_(progress && element.GetData(1) > 0 ? 3 : 1)
        , first_(upright ? Count() : 0)
    {
    }
    bool AreThere() const { return all_.Count() >= first_ + Count(); }
    std::vector<TBitmap> Bar(bool lit) const { return all_.Pieces(Start(lit), kBarPieces, ToMasks()); }
    std::vector<TBitmap> Mark(bool lit) const { return all_.Pieces(Start(lit) + kBarPieces, mark_pieces_, ToMasks()); }

private:
    static constexpr int kBarPieces = 3;
    int ToMasks() const { return 2 * (kBarPieces + mark_pieces_); }
    int Count() const { return ToMasks() * (all_.HasMasks() ? 2 : 1); }
    int Start(bool lit) const { return first_ + (lit ? kBarPieces + mark_pieces_ : 0); }

    const SkinPictures& all_;
    int const mark_pieces_;
    int const first_;
};

}

// Values.

void TKVZSlider::SetMinValue(int value)
{
    if (value >= max_)
        return;
    min_ = value;
    SetValue(value_);
    Invalidate();
}

void TKVZSlider::SetMaxValue(int value)
{
    if (value <= min_)
        return;
    max_ = value;
    SetValue(value_);
    Invalidate();
}

void TKVZSlider::SetValue(int value)
{
    value = std::clamp(value, min_, max_);
    if (std::exchange(value_, value) == value)
        return;
    Invalidate();
    OnChange(this);
}

// Skin.

std::string TKVZSlider::ElementName() const
{
    constexpr const char* kNames[] = {"TKVZSlider_tSlider", "TKVZSlider_tProgress", "TKVZSlider_tInnerSlider"};
    return kNames[Type];
}

bool TKVZSlider::Accepts(const TKVZSkinElement& element) const
{
    return Pictures(element, Type == tProgress, Upright()).AreThere();
}

void TKVZSlider::SkinChanged()
{
    SetBounds(Bounds());
    SkinnedControl::SkinChanged();
}

// The ends of the bar are always whole.
void TKVZSlider::SetBounds(int left, int top, int width, int height)
{
    if (auto* element = Element()) {
        auto const bar = Pictures(*element, Type == tProgress, Upright()).Bar(false);
        if (Upright())
            height = std::max(height, bar[0].Height() + bar[2].Height());
        else
            width = std::max(width, bar[0].Width() + bar[2].Width());
    }
    SkinnedControl::SetBounds(left, top, width, height);
}

// Layout.

TRect TKVZSlider::Place(Span along, Span across) const
{
    return Upright() ? TRect{across.from, Height() - along.to, across.to, Height() - along.from}
                     : TRect{along.from, across.from, along.to, across.to};
}

int TKVZSlider::Margin() const
{
    if (auto* element = Element())
        return element->GetShift(0);
    if (Type != tProgress)
        return Type == tInnerSlider;
    return Smooth && (BorderStyle == bsFlatRect || BorderStyle == bsFlatRoundRect) ? 1 : 2;
}

int TKVZSlider::Thumb() const
{
    if (Type == tProgress)
        return 0;
    auto* const element = Element();
    if (!element)
        return ThumbLength;
    TBitmap const thumb = Pictures(*element, false, Upright()).Mark(false)[0];
    return Upright() ? thumb.Height() : thumb.Width();
}

TKVZSlider::Span TKVZSlider::Mark() const
{
    int const margin = Margin();
    int const way = static_cast<int>(int64_t(Travel()) * (int64_t(value_) - min_) / (int64_t(max_) - min_));
    return Type == tProgress ? Span{margin, margin + way} : Span{margin + way, margin + way + Thumb()};
}

// Input.

void TKVZSlider::PointTo(int along)
{
    int64_t const travel = Travel();
    if (travel <= 0)
        return;
    int64_t const way = std::clamp<int64_t>(along + grip_ - Thumb() / 2 - Margin(), 0, travel);
    SetValue(static_cast<int>(min_ + (way * (int64_t(max_) - min_) + travel / 2) / travel));
}

// A thumb that is hit stays under the pointer as it lies; otherwise its middle comes there.
void TKVZSlider::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    if (TabStop)
        SetFocus();
    dragging_ = true;
    int const along = Along({x, y});
    int const middle = Mark().from + Thumb() / 2;
    grip_ = std::abs(along - middle) < Thumb() / 2 ? middle - along : 0;
    Invalidate();
    PointTo(along);
    SkinnedControl::MouseDown(button, shift, x, y);
}

void TKVZSlider::MouseMove(TShiftState shift, int x, int y)
{
    if (dragging_)
        PointTo(Along({x, y}));
    SkinnedControl::MouseMove(shift, x, y);
}

void TKVZSlider::MouseUp(TMouseButton button, TShiftState shift, int x, int y)
{
    Drop();
    SkinnedControl::MouseUp(button, shift, x, y);
}

void TKVZSlider::Drop()
{
    dragging_ = false;
    Invalidate();
}

bool TKVZSlider::MouseWheel(TShiftState shift, int delta, TPoint place)
{
    if (SkinnedControl::MouseWheel(shift, delta, place))
        return true;
    if (!Focused())
        return false;
    SetValue(value_ + delta / kWheelNotch * kWheelStep);
    return true;
}

bool TKVZSlider::UsesKey(TKey key) const
{
    return key == VK_HOME || key == VK_END ||
        (Upright() ? key == VK_UP || key == VK_DOWN : key == VK_LEFT || key == VK_RIGHT);
}

bool TKVZSlider::WantKey(TKey key, TShiftState shift)
{
    return UsesKey(key) || KeepsKey(this, OnShortCut, key, shift);
}

void TKVZSlider::KeyDown(TKey& key, TShiftState shift)
{
    SkinnedControl::KeyDown(key, shift);
    if (!UsesKey(key))
        return;
    int const step = key == VK_RIGHT || key == VK_UP ? 1 : -1;
    SetValue(key == VK_HOME ? min_ : key == VK_END ? max_ : value_ + step);
}

// Painting.

void TKVZSlider::Paint()
{
    if (!Transparent)
        canvas_.FillRect(ClientRect(), ParentColor ? Color : BackColor);
    if (auto* element = Element())
        PaintSkin(*element);
    else if (!PaintTheme())
        PaintFlat();
}

void TKVZSlider::PaintSkin(const TKVZSkinElement& element)
{
    Pictures const pictures(element, Type == tProgress, Upright());
    auto const middle = [&](const TBitmap& picture) {
        int const thickness = Upright() ? picture.Width() : picture.Height();
        int const from = (Thickness() - thickness) / 2;
        return Span{from, from + thickness};
    };
    auto const paint_bar = [&](Span along, std::span<const TBitmap> pieces) {
        (Upright() ? DrawSkinBarVert : DrawSkinBarHorz)(canvas_, Place(along, middle(pieces[0])), pieces, false);
    };
    paint_bar({0, Length()}, pictures.Bar(Lit()));

    auto const mark = pictures.Mark(Lit());
    auto const [from, to] = Mark();
    if (mark.size() > 1) {
        if (to > from)
            paint_bar({from, std::max(to, from + 2)}, mark);
        return;
    }
    // The thumb, or tiles as far as the fill goes.
    TRect const filled = Place({from, to}, middle(mark[0]));
    TCanvasPart const part(canvas_, filled);
    int const size = Upright() ? mark[0].Height() : mark[0].Width();
    for (int at = 0; at < to - from && size > 0; at += size)
        canvas_.Draw(Upright() ? 0 : at, Upright() ? filled.Height() - at - size : 0, mark[0]);
}

bool TKVZSlider::PaintTheme()
{
    bool const on_line = Type == tSlider;
    if (!DrawThemeRect(canvas_, LineRect(), on_line ? "TRACKBAR" : "PROGRESS", Upright() ? 2 : 1, on_line))
        return false;
    if (Type == tProgress)
        DrawThemeRect(canvas_, MarkRect(), "PROGRESS", Upright() ? 4 : 3, 0);
    else
        DrawThemeRect(canvas_, MarkRect(), "TRACKBAR", Upright() ? 6 : 3, Lit() ? 4 : 1);
    return true;
}

TRect TKVZSlider::LineRect() const
{
    int const line = Type == tSlider ? std::min<int>(LineHeight, Thickness()) : Thickness();
    int const from = (Thickness() - line) / 2;
    return Place({0, Length()}, {from, from + line});
}

TRect TKVZSlider::MarkRect() const
{
    return Place(Mark(), {Margin(), Thickness() - Margin()});
}

void TKVZSlider::PaintFlat()
{
    TColor const mark = Lit() ? ActiveThumbColor : ThumbColor;
    TColor const mark_end = Lit() ? ActiveThumbColorEnd : ThumbColorEnd;
    if (Type == tProgress) {
        PaintPiece(ClientRect(), BackColor, BackColor, BorderStyle);
        for (const TRect& block : Blocks())
            FillFace(canvas_, block, mark, mark_end, Gradient);
        PaintText();
        return;
    }
    bool const flat = BorderStyle == bsFlatRect || BorderStyle == bsFlatRoundRect;
    PaintPiece(LineRect(), Lit() ? ActiveLineColor : LineColor, Lit() ? ActiveLineColorEnd : LineColorEnd, BorderStyle);
    PaintPiece(MarkRect(), mark, mark_end, flat ? bsFlatRect : bsRect3DRaised);
    PaintGrip();
}

void TKVZSlider::PaintPiece(const TRect& rect, TColor from, TColor to, TKVZSliderStyle style)
{
    TColor const dark = Lit() ? cl3DDkShadow : clBtnShadow;
    FillFace(canvas_, rect, from, to, Gradient);
    if (style == bsRect3DLowered)
        canvas_.FrameRect(rect, dark, clBtnHighlight);
    else if (style == bsRect3DRaised)
        canvas_.FrameRect(rect, clBtnHighlight, dark);
    else
        canvas_.FrameRect(rect, LitBorder());
}

std::vector<TRect> TKVZSlider::Blocks() const
{
    auto const [from, to] = Mark();
    Span const across{Margin(), Thickness() - Margin()};
    if (Smooth)
        return {Place({from, to}, across)};
    std::vector<TRect> blocks;
    int const step = std::max<int>(ThumbLength, 1) + std::max<int>(ThumbInterval, 0);
    for (int at = from; at < to; at += step)
        blocks.push_back(Place({at, std::min(at + ThumbLength, Length() - Margin())}, across));
    return blocks;
}

void TKVZSlider::PaintText()
{
    int64_t const percent = (int64_t(value_) - min_) * 100 / (int64_t(max_) - min_);
    std::string const text = NumericValue ? std::to_string(percent) + "%" : *Caption;
    canvas_.TextRect(ClientRect(), text, {.horizontal = taCenter, .vertical = taVerticalCenter});
}

// Two lines across the thumb, and arrows that point along the slider.
void TKVZSlider::PaintGrip()
{
    TRect const thumb = MarkRect();
    if (ThumbLines && Type == tSlider && !Upright())
        for (int y : {thumb.top + 2, thumb.bottom - 3})
            canvas_.FillRect({thumb.left + 2, y, thumb.right - 2, y + 1}, LitBorder());
    if (!Arrows)
        return;
    int const size = std::min({thumb.Width(), thumb.Height()});
    int const gap = std::max(size / 5, 4);
    auto const [from, to] = Mark();
    int const middle = (from + to) / 2;
    for (int i = 0; 4 * i < size; i++) {
        Span const across{(Thickness() - size / 2) / 2 + i, (Thickness() + size / 2) / 2 - i};
        canvas_.FillRect(Place({middle + gap / 2 + i, middle + gap / 2 + i + 1}, across), LitBorder());
        canvas_.FillRect(Place({middle - gap / 2 - i - 1, middle - gap / 2 - i}, across), LitBorder());
    }
}

}
