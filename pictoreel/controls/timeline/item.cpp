/*
 * Answers for the state of a timeline item and paints it. Selection is not stored here but read
 * from the timeline, and an item counts as enabled only while its owners and the timeline are too.
 * Rectangles are the track area's until GetItemRect shifts them to the timeline's.
 */
#include "item.h"

#include "timeline.h"
#include "track_area.h"

namespace pictoreel {

const TFont& TKIVDrawItem3::Font() const
{
    return OwnFont() ? *OwnFont() : *timeline_.Font;
}

void TKIVDrawItem3::SetVisible(bool visible)
{
    if (std::exchange(visible_, visible) != visible)
        timeline_.RowsChanged();
}

bool TKIVDrawItem3::Enabled() const
{
    return enabled_ && (OwnerItem() ? OwnerItem()->Enabled() : timeline_.Enabled());
}

void TKIVDrawItem3::SetEnabled(bool enabled)
{
    if (std::exchange(enabled_, enabled) != enabled)
        EnabledChanged();
}

bool TKIVDrawItem3::Selected() const
{
    return this == timeline_.GetSelectSelection() || this == timeline_.ActiveRow();
}

void TKIVDrawItem3::SetSelected(bool selected)
{
    if (selected == Selected())
        return;
    // Deselecting works on a disabled item too; selecting one does nothing.
    if (!selected)
        timeline_.Deselect(*this);
    else if (Enabled())
        timeline_.Select(this);
}

TRect TKIVDrawItem3::PaintRect() const
{
    return DrawRect() & timeline_.Area().ClientRect();
}

TRect TKIVDrawItem3::GetItemRect(bool full) const
{
    return (full ? DrawRect() : PaintRect()).Moved(0, timeline_.Area().Top());
}

void TKIVDrawItem3::RedrawMe()
{
    timeline_.FullRedrawLines();
}

void TKIVDrawItem3::Draw(TCanvas& canvas, const TRect& rect, const TRect& view)
{
    TRect const seen = rect & view;
    if (seen.Empty())
        return;
    // The origin is the first visible column and the item's full top. An item from 100 to 400 in a
    // view from 150 to 300 gets own_rect from -50 to 250 and own_view from 0 to 150.
    TPoint const corner{seen.left, rect.top};
    TRect const own_rect = rect.Moved(TPoint{} - corner), own_view = seen.Moved(TPoint{} - corner);
    TRect const picture{0, 0, own_view.right, own_rect.bottom};
    TCanvasPart const part(canvas, picture.Moved(corner));
    canvas.Font = Font();
    bool accept = true;
    timeline_.OnBeginDraw(&timeline_, this, canvas, picture, accept);
    // A refusal skips Paint and OnEndDraw, but PaintAfter still runs.
    if (accept) {
        Paint(canvas, own_rect, own_view);
        timeline_.OnEndDraw(&timeline_, this, canvas, picture);
    }
    PaintAfter(canvas, own_rect, own_view);
}

}
