// Changes by the mouse: heights, the header column, and clips with their edges, fades and curves.

#include "edits.h"

#include "cursors.h"
#include "look.h"
#include "row_drag.h"
#include "timeline.h"
#include "track_area.h"

namespace pictoreel {
namespace {

// The clip that an edit changes; none once it is off its track.
class HeldClip {
public:
    HeldClip(TKIVSelection3* clip = nullptr) : clip_(clip) { }
    operator TKIVSelection3*() const
    {
        TKIVSelection3* const clip = clip_;
        return clip && clip->Line() ? clip : nullptr;
    }
    TKIVSelection3* operator->() const { return *this; }
    TKIVSelection3* Anywhere() const { return clip_; }

private:
    Ref<TKIVSelection3> clip_;
};

class HeightEdit : public Edit {
public:
    explicit HeightEdit(TKIVBaseLine3& row) : row_(&row), before_(row.Height()) { }
    void Move(TPoint place) override
    {
        if (!row_)
            return;
        TKIVTimeLine3& timeline = row_->TimeLine();
        int const lowest = row_->LowestHeight();
        int height = std::max(place.y - row_->DrawRect().top, lowest);
        timeline.OnLineResizeing(&timeline, row_, height);
        if (row_)
            row_->DragHeight(std::max(height, lowest));
    }

    void Released() override
    {
        if (row_ && row_->Height() != before_)
            row_->TimeLine().OnLineResize(&row_->TimeLine(), row_, row_->Height());
    }
    void Cancel() override { Released(); }

private:
    Ref<TKIVBaseLine3> row_;
    int const before_;
};

class HeadWidthEdit : public Edit {
public:
    explicit HeadWidthEdit(TKIVTimeLine3& timeline) : timeline_(timeline) { }
    void Move(TPoint place) override { timeline_.HeadWidth = std::clamp(place.x, 0, timeline_.Area().Width()); }

private:
    TKIVTimeLine3& timeline_;
};

// One edge of a clip.
class EdgeEdit : public Edit {
public:
    EdgeEdit(TKIVSelection3& clip, bool end) : clip_(&clip), kind_(end ? scEnd : scStart), before_(clip.GetTimes())
    {
        clip.Announce(scBegin);
        clip.Propose(kind_, clip.GetTimes());
    }

    void Move(TPoint place) override
    {
        if (!clip_)
            return;
        TKIVTimeLine3& timeline = clip_->TimeLine();
        auto times = clip_->GetTimes();
        double const time = timeline.TimeAt(place.x);
        if (kind_ == scEnd)
            times.end = clip_->Line()->FitEnd(time, *clip_);
        else
            times.start = clip_->Line()->FitStart(time, *clip_);
        wanted_ = clip_->Propose(kind_, times);
        if (clip_ && !timeline.DrawMoveRectIfSelectChange)
            clip_->MoveEdges(*wanted_);
    }

    void Finish() override
    {
        if (clip_ && wanted_)
            clip_->MoveEdges(*wanted_);
        Cancel();
    }

    void Cancel() override
    {
        if (clip_ && clip_->GetTimes() != before_)
            clip_->TellChange(kind_);
        if (clip_)
            clip_->AnnounceFinish();
        else if (TKIVSelection3* const clip = clip_.Anywhere())
            clip->TrimCurves();
    }

    void Paint(TCanvas& canvas) override
    {
        if (clip_ && wanted_ && wanted_ != clip_->GetTimes())
            clip_->TimeLine().PaintMovedClip(
                canvas, *clip_->Line(), wanted_->start, wanted_->end, clip_->TimeLine().OnDragRectDraw);
    }

    std::vector<int> Guides() const override
    {
        if (!clip_)
            return {};
        auto const times = wanted_.value_or(clip_->GetTimes());
        return {clip_->TimeLine().PixelOf(kind_ == scEnd ? times.end : times.start)};
    }

private:
    HeldClip clip_;
    TKIVTLSelChanging const kind_;
    TKIVSelection3::Times const before_;
    std::optional<TKIVSelection3::Times> wanted_;
};

class FadeEdit : public Edit {
public:
    FadeEdit(TKIVSelection3& clip, bool out) : clip_(&clip), kind_(out ? scFadeOut : scFadeIn), before_(clip.GetTimes())
    {
        clip.Announce(scBegin);
        clip.Announce(kind_);
    }

    void Move(TPoint place) override
    {
        if (!clip_)
            return;
        auto times = clip_->GetTimes();
        TRect const rect = clip_->DrawRect();
        TKIVTimeLine3 const& timeline = clip_->TimeLine();
        bool const in = kind_ == scFadeIn;
        double& fade = in ? times.fade_in : times.fade_out;
        double const other = in ? times.fade_out : times.fade_in;
        double const longest = clip_->LinkedFades ? clip_->Length() / 2 : clip_->Length() - other;
        int const pixels = in ? place.x - rect.left : rect.right - place.x;
        fade = std::max(std::min(timeline.SpanOf(pixels), longest), 0.0);
        times = clip_->Propose(kind_, times);
        if (clip_)
            clip_->MoveEdges(times);
    }

    void Finish() override
    {
        if (clip_)
            clip_->AnnounceFinish();
        if (clip_ && clip_->GetTimes() != before_)
            clip_->TellChange(kind_);
    }

    std::vector<int> Guides() const override
    {
        if (!clip_)
            return {};
        TRect const rect = clip_->DrawRect();
        return {kind_ == scFadeIn ? rect.left + clip_->FadeInPixels() : rect.right - clip_->FadeOutPixels()};
    }

private:
    HeldClip clip_;
    TKIVTLSelChanging const kind_;
    TKIVSelection3::Times const before_;
};

class PointEdit : public Edit {
public:
    PointEdit(TKIVSelection3& clip, TKIVEnvelope3& envelope, int point)
        : clip_(&clip)
        , envelope_(&envelope)
        , point_(point)
    {
    }

    void Move(TPoint place) override
    {
        if (!clip_ || !envelope_ || point_ < 0)
            return;
        point_ = envelope_->DragPoint(point_, place, clip_->DrawRect());
        moved_ = true;
    }

    void Finish() override
    {
        if (envelope_ && moved_)
            envelope_->TellChange(point_);
    }

private:
    HeldClip clip_;
    Ref<TKIVEnvelope3> envelope_;
    int point_;
    bool moved_ = false;
};

// A segment goes up and down as a whole.
class SegmentEdit : public Edit {
public:
    SegmentEdit(TKIVSelection3& clip, TKIVEnvelope3& envelope, int segment, TPoint place)
        : clip_(&clip)
        , envelope_(&envelope)
        , segment_(segment)
        , from_{envelope.GetValueX(segment - 1), envelope.GetValueY(segment - 1)}
        , to_{envelope.GetValueX(segment), envelope.GetValueY(segment)}
        , start_(envelope.ValueAt(place.y, clip.DrawRect()))
    {
    }

    void Move(TPoint place) override
    {
        if (!clip_ || !envelope_)
            return;
        envelope_->SetSegment(segment_, from_, to_, envelope_->ValueAt(place.y, clip_->DrawRect()) - start_);
        moved_ = true;
    }

    void Finish() override
    {
        for (int point : {segment_ - 1, segment_})
            if (envelope_ && moved_)
                envelope_->TellChange(point);
    }

private:
    HeldClip clip_;
    Ref<TKIVEnvelope3> envelope_;
    int const segment_;
    TKIVPoint const from_, to_;
    double const start_;
    bool moved_ = false;
};

// A whole clip, along its track or to another one.
class ClipDrag : public Edit {
public:
    ClipDrag(TKIVSelection3& clip, TPoint place)
        : clip_(&clip)
        , grabbed_(clip.TimeLine().TimeAt(place.x))
        , from_(clip.StartPos())
        , start_(clip.StartPos())
        , end_(clip.EndPos())
    {
    }

    void Move(TPoint place) override
    {
        if (!clip_ || state_ == Refused)
            return;
        TKIVTimeLine3& timeline = clip_->TimeLine();
        if (state_ == Waiting) {
            bool accept = true;
            timeline.OnStartSelDrag(&timeline, clip_->Line(), clip_, accept);
            state_ = accept ? Running : Refused;
            if (!accept || !clip_)
                return;
            timeline.Area().Cursor = crClosedHand;
        }
        target_ = timeline.TrackAt(place.y);
        placed_ = target_ && FindPlace(timeline, timeline.TimeAt(place.x));
    }

    void Finish() override
    {
        if (!clip_ || !target_ || !placed_)
            return;
        TKIVTimeLine3& timeline = clip_->TimeLine();
        Ref<TKIVLine3> const from = clip_->Line();
        if (swaps_ && (!partner_ || partner_->Line() != from))
            return;
        if (swaps_)
            from->TakePlaceOf(*partner_, *clip_);
        else if (target_ == from && start_ == clip_->StartPos() && end_ == clip_->EndPos())
            return;
        else
            clip_->SetPos(start_, end_);
        if (target_ != from)
            timeline.MoveSelection(clip_, target_, target_->GetSelectionCount());
        timeline.OnEndSelDrag(&timeline, target_, clip_, from);
    }

    void Cancel() override { } // the clip stays where it was
    const TKIVBaseLine3* DraggedRow() const override { return clip_ ? clip_->Line() : nullptr; }

    void Paint(TCanvas& canvas) override
    {
        if (!clip_ || !target_ || !placed_)
            return;
        TKIVTimeLine3& timeline = clip_->TimeLine();
        double const start = partner_ ? partner_->StartPos() : start_, end = partner_ ? partner_->EndPos() : end_;
        timeline.PaintMovedClip(canvas, *target_, start, end, timeline.OnDragRectDraw);
    }

    std::vector<int> Guides() const override
    {
        if (!clip_ || state_ != Running)
            return {};
        auto const [start, end] = placed_ ? std::pair(start_, end_) : std::pair(clip_->StartPos(), clip_->EndPos());
        return {clip_->TimeLine().PixelOf(start), clip_->TimeLine().PixelOf(end) - 1};
    }

private:
    bool FindPlace(TKIVTimeLine3& timeline, double time)
    {
        double const length = clip_->Length();
        start_ = from_ + std::round(time - grabbed_);
        if (TKIVScaleSlider3 const* const scale = timeline.Scale()) {
            if (timeline.UseRBoundWhenMoveSelection)
                start_ = std::min(start_, scale->MaxPos() - length);
            if (timeline.UseLBoundWhenMoveSelection)
                start_ = std::max(start_, scale->MinPos());
        }
        end_ = start_ + length;
        bool accept = target_->Enabled();
        timeline.OnMoveSelDrag(&timeline, clip_, target_, start_, end_, accept);
        if (!accept || !clip_ || !target_)
            return false;
        partner_ = nullptr;
        swaps_ = timeline.Superposition == spInsertAndMove && target_ == clip_->Line();
        if (swaps_) {
            for (TKIVSelection3* other : target_->Selections())
                if (other != clip_ && other->StartPos() <= time && time <= other->EndPos())
                    partner_ = other;
            return partner_;
        }
        return target_->FitClip(start_, end_, start_ < clip_->StartPos(), clip_, clip_->SnapIndex);
    }

    enum { Waiting, Running, Refused } state_ = Waiting;
    HeldClip clip_;
    Ref<TKIVLine3> target_;
    bool swaps_ = false; // with spInsertAndMove
    HeldClip partner_; // whose place it then takes
    double const grabbed_; // the time at which it was taken
    double const from_;
    double start_, end_;
    bool placed_ = false;
};

std::shared_ptr<Edit> StartClipEdit(const Spot& spot, TPoint place, TShiftState shift)
{
    TKIVSelection3& clip = *spot.clip;
    if (spot.envelope)
        clip.SetActiveEnvelope(spot.envelope);
    switch (*spot.handle) {
    case tccSelStart:
    case tccSelEnd:
        return std::make_shared<EdgeEdit>(clip, spot.handle == tccSelEnd);
    case tccFadeIn:
    case tccFadeOut:
        return std::make_shared<FadeEdit>(clip, spot.handle == tccFadeOut);
    case tccEnvelopePoint:
        return std::make_shared<PointEdit>(clip, *spot.envelope, spot.on_envelope.point);
    case tccEnvelopeLine:
        if (shift.Has(ssCtrl))
            if (int const added = spot.envelope->AddPointAt(place, clip.DrawRect()); added >= 0)
                return std::make_shared<PointEdit>(clip, *spot.envelope, added);
        return std::make_shared<SegmentEdit>(clip, *spot.envelope, spot.on_envelope.segment, place);
    default:
        return std::make_shared<ClipDrag>(clip, place);
    }
}

}

std::shared_ptr<Edit> StartEdit(TKIVTimeLine3& timeline, const Spot& spot, TPoint place, TShiftState shift)
{
    if (spot.clip)
        return StartClipEdit(spot, place, shift);
    if (spot.handle == tccHeadWidth)
        return std::make_shared<HeadWidthEdit>(timeline);
    if (spot.handle)
        return std::make_shared<HeightEdit>(*spot.row);
    if (spot.on_header || (!dynamic_cast<TKIVLine3*>(spot.row) && !spot.on_button))
        return StartRowDrag(*spot.row);
    return nullptr;
}

}
