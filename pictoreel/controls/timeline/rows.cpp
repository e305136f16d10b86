/*
 * Keeps the rows of the timeline in step with what they hold: groups that open and close, and
 * tracks that own clips and place controls in their headers. Rows store no position; they ask the
 * timeline for their index and rectangle, and report changes of height, state or order through
 * RowsChanged. A group holds no list of its tracks either, but finds them in the rows right below
 * it. Clips belong to their track through unique_ptr, and changes to the list end in a redraw.
 * Header controls are children of the track area, so PlaceControls must run again after their row
 * or the header's width changes.
 */
#include "rows.h"

#include "look.h"
#include "timeline.h"
#include "track_area.h"

namespace pictoreel {

// Rows.

int TKIVBaseLine3::ItemIndex() const
{
    return TimeLine().IndexOf(this);
}

void TKIVBaseLine3::SetHeight(int height)
{
    // An unchanged height stops here, so OnLineResize fires for real changes only.
    if (height == Height() || height < 0)
        return;
    DragHeight(height);
    TimeLine().OnLineResize(&TimeLine(), this, height);
}

// Takes the height unchecked and fires no event, which lets a drag call it repeatedly; SetHeight
// adds the check and the event.
void TKIVBaseLine3::DragHeight(int height)
{
    height_ = height;
    TimeLine().RowsChanged();
}

// The controls in the headers follow.
void TKIVBaseLine3::EnabledChanged()
{
    TimeLine().RowsChanged();
}

void TKIVBaseLine3::MakeVisible() const
{
    TimeLine().MakeVisible(this);
}

TRect TKIVBaseLine3::DrawRect() const
{
    return TimeLine().RectOf(this);
}

// Groups.

TKIVLineGroup3::TKIVLineGroup3(TKIVTimeLine3& timeline) : TKIVBaseLine3(timeline, timeline.GroupHeight())
{
    SetSkinName("KIVGroupLine");
}

int TKIVLineGroup3::LowestHeight() const
{
    return TimeLine().GroupHeight();
}

// Starts from the group's own bottom, so a group without tracks still gives a usable edge.
int TKIVLineGroup3::BottomOfBlock() const
{
    int bottom = DrawRect().bottom;
    for (int i = 0; i < LineCount(); i++)
        bottom = std::max(bottom, GetLine(i)->DrawRect().bottom);
    return bottom;
}

// Counts until GetLine gives none, so the tracks of a group must follow it without a gap: a row of
// another kind or group ends the count.
int TKIVLineGroup3::LineCount() const
{
    int count = 0;
    while (GetLine(count))
        count++;
    return count;
}

TKIVLine3* TKIVLineGroup3::GetLine(int index) const
{
    // Index 0 is the row just below the header. With the group at row 4, track 2 is looked up at
    // row 7.
    auto* const line = index < 0 ? nullptr : dynamic_cast<TKIVLine3*>(TimeLine().GetItems(ItemIndex() + 1 + index));
    return line && line->Group() == this ? line : nullptr;
}

void TKIVLineGroup3::ExpandCollapse(bool expand)
{
    if (expand == expanded_)
        return;
    bool accept = true;
    // The handler can refuse through accept; expanded_ still has the old value while it runs.
    TimeLine().OnGroupExpanding(&TimeLine(), this, expand, accept);
    if (!accept)
        return;
    expanded_ = expand;
    TimeLine().RowsChanged();
    TimeLine().OnGroupExpand(&TimeLine(), this, expand);
}

void TKIVLineGroup3::SetHideLineIfHideGroup(bool hide)
{
    // The exchange stores the new value and compares the old one in one step, so equal values
    // cause no new layout.
    if (std::exchange(hides_lines_, hide) != hide)
        TimeLine().RowsChanged();
}

TRect TKIVLineGroup3::ExpandButton() const
{
    return TRect::At({5, Height() / 2 - 4}, LineCount() > 0 ? look::ExpandButtonSize(*this) : TSize());
}

void TKIVLineGroup3::Paint(TCanvas& canvas, const TRect& rect, const TRect&)
{
    int const top = rect.top + look::DrawOffset(*this);
    look::PaintGroup(canvas, *this, rect);
    // The text follows the button. Without tracks the button has no width and ends at 5, so the
    // text starts at 10.
    look::PaintText(canvas, *this, {ExpandButton().right + 5, top, rect.right - 1, rect.bottom - 1}, alsLeftCenter);
}

// Tracks.

TKIVLine3::TKIVLine3(TKIVTimeLine3& timeline) : TKIVBaseLine3(timeline, timeline.LineHeight())
{
    SetSkinName("KIVLine");
}

TKIVLine3::~TKIVLine3() = default;

// Also the clips leave at once, and the controls with them.
void TKIVLine3::Leave()
{
    // Clips and controls go before the base class lets go of the row. The control list is emptied
    // before the deletes, so a call back into this track finds none of them.
    clips_.clear();
    for (HeadControl& head : std::exchange(controls_, {}))
        delete static_cast<TControl*>(head.control);
    TKIVBaseLine3::Leave();
}

int TKIVLine3::LowestHeight() const
{
    return TimeLine().LineHeight();
}

bool TKIVLine3::Shown() const
{
    // A visible group decides by being open, a hidden one by HideLineIfHideGroup. With that off,
    // the tracks of a hidden group show even if it was collapsed.
    return Visible() && (!group_ || (group_->Visible() ? group_->Expanded() : !group_->HideLineIfHideGroup()));
}

TRect TKIVLine3::ClipBand(const TRect& track) const
{
    look::Margins const margins = look::ClipMargins(*this);
    return {track.left, track.top + margins.top, track.right, track.bottom - margins.bottom};
}

int TKIVLine3::HeadOffset() const
{
    // Under a hidden group the tracks are not indented, as there is no header to set them off
    // from.
    return group_ && group_->Visible() ? TimeLine().Paragraph() : 0;
}

TKIVSelection3* TKIVLine3::GetSelection(int index) const
{
    return index >= 0 && index < GetSelectionCount() ? clips_[index].get() : nullptr;
}

std::vector<TKIVSelection3*> TKIVLine3::Selections() const
{
    std::vector<TKIVSelection3*> clips;
    for (auto& clip : clips_)
        clips.push_back(clip.get());
    return clips;
}

int TKIVLine3::IndexOf(const TKIVSelection3* clip) const
{
    auto const found = std::ranges::find(clips_, clip, &std::unique_ptr<TKIVSelection3>::get);
    return found == clips_.end() ? -1 : static_cast<int>(found - clips_.begin());
}

// The index is only a wish: it is clamped, and a timeline that keeps clips by start may sort the
// new one elsewhere. Use the returned pointer, which stays owned by the track.
TKIVSelection3* TKIVLine3::InsertSimpleSelection(int index)
{
    auto clip = std::make_unique<TKIVSelection3>(TimeLine());
    auto* const inserted = clip.get();
    InsertSelection(index, std::move(clip));
    return inserted;
}

void TKIVLine3::InsertSelection(int index, std::unique_ptr<TKIVSelection3> clip)
{
    if (!clip)
        return;
    clip->line_ = this;
    // The first clip of a track becomes its current one; later ones leave that choice alone.
    if (!current_)
        current_ = clip.get();
    clips_.insert(clips_.begin() + std::clamp(index, 0, GetSelectionCount()), std::move(clip));
    IndexSelectionList();
    RedrawMe();
}

// Hands ownership to the caller, or null for a bad index. DeleteSelection drops the result, which
// destroys the clip.
std::unique_ptr<TKIVSelection3> TKIVLine3::TakeSelection(int index)
{
    if (!GetSelection(index))
        return nullptr;
    auto clip = std::move(clips_[index]);
    clips_.erase(clips_.begin() + index);
    clip->line_ = nullptr;
    TimeLine().Deselect(*clip);
    // The current clip must not be one that has left, so the first of the rest takes over, or none
    // in an empty track.
    if (current_ == clip.get())
        current_ = GetSelection(0);
    RedrawMe();
    return clip;
}

void TKIVLine3::ClearSelections()
{
    // The clips live until the function returns, so the list is already empty when they are
    // destroyed.
    auto const deleted = std::exchange(clips_, {});
    RedrawMe();
}

void TKIVLine3::MoveSelection(int from, int to)
{
    if (!GetSelection(from))
        return;
    auto clip = std::move(clips_[from]);
    clips_.erase(clips_.begin() + from);
    // The target counts after the removal: moving 0 to 2 in A, B, C leaves B, C and gives B, C, A.
    // Sorting by start may then change the order again.
    clips_.insert(clips_.begin() + std::clamp(to, 0, GetSelectionCount()), std::move(clip));
    IndexSelectionList();
    RedrawMe();
}

void TKIVLine3::IndexSelectionList()
{
    // A stable sort, so clips with the same start keep their order.
    if (TimeLine().ReindexSelection)
        std::ranges::stable_sort(clips_, {}, [](auto& clip) { return clip->StartPos(); });
}

// Controls in the header.

// Takes a state away from a control, or gives it back; what the program took stays with the program.
static void Withhold(
    bool take, bool& taken, TControl& control, bool (TControl::*has)() const, void (TControl::*set)(bool))
{
    // Example: the program disabled a button, then the track is disabled and enabled. Taking finds
    // nothing to take, taken stays false, and giving back leaves the button disabled.
    if (take ? !(control.*has)() : !taken)
        return;
    taken = take;
    (control.*set)(!take);
}

int TKIVLine3::AddControl(TControl* control)
{
    control->SetParent(nullptr); // it may come from another track
    control->SetVisible(true);
    int const index = static_cast<int>(controls_.size());
    // Read after the old parent is left. These bounds count from the header's corner, not from the
    // track area.
    TRect const place = control->Bounds();
    controls_.push_back({control, place});
    control->Tag = reinterpret_cast<intptr_t>(this);
    control->SetParent(&TimeLine().Area());
    // The header grows before the controls are placed, since placing cuts them at its right edge.
    WidenHead(place);
    PlaceControls();
    return index;
}

// Where the header may grow, so that all of the control shows.
void TKIVLine3::WidenHead(const TRect& control)
{
    int const needed = HeadOffset() + control.right;
    if ((TimeLine().HeadStyle & lhtAuto) && needed > TimeLine().HeadWidth)
        TimeLine().HeadWidth = needed;
}

TControl* TKIVLine3::GetControl(int index) const
{
    return index >= 0 && index < static_cast<int>(controls_.size()) ? controls_[index].control : nullptr;
}

void TKIVLine3::DeleteControl(int index, bool free)
{
    if (index < 0 || index >= static_cast<int>(controls_.size()))
        return;
    HeadControl const head = controls_[index];
    // The entry goes before the control is deleted or detached, so calls back into the track don't
    // meet it. Later controls move down one index.
    controls_.erase(controls_.begin() + index);
    if (free) {
        delete static_cast<TControl*>(head.control);
    } else if (head.control) {
        head.control->SetParent(nullptr);
        GiveBack(head);
    }
}

// The control is as it was before it came.
void TKIVLine3::GiveBack(HeadControl head)
{
    if (!head.control)
        return;
    head.control->SetRegion(std::nullopt);
    head.control->SetBounds(head.place);
    Withhold(false, head.hidden, *head.control, &TControl::Visible, &TControl::SetVisible);
    Withhold(false, head.disabled, *head.control, &TControl::Enabled, &TControl::SetEnabled);
}

void TKIVLine3::ForgetControl(const TControl* control)
{
    for (HeadControl& head : controls_)
        if (head.control == control)
            return GiveBack(std::exchange(head, {}));
}

void TKIVLine3::ClearControls(bool free)
{
    while (!controls_.empty())
        DeleteControl(0, free);
}

void TKIVLine3::SetControlPos(int index, int x, int y, int width, int height)
{
    if (!GetControl(index))
        return;
    TRect& place = controls_[index].place;
    // A negative width or height keeps the present one.
    place = TRect::At({x, y}, {width < 0 ? place.Width() : width, height < 0 ? place.Height() : height});
    WidenHead(place);
    PlaceControls();
}

// A control ends with the header and the row; rows that don't scroll hide it.
void TKIVLine3::PlaceControls()
{
    TRect const row = DrawRect();
    // Fixed rows cover the top of the area; a scrolling row may slide below them, so its controls
    // count as seen only from FixedBottom on.
    int const covered = TimeLine().IsFixed(this) ? 0 : TimeLine().FixedBottom();
    TRect const free{row.left, covered, TimeLine().HeadWidth, TimeLine().Area().Height()};
    for (HeadControl& head : controls_) {
        if (!head.control)
            continue;
        TRect const place = head.place.Moved(row.left + HeadOffset(), row.top) & row;
        TRect const seen = place & free;
        Withhold(seen.Empty(), head.hidden, *head.control, &TControl::Visible, &TControl::SetVisible);
        head.control->SetBounds({place.left, place.top, std::min(place.right, free.right), place.bottom});
        // The region counts from the control's corner. A control from 30 to 50 with fixed rows
        // down to 40 keeps only its own pixels 10 to 20. Cuts at the right are made by the bounds
        // instead.
        head.control->SetRegion(
            seen.top == place.top ? std::nullopt : std::optional<TRegion>(seen.Moved(TPoint{} - place.TopLeft())));
        Withhold(!Enabled(), head.disabled, *head.control, &TControl::Enabled, &TControl::SetEnabled);
    }
}

void TKIVLine3::Paint(TCanvas& canvas, const TRect& rect, const TRect& view)
{
    int const head = TimeLine().HeadWidth, top = rect.top + look::DrawOffset(*this);
    look::PaintTrack(canvas, *this, rect);
    // Controls take the room of the name in the header, so the text moves into the track itself.
    if (controls_.empty())
        look::PaintText(canvas, *this, {HeadOffset() + 8, top, head - 4, rect.bottom}, alsLeftCenter);
    else
        look::PaintText(canvas, *this, {head + 4, top, rect.right, rect.bottom}, TimeLine().TLTextAlign);
    // The view starts at the header's right edge, so clips scrolled to the left don't paint over
    // the header.
    PaintClips(canvas, {rect.left, top, rect.right, rect.bottom}, {head, view.top, view.right, view.bottom});
}

// The selected clip lies over the others, so that all of its frame shows.
void TKIVLine3::PaintClips(TCanvas& canvas, const TRect& track, const TRect& view)
{
    std::vector<TKIVSelection3*> clips = Selections();
    std::erase_if(clips, [](auto* clip) { return !clip->Visible(); });
    // False sorts before true, so selected clips are drawn last.
    std::ranges::stable_sort(clips, {}, &TKIVSelection3::Selected);
    for (TKIVSelection3* clip : clips)
        clip->Draw(canvas, clip->RectOn(track), view);

    // Sorted by start, each clip is compared with the one before it, and their common part is
    // marked over the finished clips.
    std::ranges::stable_sort(clips, {}, &TKIVSelection3::StartPos);
    for (size_t i = 1; i < clips.size(); i++)
        look::PaintOverlap(canvas, *clips[i], clips[i - 1]->RectOn(track) & clips[i]->RectOn(track) & view);
}

}
