#include "kvzscrollbar.h"

#include "platform/ui/control/application.h"
#include "platform/ui/pack/controls/skin_parts.h"

namespace disctorch {
namespace {

constexpr int kShortestThumb = 7;

// The pictures of an element; the same again for each state.
enum Picture { kFirstArrow, kSecondArrow, kThumbStart, kThumbEnd, kThumbMiddle, kGroove, kPictureCount };
constexpr int kStates = 3;

}

TKVZScrollBar::TKVZScrollBar(TComponent* owner, TScrollBarKind kind) : ScrollBarControl(owner)
{
    Kind = kind;
    LargeChange = 5;
}

// Layout.

bool TKVZScrollBar::Accepts(const TKVZSkinElement& element) const
{
    return element.GetPictures().Count() >= kPictureCount * kStates && !element.GetPictures()[kGroove].Empty();
}

void TKVZScrollBar::SkinChanged()
{
    if (Kind == sbVertical)
        SetWidth(kScrollBarSize);
    else
        SetHeight(kScrollBarSize);
    ScrollBarControl::SkinChanged();
}

void TKVZScrollBar::SetBounds(int left, int top, int width, int height)
{
    if (auto* element = Element()) {
        const TBitmap& groove = element->GetPictures()[kGroove];
        (Kind == sbVertical ? width : height) = Kind == sbVertical ? groove.Width() : groove.Height();
    }
    ScrollBarControl::SetBounds(left, top, width, height);
}

int TKVZScrollBar::ArrowLength() const
{
    auto* const element = Element();
    if (!element)
        return kScrollBarSize;
    const TBitmap& arrow = element->GetPictures()[kFirstArrow];
    return Kind == sbVertical ? arrow.Height() : arrow.Width();
}

int TKVZScrollBar::ThumbLength(int track) const
{
    int shortest = kShortestThumb;
    if (auto* element = Element()) {
        const TBitmap& start = element->GetPictures()[kThumbStart];
        const TBitmap& end = element->GetPictures()[kThumbEnd];
        shortest = Kind == sbVertical ? start.Height() + end.Height() : start.Width() + end.Width();
    }
    return std::max(static_cast<int>(int64_t(track) * ThumbSize / 100), shortest);
}

// Goes no further than Max.
void TKVZScrollBar::MinChanged()
{
    Min = std::min<int>(Min, Max);
    Settle();
}

// Input.

// The bar moves after its listeners have heard of the press, unless they end it.
void TKVZScrollBar::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    if (TabStop)
        SetFocus();
    Ref<TControl> const self = this;
    SkinnedControl::MouseDown(button, shift, x, y);
    if (self && MouseCapture())
        PressAt({x, y});
}

// Arrows go on while they are held, wherever the pointer is, and look so.
bool TKVZScrollBar::Repeats(int part) const
{
    return IsArrow(part) || ScrollBarControl::Repeats(part);
}

TSkinState TKVZScrollBar::State(int part) const
{
    return IsArrow(part) && part == PressedPart() ? skDown : ScrollBarControl::State(part);
}

// Listeners hear of the wheel also at the end of the range.
bool TKVZScrollBar::MouseWheel(TShiftState shift, int delta, TPoint place)
{
    if (ScrollBarControl::MouseWheel(shift, delta, place))
        return true;
    int const before = Value;
    ScrollBy(-delta / kWheelNotch);
    if (Value == before)
        OnChange(this);
    return true;
}

// Painting.

void TKVZScrollBar::Paint()
{
    canvas_.FillRect(ClientRect(), BackColor);
    if (auto* element = Element())
        PaintSkin(element->GetPictures());
    else if (!PaintTheme())
        PaintFlat();
}

void TKVZScrollBar::PaintSkin(const SkinPictures& pictures)
{
    auto const picture = [&](int part, int index) -> const TBitmap& {
        int const state = Enabled() ? State(part) : skNormal;
        return pictures[index + state * kPictureCount];
    };
    auto const paint_groove = [&](const TRect& area, int state) {
        TCanvasPart const part(canvas_, area);
        const TBitmap& groove = pictures[kGroove + state * kPictureCount];
        canvas_.SmoothDraw(ClientRect().Moved(-area.left, -area.top), groove, groove.Area());
    };
    paint_groove(ClientRect(), Hot() ? skActive : skNormal);
    TRect const thumb = PartRect(kThumb);
    // Up to the middle of the thumb, whose ends may be round.
    TPoint const middle = thumb.Centre();
    if (State(kPageBack) == skDown)
        paint_groove(Kind == sbVertical ? TRect{0, 0, Width(), middle.y} : TRect{0, 0, middle.x, Height()}, skDown);
    if (State(kPageOn) == skDown)
        paint_groove(
            Kind == sbVertical ? TRect{0, middle.y, Width(), Height()} : TRect{middle.x, 0, Width(), Height()}, skDown);

    std::vector const pieces{picture(kThumb, kThumbStart), picture(kThumb, kThumbMiddle), picture(kThumb, kThumbEnd)};
    if (!thumb.Empty())
        (Kind == sbVertical ? DrawSkinBarVert : DrawSkinBarHorz)(canvas_, thumb, pieces, false);
    canvas_.Draw(0, 0, picture(kArrowBack, kFirstArrow));
    TPoint const second = PartRect(kArrowOn).TopLeft();
    canvas_.Draw(second.x, second.y, picture(kArrowOn, kSecondArrow));
}

bool TKVZScrollBar::PaintTheme()
{
    bool const vertical = Kind == sbVertical;
    auto const paint = [&](const TRect& rect, int part, int state) {
        return DrawThemeRect(canvas_, rect, "SCROLLBAR", part, state);
    };
    if (!paint(ClientRect(), vertical ? 6 : 4, 1 + State(kPageOn)))
        return false;
    paint(PartRect(kArrowBack), 1, (vertical ? 1 : 9) + State(kArrowBack));
    paint(PartRect(kArrowOn), 1, (vertical ? 5 : 13) + State(kArrowOn));
    paint(PartRect(kThumb), vertical ? 3 : 2, 1 + State(kThumb));
    return true;
}

void TKVZScrollBar::PaintFlat()
{
    for (int part : {kArrowBack, kArrowOn, kThumb})
        if (!PartRect(part).Empty())
            PaintPart(part);
    DrawFlatBorder(canvas_, ClientRect(), BorderStyle, Active() ? ActBorderColor : BorderColor);
}

void TKVZScrollBar::PaintPart(int part)
{
    TRect const rect = PartRect(part);
    bool const down = State(part) == skDown;
    bool const active = Active() && !down;
    TColor const from = down ? DownFaceColor : active ? ActFaceColor : FaceColor;
    TColor const to = down ? DownFaceColorEnd : active ? ActFaceColorEnd : FaceColorEnd;
    if (!Gradient)
        canvas_.FillRect(rect, from);
    else if (Kind == sbVertical)
        canvas_.GradientRight(rect, from, to);
    else
        canvas_.GradientDown(rect, from, to);

    DrawPartBorder(
        canvas_, rect, BorderStyle, active, down, active ? ActBorderColor : BorderColor, Gradient ? clNone : from);
    if (part == kThumb)
        return;
    bool const first = part == kArrowBack;
    TArrow const arrow = Kind == sbVertical ? (first ? arUp : arDown) : first ? arLeft : arRight;
    DrawArrow(canvas_, rect.Moved(down, down), arrow, Enabled() ? clBtnText : clGrayText);
}

}
