#include "skin_scroll_bar.h"

#include "platform/ui/control/application.h"

#include <cmath>

namespace ui {
namespace {

constexpr int kShortestThumb = 16;
constexpr int kWheelSteps = 3;
constexpr int kNotch = 120;

}

TspSkinScrollBar::TspSkinScrollBar(TComponent* owner) : TspSkinPartsControl(owner)
{
    SetBounds(0, 0, 121, kScrollBarSize);
    ControlStyle = csCaptureMouse;
}

// Values.

int TspSkinScrollBar::Range() const
{
    return static_cast<int>(std::clamp<int64_t>(int64_t(Max) - Min - std::max<int>(PageSize, 0), 0, INT32_MAX));
}

void TspSkinScrollBar::Settle()
{
    Invalidate();
    Max = std::max<int>(Min, Max);
    int const position = static_cast<int>(std::clamp<int64_t>(Position, Min, int64_t(Min) + Range()));
    if (position != Position)
        Position = position;
    else if (std::exchange(told_, position) != position)
        OnChange(this);
}

void TspSkinScrollBar::ScrollBy(int64_t way)
{
    Position = static_cast<int>(std::clamp<int64_t>(Position + way, Min, int64_t(Min) + Range()));
}

// Layout.

int TspSkinScrollBar::ArrowLength() const
{
    int const length = Kind == sbVertical ? Height() : Width();
    int arrow = Kind == sbVertical ? Width() : Height();
    if (auto* const record = GetSkinData())
        arrow = Kind == sbVertical ? record->UpButtonRect->Height() : record->UpButtonRect->Width();
    return std::min(arrow, length / 2);
}

TspSkinScrollBar::Span TspSkinScrollBar::Track() const
{
    TRect room = ClientRect();
    if (auto* const record = GetSkinData())
        room = record->Piece().ClientIn(room);
    int const arrow = ArrowLength();
    return {std::max(Along(room.TopLeft()), arrow),
        std::min(Along({room.right, room.bottom}), Along({Width(), Height()}) - arrow)};
}

TspSkinScrollBar::Span TspSkinScrollBar::Thumb() const
{
    auto const [from, to] = Track();
    int const length = to - from;
    int const range = Range();
    if (length < kShortestThumb || range == 0)
        return {from, from};
    int const thumb = std::max(MulDiv(length, PageSize, range + PageSize), kShortestThumb);
    int const start = from + MulDiv(length - thumb, Position - Min, range);
    return {start, start + thumb};
}

TRect TspSkinScrollBar::PartRect(int part) const
{
    auto const [thumb_from, thumb_to] = Thumb();
    int const arrow = ArrowLength();
    int const end = Along({Width(), Height()});
    int const edges[] = {0, arrow, thumb_from, thumb_to, end - arrow, end};
    return Kind == sbVertical ? TRect{0, edges[part], Width(), edges[part + 1]}
                              : TRect{edges[part], 0, edges[part + 1], Height()};
}

int TspSkinScrollBar::PartAt(TPoint place) const
{
    for (int part = 0; part < kPartCount; part++)
        if (PartRect(part).Has(place))
            return part;
    return kNoPart;
}

// Input.

TSkinState TspSkinScrollBar::State(int part) const
{
    return Range() == 0                         ? skDisabled
        : part == kThumb && Pressed() == kThumb ? skDown
                                                : TspSkinPartsControl::State(part);
}

void TspSkinScrollBar::PartPressed(int part)
{
    grip_ = Along(Pointer()) - Thumb().from;
    switch (part) {
    case kArrowBack:
        return ScrollBy(-SmallChange);
    case kArrowOn:
        return ScrollBy(SmallChange);
    case kPageBack:
        return ScrollBy(-LargeChange);
    case kPageOn:
        return ScrollBy(LargeChange);
    }
}

void TspSkinScrollBar::MouseMove(TShiftState shift, int x, int y)
{
    TspSkinPartsControl::MouseMove(shift, x, y);
    if (Pressed() != kThumb)
        return;
    auto const [from, to] = Track();
    auto const thumb = Thumb();
    int const room = to - from - (thumb.to - thumb.from);
    if (room > 0)
        Position = Min + MulDiv(std::clamp(Along({x, y}) - grip_ - from, 0, room), Range(), room);
}

bool TspSkinScrollBar::MouseWheel(TShiftState shift, int delta, TPoint place)
{
    if (TspSkinPartsControl::MouseWheel(shift, delta, place))
        return true;
    ScrollBy(int64_t(-delta / kNotch) * kWheelSteps * SmallChange);
    return true;
}

// Painting.

void TspSkinScrollBar::CreateControlDefaultImage(TCanvas& canvas)
{
    canvas.FillRect(ClientRect(), ColorChannelsChange(clBtnFace, 16));
    bool const vertical = Kind == sbVertical;
    for (auto [part, arrow] :
        {std::pair(kArrowBack, vertical ? arUp : arLeft), {kArrowOn, vertical ? arDown : arRight}}) {
        DrawPlainFace(canvas, PartRect(part), State(part));
        DrawArrow(canvas, PartRect(part), arrow, State(part) == skDisabled ? clGrayText : clBtnText);
    }
    DrawPlainFace(canvas, PartRect(kThumb), State(kThumb));
}

void TspSkinScrollBar::CreateControlSkinImage(TCanvas& canvas)
{
    TspSkinPartsControl::CreateControlSkinImage(canvas);
    auto* const record = GetSkinData();
    const TBitmap& picture = SkinData()->Picture(*record);
    canvas.StretchDraw(PartRect(kArrowBack), picture, record->UpButtonLooks[State(kArrowBack)]);
    canvas.StretchDraw(PartRect(kArrowOn), picture, record->DownButtonLooks[State(kArrowOn)]);

    SkinPiece thumb = record->Thumb;
    thumb.place = record->ThumbLooks[State(kThumb)];
    DrawSkinRect(canvas, PartRect(kThumb), picture, thumb);
}

}
