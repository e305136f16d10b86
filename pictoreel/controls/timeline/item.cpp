#include "item.h"

#include "timeline.h"
#include "track_area.h"

namespace pictoreel {

const TFont& TKIVDrawItem3::Font() const
{
    if (font_)
        return *font_;
    return OwnerItem() ? OwnerItem()->Font() : *timeline_.Font;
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
    TCanvasPart const part(canvas, seen);
    TRect const own_rect = rect.Moved(TPoint{} - seen.TopLeft()), own_view{0, 0, seen.Width(), seen.Height()};
    canvas.Font = Font();
    bool accept = true;
    timeline_.OnBeginDraw(&timeline_, this, canvas, own_view, accept);
    if (accept) {
        Paint(canvas, own_rect, own_view);
        timeline_.OnEndDraw(&timeline_, this, canvas, own_view);
    }
    PaintAfter(canvas, own_rect, own_view);
}

}
