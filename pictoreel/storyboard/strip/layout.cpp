/*
 * Works out where slides, transitions, captions and the scroll bar stand, and answers hit tests,
 * drop places and scrolling from that. Arrange turns sizes, skin and item count into grid_,
 * caption_height_ and the bar's range, so it must run after a change to one of these. The scroll
 * position is subtracted in CellRect, on which the slide, transition and caption rectangles build,
 * so they are in the control's own coordinates.
 */
#include "platform/ui/control/application.h"
#include "storyboard.h"

#include <climits>

namespace pictoreel {
namespace {

constexpr int kAboveCaption = 5;

}

void StoryBoard::Arrange()
{
    // At least 1, because FirstShown, DropAt and the column count divide by the cell size built
    // from these.
    for (Property<int>* size : {&FrameWidth, &FrameHeight, &TransWidth, &TransHeight})
        *size = std::max<int>(*size, 1);
    for (Property<int>* gap : {&XBetweenItem, &YBetweenItem})
        *gap = std::max<int>(*gap, 0);

    TBitmap nothing;
    TCanvas measure(nothing);
    measure.Font = CaptionFont();
    caption_height_ = measure.TextHeight("");
    if (GetSkinData()) {
        // Skin margins above and below the text count as caption height; a negative margin counts
        // as 0.
        SkinPiece const caption = CellsOf(lkNormal).Caption;
        caption_height_ +=
            std::max(caption.left_top.y, 0) + std::max(caption.place.Height() - caption.right_bottom.y, 0);
    }

    bool const across = ScrollType == Horizontal;
    TRect const framed = Framed();
    bar_->Kind = across ? sbHorizontal : sbVertical;
    bar_->SetSkinDataName(across ? "hscrollbar" : "vscrollbar");
    auto* const record = SkinData() ? SkinData()->Find<TspDataSkinScrollBarControl>(bar_->SkinDataName()) : nullptr;
    TSize const thick =
        record && !record->SkinRect->Empty() ? record->SkinRect->Size() : TSize{kScrollBarSize, kScrollBarSize};
    if (across)
        bar_->SetBounds({framed.left, framed.bottom - thick.height, framed.right, framed.bottom});
    else
        bar_->SetBounds({framed.right - thick.width, framed.top, framed.right, framed.bottom});

    // The scroll bar keeps its room while it is hidden, so that the rows don't change with it.
    TSize const cell{
        FrameWidth + TransWidth + 2 * XBetweenItem, YBetweenItem + FrameHeight + kAboveCaption + caption_height_};
    // Sideways there is one endless row. Otherwise as many whole cells as fit before the bar, but
    // at least one: with cells 80 wide, 400 pixels give 399 / 80 = 4 columns and 401 give 5.
    int const columns = across ? INT_MAX : std::max((bar_->Left() - framed.left - 1) / cell.width, 1);
    // One more than the slides, so that the end item can be scrolled to.
    grid_ = {.count = GetCount() + 1, .per_line = columns, .cell = cell};
    int const extent = across ? grid_.count * cell.width : grid_.Lines() * cell.height;
    int const view = across ? framed.Width() : framed.Height();
    bar_->SetVisible(ShowScroll == svAlways || (ShowScroll == svAuto && extent >= view));
    bar_->PageSize = view;
    // With svAlways the bar can be visible though all fits; a Max of 0 then leaves nothing to
    // scroll.
    bar_->Max = bar_->Visible() && extent >= view ? extent : 0;
    Invalidate();
}

void StoryBoard::Resize()
{
    Arrange();
    TspSkinCustomControl::Resize();
}

TRect StoryBoard::Framed() const
{
    auto* const record = GetSkinData();
    return record ? record->Piece().BetweenCorners(ClientRect()) : ClientRect();
}

TRect StoryBoard::Inside() const
{
    TRect inside = Framed();
    if (bar_->Visible() && ScrollType == Horizontal)
        inside.bottom = bar_->Top();
    else if (bar_->Visible())
        inside.right = bar_->Left();
    return inside;
}

TRect StoryBoard::CellRect(int index) const
{
    TPoint const scrolled = ScrollType == Horizontal ? TPoint{bar_->Position, 0} : TPoint{0, bar_->Position};
    TRect const cell = grid_.CellOf(index).Moved(Framed().TopLeft() - scrolled);
    // A grid cell holds only the gaps on its left and top. Adding those on the right and bottom
    // makes neighbouring rectangles overlap by one gap.
    return {cell.left, cell.top, cell.right + XBetweenItem, cell.bottom + YBetweenItem};
}

TRect StoryBoard::FrameRect(int index) const
{
    return TRect::At(CellRect(index).TopLeft() + TPoint{XBetweenItem, YBetweenItem}, {FrameWidth, FrameHeight});
}

TRect StoryBoard::TransitionRect(int index) const
{
    TRect const frame = FrameRect(index);
    // Centred on the slide's height: a slide from 10 to 50 and a transition 20 high give a top of
    // (10 + 50 - 20) / 2 = 20.
    return TRect::At(
        {frame.right + XBetweenItem, (frame.top + frame.bottom - TransHeight) / 2}, {TransWidth, TransHeight});
}

TRect StoryBoard::CaptionRect(int index) const
{
    TRect const frame = FrameRect(index);
    int const top = frame.bottom + kAboveCaption;
    return {frame.left, top, frame.right, top + caption_height_};
}

int StoryBoard::FirstShown() const
{
    auto const [width, height] = grid_.cell;
    // Going down, the division comes first to get whole rows: position 250 with cells 100 high and
    // four per row gives 2 * 4 = 8, the first slide of a row that is partly seen.
    return ScrollType == Horizontal ? bar_->Position / width : bar_->Position / height * grid_.per_line;
}

// Tests only the right and bottom edges, so it suits loops that start at FirstShown and stop at
// the first cell that fails.
bool StoryBoard::Shows(int index) const
{
    TRect const inside = Inside();
    TPoint const place = FrameRect(index).TopLeft();
    return place.x < inside.right && place.y < inside.bottom;
}

StoryBoard::Place StoryBoard::GetObjectByCoordinate(int x, int y) const
{
    if (!Inside().Has({x, y}))
        return {};
    for (int i = FirstShown(); i <= GetCount() && Shows(i); i++) {
        SBItem* const item = ItemAt(i);
        TRect const frame = FrameRect(i);
        // The union also covers the strip between slide and caption. The end item reacts on its
        // slide alone, as its caption place is left out.
        if (frame.Has({x, y}) || (i < GetCount() && (frame | CaptionRect(i)).Has({x, y})))
            return {item, sbiFrame, frame};
        if (TRect const transition = TransitionRect(i); transition.Has({x, y}))
            return {item, sbiTransition, transition};
    }
    return {};
}

StoryBoard::Drop StoryBoard::DropAt(TPoint place) const
{
    auto const [width, height] = grid_.cell;
    TPoint const first = CellRect(0).TopLeft();
    // first already contains the scroll offset, so the difference counts from the top of the
    // content, not of the view.
    int const row = ScrollType == Vertical ? std::max(place.y - first.y, 0) / height : 0;
    // Left or right of a slide's middle. The right end of a row and the begin of the next are one index.
    int const column =
        std::min(std::max(place.x - first.x - XBetweenItem + width - FrameWidth / 2, 0) / width, grid_.per_line);
    int const index = row * grid_.per_line + column;
    TRect const inside = Inside();
    // Built from row and column, not from index, so that a drop at the right end of a row is
    // marked there and not at the begin of the next row.
    TRect const gap = index < GetCount()
        ? TRect::At(first + TPoint{column * width, row * height}, {XBetweenItem, height})
        : CellRect(GetCount());
    // Keeps the mark, three pixels wide, within the view. The inner max keeps the upper bound from
    // falling below the lower one, which std::clamp requires.
    int const middle =
        std::clamp(gap.left + XBetweenItem / 2, inside.left + 1, std::max(inside.right - 2, inside.left + 1));
    int const top = gap.top + YBetweenItem;
    return {std::min(index, GetCount()), {middle - 1, top, middle + 2, top + FrameHeight}};
}

bool StoryBoard::IsVisible(int index) const
{
    TRect const place = FrameRect(index) | CaptionRect(index);
    // A slide that is partly cut off, or whose caption is, counts as not visible.
    return (place & Inside()) == place;
}

void StoryBoard::MakeVisible(int index)
{
    ScrollTo(CellRect(index));
}

// Where not all has room, its beginning shows.
void StoryBoard::ScrollTo(const TRect& rect)
{
    TRect const inside = Inside();
    bool const across = ScrollType == Horizontal;
    int const before = across ? rect.left - inside.left : rect.top - inside.top;
    int const behind = across ? rect.right - inside.right : rect.bottom - inside.bottom;
    // Moving forward stops when the beginning reaches the edge: with before = 30 and behind = 50
    // it moves by 30, not 50.
    if (before < 0 || behind > 0)
        bar_->Position = bar_->Position + (before < 0 ? before : std::min(before, behind));
}

}
