// Where clips may lie on a track.

#include "spot.h"
#include "timeline.h"
#include "track_area.h"

namespace pictoreel {
namespace {

// The ruler's range, as far as clips are held in it.
struct Range {
    // A side stays infinite without a ruler or with its option off, so that the comparisons with
    // it leave times as they are.
    explicit Range(const TKIVTimeLine3& timeline)
    {
        TKIVScaleSlider3 const* const scale = timeline.Scale();
        if (scale && timeline.UseLBoundWhenMoveSelection)
            first = scale->MinPos();
        if (scale && timeline.UseRBoundWhenMoveSelection)
            last = scale->MaxPos();
    }
    double first = -std::numeric_limits<double>::infinity();
    double last = std::numeric_limits<double>::infinity();
};

// At least one unit, and never so short that the fades would overlap: fades of 3 and 4 need 7.
double ShortestLength(const TKIVSelection3& clip)
{
    return std::max(1.0, clip.FadeIn() + clip.FadeOut());
}

}

// Snaps, then holds the clip in the range, then looks for a gap. `start` and `end` are changed on
// the way even when the answer is false, so pass copies if the old times are still needed. A null
// `clip` stands for one that is not on a track yet.
bool TKIVLine3::FitClip(double& start, double& end, bool moves_left, const TKIVSelection3* clip, int snap_index) const
{
    Range const range(TimeLine());
    // A new clip is cut to the range, not shifted: in 0 to 100, 90 to 120 becomes 90 to 100, and
    // 120 to 150 is refused. One that is there already keeps its length.
    if (!clip) {
        start = std::max(start, range.first);
        end = std::min(end, range.last);
        if (start > end)
            return false;
    }
    double const length = end - start;
    // The edge ahead is the first that may snap.
    double snapped = moves_left ? start : end;
    // Moving left, the start looks for the ends of others first; moving right, the end looks for
    // their starts. The edge behind is tried only when this one finds nothing.
    if (TimeLine().Snap(snapped, !moves_left, snap_index, clip, true)) {
        start = moves_left ? snapped : snapped - length;
    } else {
        snapped = moves_left ? end : start;
        if (TimeLine().Snap(snapped, moves_left, snap_index, clip, true))
            start = moves_left ? snapped - length : snapped;
    }
    // One that is longer than the range begins with it.
    start = std::max(std::min(start, range.last - length), range.first);
    end = start + length;
    if (TimeLine().Superposition == spInsertIn)
        return true;
    // Making room may have pushed the clip out of the range, so it is checked again. An end beyond
    // the range is accepted only if the clip begins with the range, which lets one that is too
    // long still be placed.
    return FindGap(start, end, clip) && start >= range.first && (end <= range.last || start == range.first);
}

// Next to the first clip that is in the way; when another one is in the way there, there is no room.
bool TKIVLine3::FindGap(double& start, double& end, const TKIVSelection3* clip) const
{
    double const length = end - start;
    // Reads `start` and `end` by reference, so the second call tests the new place. Clips that
    // merely touch are not in each other's way.
    auto const in_the_way = [&]() -> const TKIVSelection3* {
        for (auto& other : clips_)
            if (other.get() != clip && other->StartPos() < end && other->EndPos() > start)
                return other.get();
        return nullptr;
    };
    TKIVSelection3 const* const other = in_the_way();
    if (!other)
        return true;
    // With a neighbour at 10 to 20, a clip at 12 to 16 goes behind it to 20 to 24, one at 8 to 12
    // goes in front to 6 to 10, and one at 5 to 25, which covers it, goes behind.
    bool const behind = start > other->StartPos() || end >= other->EndPos();
    start = behind ? other->EndPos() : other->StartPos() - length;
    end = behind ? start + length : other->StartPos();
    return !in_the_way();
}

// Edges come to lie on whole units, on their own side of a neighbour that doesn't.

double TKIVLine3::FitStart(double start, const TKIVSelection3& clip) const
{
    TimeLine().Snap(start, false, clip.SnapIndex, &clip, true);
    start = std::max(std::trunc(start), Range(TimeLine()).first);
    // A neighbour that ends at 12.4 pushes the start to 13, where rounding down would overlap it.
    // Those that end with this clip or after it are passed over.
    if (TimeLine().Superposition != spInsertIn)
        for (auto& other : clips_)
            if (other.get() != &clip && other->EndPos() > start && other->EndPos() < clip.EndPos())
                start = std::ceil(other->EndPos());
    // Comes last, so the shortest length wins over snapping and neighbours.
    return std::min(start, clip.EndPos() - ShortestLength(clip));
}

double TKIVLine3::FitEnd(double end, const TKIVSelection3& clip) const
{
    // The last clip may get longer than the ruler reaches.
    TimeLine().Snap(end, true, clip.SnapIndex, &clip, true);
    end = std::trunc(end);
    // Here rounding goes down: a neighbour that starts at 30.6 holds the end at 30.
    if (TimeLine().Superposition != spInsertIn)
        for (auto& other : clips_)
            if (other.get() != &clip && other->StartPos() < end && other->StartPos() > clip.StartPos())
                end = std::floor(other->StartPos());
    return std::max(end, clip.StartPos() + ShortestLength(clip));
}

void TKIVLine3::TakePlaceOf(const TKIVSelection3& other, TKIVSelection3& clip)
{
    // All places are worked out before anything moves, because the loop moves `other` too. With
    // the clip at 0 to 10 and `other` at 10 to 30, `other` goes to 0 to 20 and the clip to 20 to
    // 30.
    double const from = clip.StartPos(), length = clip.Length();
    bool const later = other.StartPos() >= from;
    double const start = later ? other.EndPos() - length : other.StartPos();
    double const first = later ? from : other.StartPos(), last = later ? other.EndPos() : from;
    for (TKIVSelection3* between : Selections())
        if (between != &clip && between->StartPos() >= first && between->StartPos() < last)
            between->Move(between->StartPos() + (later ? -length : length));
    clip.Move(start);
}

// Puts the clip at the pixels `left` to `right` and pushes those it meets to one side. Nothing
// moves unless they all fit between `min_x` and `max_x`; with `test` it only answers.
bool TKIVLine3::MoveSelection(int left, int right, bool test, bool to_right, TKIVSelection3& clip, int min_x, int max_x)
{
    double const first = TimeLine().TimeAt(min_x), last = TimeLine().TimeAt(max_x);
    double const length = TimeLine().TimeAt(right) - TimeLine().TimeAt(left);
    double const start = std::max(std::min(TimeLine().TimeAt(left), last - length), first);

    auto others = Selections();
    // Sorted in the direction of the push, so that a clip is looked at after those before it have
    // widened the taken stretch.
    std::ranges::stable_sort(others, {}, &TKIVSelection3::StartPos);
    if (!to_right)
        std::ranges::reverse(others);
    // What is taken grows clip by clip.
    double begin = start, end = start + length;
    // Pushing right with the clip at 10 to 20, one at 15 to 25 goes to 20 to 30, and one at 28 to
    // 40 is then met and goes to 30 to 42. One at 50 stays.
    std::vector<std::pair<TKIVSelection3*, double>> places{{&clip, start}};
    for (TKIVSelection3* other : others) {
        if (other == &clip || other->EndPos() <= begin || other->StartPos() >= end)
            continue;
        places.emplace_back(other, to_right ? end : begin - other->Length());
        (to_right ? end : begin) += to_right ? other->Length() : -other->Length();
    }
    if (begin < first || end > last)
        return false;
    if (test)
        return true;
    // The pixels may give another length than the clip has, which Move, taking just a start,
    // cannot set.
    clip.SetPos(start, start + length);
    for (auto [moved, place] : places)
        moved->Move(place);
    return true;
}

// Gives the clip's own start when nothing covers it. For a clip at 10 to 30, one at 5 to 15 gives
// 15, while one at 0 to 40 is passed over because it does not end within the clip.
double TKIVLine3::CoveredUntil(const TKIVSelection3& clip) const
{
    double until = clip.StartPos();
    for (auto& other : clips_)
        if (other->Visible() && other->StartPos() < clip.StartPos() && other->EndPos() < clip.EndPos())
            until = std::max(until, other->EndPos());
    return until;
}

// Snapping.

bool TKIVTimeLine3::Snap(
    double& time, bool starts_first, int snap_index, const TKIVSelection3* clip, bool to_cursor) const
{
    // A reach of less than one whole unit counts as none, and a negative index turns snapping off.
    double const reach = std::trunc(SpanOf(AlignInterval));
    if (snap_index < 0 || reach <= 0)
        return false;
    // Takes the first place within reach, not the nearest, so the order of the calls below
    // decides: clips, then markers, then the cursor.
    auto const snaps_to = [&](double other) {
        bool const near = std::abs(other - time) < reach;
        if (near)
            time = other;
        return near;
    };
    for (TKIVLine3 const* line : All<TKIVLine3>())
        for (TKIVSelection3 const* other : line->Selections()) {
            // A clip in group 0 attracts all others; one in another group attracts just those with
            // the same index.
            if (other == clip || (other->AlignGroup != 0 && other->AlignGroup != snap_index))
                continue;
            double const first = starts_first ? other->StartPos() : other->EndPos();
            double const second = starts_first ? other->EndPos() : other->StartPos();
            if (snaps_to(first) || snaps_to(second))
                return true;
        }
    if (!scale_)
        return false;
    for (auto& marker : scale_->Markers)
        if (marker->Visible() && snaps_to(marker->Value()))
            return true;
    return to_cursor && AlignToCursor && snaps_to(scale_->SelectPos());
}

double TKIVTimeLine3::SnapCursor(double time) const
{
    // Index 0 leaves out clips that belong to a group. The cursor must not snap to itself, hence
    // the last argument.
    Snap(time, true, 0, nullptr, false);
    return time;
}

bool TKIVTimeLine3::CheckDragSelection(double& start, double& end, TKIVLine3* line, int tag) const
{
    return line && line->FitClip(start, end, true, nullptr, tag);
}

bool TKIVTimeLine3::CheckDragSelection(TKIVDragDrop3& drop) const
{
    // The pointer holds the clip by its middle: at time 50 a length of 20 gives 40 to 60.
    double const start = TimeAt(drop.place.x) - drop.length / 2;
    // FitClip changes the times, so both tracks tried start from fresh ones.
    auto const place_on = [&](TKIVLine3* line) {
        TKIVDragDrop3::Place place{line, start, start + drop.length};
        return CheckDragSelection(place.start, place.end, line, drop.tag) ? place : TKIVDragDrop3::Place();
    };
    TKIVLine3* const wanted = drop.proposed.line;
    // SpotAt counts from the top of the track area, the drop from the top of the timeline.
    Spot const under = SpotAt(*this, drop.place - TPoint{0, Area().Top()});
    bool const on_track = under.row && under.row->Enabled() && !under.on_header;
    drop.found = place_on(on_track ? dynamic_cast<TKIVLine3*>(under.row) : nullptr);
    drop.proposed = place_on(wanted);
    return drop.proposed.line;
}

}
