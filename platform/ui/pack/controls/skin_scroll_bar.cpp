#include "skin_scroll_bar.h"

#include "platform/ui/control/application.h"

namespace ui {
namespace {

constexpr int kShortestThumb = 28;
constexpr int kWheelSteps = 3;

}

TspSkinScrollBar::TspSkinScrollBar(TComponent* owner) : ScrollBarControl(owner)
{
    SetBounds(0, 0, 121, kScrollBarSize);
}

int TspSkinScrollBar::Range() const
{
    return std::max(ScrollBarControl::Range() - std::max<int>(PageSize, 0), 0);
}

int TspSkinScrollBar::ArrowLength() const
{
    int arrow = Kind == sbVertical ? Width() : Height();
    if (auto* const record = GetSkinData())
        arrow = Kind == sbVertical ? record->UpButtonRect->Height() : record->UpButtonRect->Width();
    return std::min(arrow, Length() / 2);
}

int TspSkinScrollBar::ThumbLength(int track) const
{
    int const range = Range();
    return range == 0 ? track : std::max(MulDiv(track, PageSize, range + PageSize), kShortestThumb);
}

TspSkinScrollBar::Span TspSkinScrollBar::Track() const
{
    auto const [from, to] = ScrollBarControl::Track();
    auto* const record = GetSkinData();
    TRect const room = record ? record->Piece().ClientIn(ClientRect()) : ClientRect();
    return {std::max(Along(room.TopLeft()), from), std::min(Along({room.right, room.bottom}), to)};
}

TSkinState TspSkinScrollBar::State(int part) const
{
    return Range() == 0 ? skDisabled : ScrollBarControl::State(part);
}

bool TspSkinScrollBar::MouseWheel(TShiftState shift, int delta, TPoint place)
{
    if (ScrollBarControl::MouseWheel(shift, delta, place))
        return true;
    ScrollBy(int64_t(-delta / kWheelNotch) * kWheelSteps * SmallChange);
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
    ScrollBarControl::CreateControlSkinImage(canvas);
    auto* const record = GetSkinData();
    const TBitmap& picture = SkinData()->Picture(*record);
    canvas.StretchDraw(PartRect(kArrowBack), picture, record->UpButtonLooks[State(kArrowBack)]);
    canvas.StretchDraw(PartRect(kArrowOn), picture, record->DownButtonLooks[State(kArrowOn)]);

    SkinPiece thumb = record->Thumb;
    thumb.place = record->ThumbLooks[State(kThumb)];
    DrawSkinRect(canvas, PartRect(kThumb), picture, thumb);
}

}
