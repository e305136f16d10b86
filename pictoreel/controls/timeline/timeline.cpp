/*
 * Puts together the ruler, the buttons, the area of the rows and two scroll bars, and keeps
 * scrolling, zoom and selection in step between them. Arrange gives the parts their places and
 * ends in RowsChanged, which limits the scroll position, sets the vertical bar and redraws the
 * rows. ScaleChanged does the like for the horizontal bar when the ruler's view changes. Times are
 * turned into pixels by the ruler, and without one a unit of time counts as one pixel. Selection
 * is kept as an active row and a clip on it, and changes made through Select are reported to
 * OnSelectItem.
 */
#include "timeline.h"

#include "look.h"
#include "platform/ui/control/application.h"
#include "spot.h"
#include "track_area.h"

#include <cmath>

namespace pictoreel {

namespace {

// Without telling whoever listens to the user's scrolling.
void SetBar(TspSkinScrollBar& bar, double range, double page, double position)
{
    // With the handler in place, setting the position could come back through ScrolledDown or
    // ScrolledAcross and scroll once more.
    auto const listener = std::exchange(bar.OnChange, nullptr);
    bar.Max = static_cast<int>(range);
    bar.PageSize = static_cast<int>(page);
    bar.Position = static_cast<int>(position);
    bar.OnChange = listener;
}

}

TKIVTimeLine3::TKIVTimeLine3(TComponent* owner)
    : TspSkinCustomControl(owner)
    , TimelineRows(*this)
    , area_(new TKIVLineContainer3(*this))
    , vertical_(new TspSkinScrollBar(this))
    , horizontal_(new TspSkinScrollBar(this))
{
    ControlStyle = {csOpaque, csDoubleClicks};
    ShowHint = true;
    ParentShowHint = false;
    TabStop = true;
    SetSkinDataName("KIVTimeline");
    area_->SetParent(this);
    vertical_->Kind = sbVertical;
    vertical_->SetSkinDataName("vscrollbar");
    vertical_->OnChange = {this, &TKIVTimeLine3::ScrolledDown};
    vertical_->SetParent(this);
    horizontal_->SetSkinDataName("hscrollbar");
    horizontal_->OnChange = {this, &TKIVTimeLine3::ScrolledAcross};
    horizontal_->SetParent(this);
    ButtonHint.OnChange = {this, &TKIVTimeLine3::ButtonsChanged};
    // Comes last, because it ends in Arrange, which needs the area and both bars.
    ButtonsChanged();
}

// The rows go at once, and the ruler goes back to its form.
void TKIVTimeLine3::Leave()
{
    SetScale(nullptr);
    Clear();
    TspSkinCustomControl::Leave();
}

void TKIVTimeLine3::SetScale(TKIVScaleSlider3* scale)
{
    if (scale == scale_)
        return;
    // Both links are cut before the ruler changes its parent. If that change is reported to
    // ChildRemoved, the ruler no longer points here and is left alone there.
    if (TKIVScaleSlider3* const before = std::exchange(scale_, scale)) {
        before->timeline_ = nullptr;
        before->Invalidate();
        before->SetParent(Parent());
    }
    if (scale) {
        scale->timeline_ = this;
        scale->SetParent(this);
    }
    // The place of the ruler comes first, then the range of the horizontal bar, which depends on
    // the ruler's view.
    Arrange();
    ScaleChanged();
}

void TKIVTimeLine3::ChildRemoved(TControl* child)
{
    // No reference leads to one that is being deleted.
    auto* const scale = dynamic_cast<TKIVScaleSlider3*>(child);
    if (!scale || scale->timeline_ != this)
        return;
    scale->timeline_ = nullptr;
    scale->Invalidate();
    // Has to be null before Arrange, which would otherwise place the departing ruler again.
    scale_ = nullptr;
    Arrange();
}

// Layout.

void TKIVTimeLine3::Arrange()
{
    // The horizontal bar is settled first because the height left for the rows depends on it. The
    // vertical one is taken as it stands: whether it is needed follows from the height set here,
    // so RowsChanged decides that at the end and calls Arrange again if it changes.
    horizontal_->SetVisible(ShowsHorizontal());
    int const head = HeadWidth;
    int const right = Width() - (vertical_->Visible() ? kScrollBarSize : 0);
    int const bottom = Height() - (horizontal_->Visible() ? kScrollBarSize : 0);
    // Without a ruler the corner is a third as high as the headers are wide, for example 50 for
    // 150.
    int top = head / 3;
    if (scale_) {
        // A ruler that has no height yet gets its smallest one.
        top = scale_->Height() > 0 ? scale_->Height() : scale_->CalcMinHeight();
        scale_->SetBounds(head, 0, right - head, top);
    }
    area_->SetBounds(0, top, right, bottom - top);
    vertical_->SetBounds(right, 0, kScrollBarSize, bottom);
    horizontal_->SetBounds(0, bottom, right, kScrollBarSize);
    int const count = static_cast<int>(buttons_.size());
    for (int i = 0; i < count; i++) {
        // The last button takes what the division leaves over: a width of 100 for three buttons
        // gives 33, 33 and 34.
        int const left = head / count * i;
        buttons_[i]->SetBounds(left, 0, i < count - 1 ? head / count : head - left, top);
    }
    Invalidate();
    RowsChanged();
}

// The buttons above the headers. One that does nothing covers the corner when none is wanted.

void TKIVTimeLine3::ButtonsChanged()
{
    int const count = std::max(*ButtonCount, 1);
    while (static_cast<int>(buttons_.size()) > count) {
        delete buttons_.back();
        buttons_.pop_back();
    }
    while (static_cast<int>(buttons_.size()) < count) {
        auto* const button = buttons_.emplace_back(new TspSkinButton(this));
        // The tag is the button's index, by which ButtonClicked knows it again.
        button->Tag = static_cast<intptr_t>(buttons_.size()) - 1;
        button->UseSkinSize = false;
        button->CanFocused = false;
        button->SetSkinDataName("timeline_button");
        // SetSkinData reaches the buttons that exist when it is called, so a later one gets the
        // skin here.
        button->SetSkinData(SkinData());
        button->OnClick = {this, &TKIVTimeLine3::ButtonClicked};
        button->SetParent(this);
    }
    // Old buttons are set anew too, since their image, hint or state may be what has changed. The
    // index test fails for the spare button, which so stays disabled and without an image.
    for (TspSkinButton* button : buttons_) {
        int const index = static_cast<int>(button->Tag);
        button->ImageList = ImageList;
        button->ImageIndex = index < ButtonCount ? index : -1;
        button->SetEnabled(Enabled() && index < ButtonCount);
        button->Hint = ButtonHint[index];
    }
    Arrange();
}

void TKIVTimeLine3::ButtonClicked(TComponent* button)
{
    int const index = static_cast<int>(button->Tag);
    // A listener replaces the zoom commands altogether. Without one, buttons from the fourth on do
    // nothing.
    if (OnButtonClick)
        OnButtonClick(this, index);
    else if (index == 0)
        ZoomIn();
    else if (index == 1)
        ZoomOut();
    else if (index == 2)
        ZoomFull();
}

void TKIVTimeLine3::Resize()
{
    Arrange();
    TspSkinCustomControl::Resize();
}

void TKIVTimeLine3::PutSize(int& size, int value)
{
    // Negative values are ignored, and an unchanged one causes no new layout.
    if (value >= 0 && std::exchange(size, value) != value)
        RowsChanged();
}

void TKIVTimeLine3::HeadWidthChanged()
{
    // The layout comes first, so that the listener finds the parts in their new places.
    Arrange();
    OnHeadChange(this, HeadWidth);
}

int TKIVTimeLine3::ClientWidth() const
{
    // The client size is that of the rows' area, without ruler, buttons and scroll bars.
    return area_->Width();
}

int TKIVTimeLine3::ClientHeight() const
{
    return area_->Height();
}

void TKIVTimeLine3::SetFocus()
{
    area_->SetFocus();
}

// The focus is here when a control in a header had it and went.
bool TKIVTimeLine3::WantKey(TKey key, TShiftState shift)
{
    return area_->WantKey(key, shift);
}

void TKIVTimeLine3::FontChanged()
{
    TspSkinCustomControl::FontChanged();
    FullRedrawLines();
}

void TKIVTimeLine3::SetSkinData(TspSkinData* skin_data)
{
    TspSkinCustomControl::SetSkinData(skin_data);
    vertical_->SetSkinData(skin_data);
    horizontal_->SetSkinData(skin_data);
    for (TspSkinButton* button : buttons_)
        button->SetSkinData(skin_data);
}

void TKIVTimeLine3::ChangeSkinData()
{
    TspSkinCustomControl::ChangeSkinData();
    RowsChanged();
}

// What the parts leave free.
void TKIVTimeLine3::CreateControlDefaultImage(TCanvas& canvas)
{
    look::PaintBackground(canvas, *this, ClientRect());
}

void TKIVTimeLine3::SetEnabled(bool enabled)
{
    TspSkinCustomControl::SetEnabled(enabled);
    area_->SetEnabled(enabled);
    if (scale_)
        scale_->SetEnabled(enabled);
    vertical_->SetEnabled(enabled);
    horizontal_->SetEnabled(enabled);
    // Buttons aren't enabled directly, because their state depends on ButtonCount as well.
    ButtonsChanged();
}

// Scrolling.

bool TKIVTimeLine3::ShowsVertical() const
{
    return ShowVScrol == svAlways || (ShowVScrol == svAuto && LongestScroll() > 0);
}

bool TKIVTimeLine3::ShowsHorizontal() const
{
    // Zoomed means that some of the ruler's range lies outside its view. Without a ruler the bar
    // stays hidden, even with svAlways.
    bool const zoomed = scale_ && (scale_->StartView() > scale_->MinPos() || scale_->EndView() < scale_->MaxPos());
    return scale_ && (ShowHScrol == svAlways || (ShowHScrol == svAuto && zoomed));
}

void TKIVTimeLine3::RowsChanged()
{
    // Arrange comes back here with the bar already switched and then does the rest, so this call
    // ends. Going on would do the work below twice.
    if (ShowsVertical() != vertical_->Visible()) {
        vertical_->SetVisible(ShowsVertical());
        Arrange();
        return;
    }
    int const longest = LongestScroll(), page = area_->Height();
    // When rows have gone or the area has grown, the old position may lie too far down and is
    // pulled back.
    scrolled_ = std::clamp(scrolled_, 0, longest);
    // The range is the height of everything to be scrolled: rows that reach 200 pixels past an
    // area of 300 give a range of 500 with a page of 300. If all fits, range and page are equal.
    SetBar(*vertical_, longest + page, page, scrolled_);
    vertical_->SmallChange = std::max(line_height_ / 10, 1);
    vertical_->LargeChange = line_height_;
    // Controls inside the tracks have to follow the rows to their new places.
    for (TKIVLine3* line : All<TKIVLine3>())
        line->PlaceControls();
    area_->RedrawRows();
}

void TKIVTimeLine3::ScrolledDown(TComponent*)
{
    // ScrollRows takes a distance, not a position.
    ScrollRows(vertical_->Position - scrolled_);
}

void TKIVTimeLine3::ScaleChanged()
{
    if (ShowsHorizontal() != horizontal_->Visible())
        Arrange();
    if (scale_) {
        // The bar counts from the start of the range. For a range from 10 to 110 and a view from
        // 30 to 50 it gets a range of 100, a page of 20 and the position 20.
        double const range = scale_->MaxPos() - scale_->MinPos(), page = scale_->EndView() - scale_->StartView();
        SetBar(*horizontal_, range, page, scale_->StartView() - scale_->MinPos());
        horizontal_->SmallChange = std::max(static_cast<int>(page * 0.05), 1);
        horizontal_->LargeChange = std::max(static_cast<int>(range * 0.05), 1);
    }
    FullRedrawLines();
}

void TKIVTimeLine3::ScrolledAcross(TComponent*)
{
    // The bar holds whole numbers, so the view's start is cut the same way before the two are
    // compared. With a view starting at 12.7 the bar stands at 12, and without the cut a bar that
    // hasn't moved would shift the view by -0.7.
    if (scale_)
        scale_->Scrolling(horizontal_->Position - std::trunc(scale_->StartView() - scale_->MinPos()));
}

void TKIVTimeLine3::RedrawLines(bool full)
{
    // The ruler is repainted in either case, as it shows the guides and the thumb too.
    if (scale_)
        scale_->Invalidate();
    if (full)
        area_->RedrawRows();
    else
        area_->Invalidate();
}

void TKIVTimeLine3::EndUpdate()
{
    // Updates can be nested, and the work is done when the last one ends. A call too many does
    // nothing.
    if (updates_ > 0 && --updates_ == 0) {
        RowsChanged();
        RedrawLines();
    }
}

// Rows on the screen.

std::vector<TimelineRows::Placed> TKIVTimeLine3::PlacedRows() const
{
    return PlaceRows(area_->Width(), scrolled_);
}

TRect TKIVTimeLine3::RectOf(const TKIVBaseLine3* row) const
{
    for (Placed const& placed : PlacedRows())
        if (placed.row == row)
            return placed.rect;
    // An empty rectangle means that the row isn't among those placed, and MakeVisible relies on
    // that.
    return {};
}

TKIVLine3* TKIVTimeLine3::TrackAt(int y) const
{
    auto const rows = PlacedRows();
    if (rows.empty())
        return nullptr;
    // Just the lower edges are compared, so a place above all rows gives the first and one below
    // them the last. The result is null if that row is a group.
    auto const under = std::ranges::find_if(rows, [&](auto& placed) { return y < placed.rect.bottom; });
    return dynamic_cast<TKIVLine3*>(under == rows.end() ? rows.back().row : under->row);
}

bool TKIVTimeLine3::IsFixed(const TKIVBaseLine3* row) const
{
    return std::ranges::any_of(PlacedRows(), [&](auto& placed) { return placed.row == row && placed.fixed; });
}

int TKIVTimeLine3::FixedBottom() const
{
    // Stays 0 when no row is fixed. Otherwise the last fixed row decides.
    int bottom = 0;
    for (Placed const& placed : PlacedRows())
        if (placed.fixed)
            bottom = placed.rect.bottom;
    return bottom;
}

int TKIVTimeLine3::LongestScroll() const
{
    // Only the lower edges matter here, so the width can be 0. The scroll position must be 0 to
    // measure the rows unscrolled.
    auto const rows = PlaceRows(0, 0);
    return rows.empty() ? 0 : std::max(rows.back().rect.bottom - area_->Height(), 0);
}

bool TKIVTimeLine3::ScrollRows(int pixels)
{
    int const before = scrolled_;
    scrolled_ += pixels;
    // This limits the position, so the comparison below tells whether the rows really moved. At
    // either end the answer is false.
    RowsChanged();
    return scrolled_ != before;
}

// Of a group that has no room with its tracks, the beginning shows.
void TKIVTimeLine3::MakeVisible(const TKIVBaseLine3* row)
{
    TRect const rect = RectOf(row);
    if (rect.Empty() || IsFixed(row))
        return;
    // The first value is how much of the row hides under the fixed rows, the second how far its
    // block reaches below the area. With fixed rows down to 40, a row at 250, a block ending at
    // 500 and an area 300 high, the rows scroll by 200. A block ending at 700 would need 400, but
    // the row stops after 210, right below the fixed ones.
    int const above = FixedBottom() - rect.top, below = row->BottomOfBlock() - area_->Height();
    if (above > 0)
        ScrollRows(-above);
    else if (below > 0)
        ScrollRows(std::min(below, -above));
}

bool TKIVTimeLine3::MouseWheel(TShiftState shift, int delta, TPoint place)
{
    if (TspSkinCustomControl::MouseWheel(shift, delta, place))
        return true;
    // One notch moves the rows by ten pixels. The answer is false when they are already at the
    // end.
    if (!shift.Has(ssCtrl) || !scale_)
        return ScrollRows(-delta / kWheelNotch * 10);
    // The factor is 0.8 for one notch, 0.64 for two and 1.25 for one the other way, so turning
    // back undoes the zoom factor.
    scale_->ZoomAbout(TimeAt(place.x), std::pow(0.8, delta / kWheelNotch));
    return true;
}

// Times on the screen.

int TKIVTimeLine3::PixelOf(double time) const
{
    // The ruler begins where the headers end, so its pixels are shifted by their width. Without a
    // ruler and with headers 150 wide, time 30 lies at 180. TimeAt goes the opposite way.
    return HeadWidth + (scale_ ? scale_->PosToPixel(time) : static_cast<int>(time));
}

double TKIVTimeLine3::TimeAt(int x) const
{
    return scale_ ? scale_->PixelToPos(x - HeadWidth) : x - HeadWidth;
}

int TKIVTimeLine3::PixelsOf(double span) const
{
    // A length, unlike a position, is converted without the width of the headers.
    return scale_ ? scale_->dPosTodPixel(span) : static_cast<int>(span);
}

double TKIVTimeLine3::SpanOf(int pixels) const
{
    return scale_ ? scale_->dPixelTodPos(pixels) : pixels;
}

std::vector<int> TKIVTimeLine3::Guides() const
{
    std::vector<int> guides = FullSelBound ? area_->Guides() : std::vector<int>();
    // The area counts from the left of the headers and the ruler from their right, and PaintScale
    // draws these values as they are.
    for (int& x : guides)
        x -= HeadWidth;
    return guides;
}

void TKIVTimeLine3::PaintMovedClip(
    TCanvas& canvas, const TKIVLine3& line, double start, double end, const timeline_events::RectDraw& event)
{
    TRect const band = line.ClipBand(line.DrawRect());
    // Neither end goes left of the headers' edge, so a clip that begins before the view doesn't
    // paint its frame over them.
    TRect const frame{
        std::max<int>(PixelOf(start), HeadWidth), band.top, std::max<int>(PixelOf(end), HeadWidth), band.bottom};
    // A listener that sets this to false has drawn the frame itself.
    bool default_draw = true;
    event(this, canvas, frame, default_draw);
    if (default_draw)
        look::PaintFrame(canvas, frame, look::LinesOf(this).frame);
}

void TKIVTimeLine3::ZoomIn()
{
    if (scale_)
        scale_->ZoomIn();
}

void TKIVTimeLine3::ZoomOut()
{
    if (scale_)
        scale_->ZoomOut();
}

void TKIVTimeLine3::ZoomFull()
{
    if (scale_)
        scale_->ZoomFull();
}

void TKIVTimeLine3::BeginMoveCursor()
{
    if (scale_)
        scale_->BeginMoveCursor();
}

void TKIVTimeLine3::DrawMoveCursor(double time)
{
    // Has no effect unless a move of the cursor has begun.
    if (scale_ && scale_->MovingCursor())
        scale_->DrawMoveCursor(time);
}

void TKIVTimeLine3::EndMoveCursor()
{
    if (scale_)
        scale_->EndMoveCursor();
}

double TKIVTimeLine3::GetMoveCursorPos() const
{
    // Without a ruler the answer is -1.
    return scale_ ? scale_->MoveCursorPos() : -1;
}

void TKIVTimeLine3::DrawDropRect(TKIVLine3* line, double start, double end)
{
    area_->DrawDropRect(line, start, end);
}

// Selection.

TKIVLine3* TKIVTimeLine3::GetActivedLine() const
{
    return dynamic_cast<TKIVLine3*>(ActiveRow());
}

TKIVLineGroup3* TKIVTimeLine3::GetActivedGroup() const
{
    TKIVLine3* const line = GetActivedLine();
    // An active track answers with its own group, an active group with itself.
    return line ? line->Group() : dynamic_cast<TKIVLineGroup3*>(ActiveRow());
}

// A track brings along the clip that was selected on it last.
void TKIVTimeLine3::Select(TKIVDrawItem3* item)
{
    auto* const clip = dynamic_cast<TKIVSelection3*>(item);
    // For a clip the row is its track. It is null when the item is null or neither a clip nor a
    // row.
    auto* const row = clip ? clip->Line() : dynamic_cast<TKIVBaseLine3*>(item);
    // The track has to remember the clip first, because the clip to report is read back from it
    // below.
    if (clip && clip->Line())
        clip->Line()->SetSelectedSelection(clip);
    FullRedrawLines();
    // Selecting a clip on another track makes two reports, first the row and then the clip.
    // Forgetting the old clip here makes sure the new one is reported. A null item is reported
    // even if nothing was active.
    if (row != active_row_ || !item) {
        active_row_ = row;
        selected_ = nullptr;
        OnSelectItem(this, row);
    }
    // Read after the report, so a change of the active row made by the listener counts.
    TKIVLine3* const line = GetActivedLine();
    TKIVSelection3* const current = line ? line->SelectedSelection() : nullptr;
    if (current == selected_)
        return;
    selected_ = current;
    OnSelectItem(this, current);
}

void TKIVTimeLine3::Deselect(const TKIVDrawItem3& item)
{
    // Clears just what points to this item and, unlike Select, tells no listener.
    if (selected_ == &item)
        selected_ = nullptr;
    if (active_row_ == &item)
        active_row_ = nullptr;
    FullRedrawLines();
}

void TKIVTimeLine3::MoveSelection(TKIVSelection3* clip, TKIVLine3* line, int index)
{
    if (!clip || !clip->Line() || !line)
        return;
    if (line == clip->Line()) {
        line->MoveSelection(clip->Index(), index);
        return;
    }
    // Asked before the clip is taken out, since it then belongs to another track. Selecting it
    // again at the end makes the new track the active row.
    bool const selected = clip->Selected();
    line->InsertSelection(index, clip->Line()->TakeSelection(clip->Index()));
    if (selected)
        Select(clip);
}

TKIVDrawItem3* TKIVTimeLine3::GetObjectByCoordinate(int x, int y) const
{
    auto const found = GetOjectsListByCoordinate(x, y);
    if (found.empty())
        return nullptr;
    // A clip comes right behind its track; so may a row that is hidden below.
    auto* const clip = found.size() > 1 ? dynamic_cast<TKIVSelection3*>(found[1]) : nullptr;
    return clip ? clip : static_cast<TKIVDrawItem3*>(found[0]);
}

std::vector<TComponent*> TKIVTimeLine3::GetOjectsListByCoordinate(int x, int y) const
{
    std::vector<TComponent*> found;
    // The height is given for the whole control, but rows are placed within the area. The area
    // starts at the left edge, so x needs no change.
    TPoint const place{x, y - area_->Top()};
    for (Placed const& placed : PlacedRows()) {
        if (!placed.rect.Has(place))
            continue;
        found.push_back(placed.row);
        auto* const track = dynamic_cast<TKIVLine3*>(placed.row);
        // Headers and groups have no clips to look through, and the search ends there. After the
        // clips of a track it goes on, so a row scrolled beneath a fixed one is listed too.
        if (!track || x < HeadWidth)
            break;
        std::vector<TKIVSelection3*> clips = track->Selections();
        // Selected clips come first, so where clips overlap GetObjectByCoordinate gets the
        // selected one.
        std::ranges::stable_partition(clips, &TKIVSelection3::Selected);
        for (TKIVSelection3* clip : clips) {
            TRect const rect = clip->RectOn(placed.rect);
            // Only x is compared, so a clip counts over the full height of its row. Envelopes that
            // are hit follow their clip in the list.
            if (x < rect.left || x >= rect.right || !clip->Visible())
                continue;
            found.push_back(clip);
            for (int i = 0; i < clip->GetEnvelopeCount(); i++)
                if (clip->GetEnvelope(i)->HitTest(place, rect))
                    found.push_back(clip->GetEnvelope(i));
        }
    }
    return found;
}

}
