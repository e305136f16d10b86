/*
 * Holds the points of one clip's curve, works out its value at any time, and turns values into
 * pixels and back for the mouse and for drawing. points_ must stay sorted by time, as the binary
 * search in FindIndex relies on it, so whatever moves a single point in time reinserts it or holds
 * it between its neighbours. AddPoint, Clear and the setters only redraw; DeletePoint, AddPointAt
 * and Trim also send events through Tell.
 */
#include "envelope.h"

#include "look.h"
#include "timeline.h"

namespace pictoreel {
namespace {

constexpr int kReach = 3; // of the mouse, in pixels
constexpr int kFarOutside = 10;
constexpr double kSameTime = 0.0001; // two points whose times differ by no more are a step

TKIVPoint Between(TKIVPoint first, TKIVPoint second, double part)
{
    return {std::lerp(first.X, second.X, part), std::lerp(first.Y, second.Y, part)};
}

}

TKIVEnvelope3::TKIVEnvelope3(TKIVSelection3& clip, TKIVTLEnvelopeType type)
    : TComponent(nullptr)
    , clip_(clip)
    , type_(type)
{
}

bool TKIVEnvelope3::Selected() const
{
    return clip_.Selected() && clip_.ActiveEnvelope() == this;
}

void TKIVEnvelope3::Redraw()
{
    clip_.RedrawMe();
}

// Points.

int TKIVEnvelope3::FindIndex(double time) const
{
    return static_cast<int>(std::ranges::lower_bound(points_, time, {}, &TKIVPoint::X) - points_.begin());
}

// The caller vouches that the index keeps the points sorted; nothing here checks it.
int TKIVEnvelope3::Insert(int index, TKIVPoint point)
{
    points_.insert(points_.begin() + index, point);
    Redraw();
    return index;
}

int TKIVEnvelope3::AddPoint(double x, double y)
{
    return TakesPoints() ? Insert({x, y}) : -1;
}

int TKIVEnvelope3::SetValueX(int index, double x)
{
    if (!Has(index))
        return -1;
    // FindIndex gives the first of equal times, so without the extra unit the point would land in
    // front of the one it followed. With points at 0, 5 and 9, moving the last to 5 puts it at 6.
    if (index > 0 && x == points_[index - 1].X)
        x++;
    double const y = points_[index].Y;
    points_.erase(points_.begin() + index);
    return Insert({x, y});
}

void TKIVEnvelope3::SetValueY(int index, double y)
{
    if (Has(index))
        Set(points_[index].Y, y);
}

void TKIVEnvelope3::DeletePoint(int index)
{
    if (Has(index))
        Tell(clip_.TimeLine().OnDeleteEnvelopePoint, index);
    if (!Has(index)) // also when a handler has taken it away
        return;
    points_.erase(points_.begin() + index);
    Redraw();
}

void TKIVEnvelope3::Clear()
{
    if (GetCount() > 2)
        points_.erase(points_.begin() + 1, points_.end() - 1);
    // In a range that begins above 0 it is half the range's length, where that lies inside.
    double const half = (max_ - min_) / 2;
    // 0 to 1 gives 0.5 and 2 to 10 gives 4, but 10 to 20 gives 15, as half its length, 5, lies
    // below the range.
    double const value = min_ > 0 && half >= min_ ? half : min_ + half;
    for (TKIVPoint& point : points_)
        point.Y = value;
    Redraw();
}

// The curve.

double TKIVEnvelope3::GetEnvelopeValue(double time) const
{
    if (points_.empty())
        return 0;
    if (type_ == etLevel || time <= points_.front().X)
        return points_.front().Y;
    if (time >= points_.back().X)
        return points_.back().Y;
    // The time is now strictly between the ends, so from.X < time <= to.X and the division below
    // is never by zero. At the very time of a step the search finds its first point, so the value
    // before the step still holds.
    int const after = FindIndex(time);
    TKIVPoint const from = points_[after - 1], to = points_[after];
    if (type_ == etSmooth) {
        // The nearer half of the segment picks the corner. With times 0, 4 and 10 the curve round
        // 4 covers 2 to 7; time 1 falls to the first point, which has no corner, and stays on the
        // straight line.
        int const corner = time < (from.X + to.X) / 2 ? after - 1 : after;
        if (corner > 0 && corner < GetCount() - 1)
            return CornerValue(corner, time);
    }
    return std::lerp(from.Y, to.Y, (time - from.X) / (to.X - from.X));
}

// A corner is a curve from the middle of the segment before it to the middle of the one after it, drawn towards the
// point. Its time only grows along the way, so halving finds the place.
double TKIVEnvelope3::CornerValue(int corner, double time) const
{
    TKIVPoint const begin = Between(points_[corner - 1], points_[corner], 0.5);
    TKIVPoint const pull = points_[corner];
    TKIVPoint const end = Between(points_[corner], points_[corner + 1], 0.5);
    auto const at = [&](double way, double TKIVPoint::* axis) {
        double const back = 1 - way;
        // A cubic Bézier with both inner control points on the corner: their two weights add up to
        // 3 * way * back, because way + back is 1. Half way along, the weights are 1/8, 3/4 and
        // 1/8.
        return begin.*axis * back * back * back + pull.*axis * 3 * way * back + end.*axis * way * way * way;
    };
    double low = 0, high = 1;
    for (int i = 0; i < 30; i++) {
        double const middle = (low + high) / 2;
        (at(middle, &TKIVPoint::X) < time ? low : high) = middle;
    }
    return at(low, &TKIVPoint::Y);
}

void TKIVEnvelope3::Trim(double begin, double end)
{
    if (points_.empty() || (begin == 0 && end == points_.back().X))
        return;
    double const length = end - begin;
    // Read before the points change, because both values come from the old curve.
    TKIVPoint const first{0, GetEnvelopeValue(begin)}, last{length, GetEnvelopeValue(end)};
    if (!TakesPoints()) {
        points_ = {first, last};
    } else {
        // With points at 0, 10 and 20, Trim(5, 15) shifts them to -5, 5 and 15, adds 0 and 10 as
        // edges, then deletes -5 and 15, which leaves 0, 5 and 10.
        for (TKIVPoint& point : points_)
            point.X -= begin;
        for (TKIVPoint const edge : {first, last})
            if (int const index = FindIndex(edge.X); !Has(index) || points_[index].X != edge.X)
                Tell(clip_.TimeLine().OnAddEnvelopePoint, Insert(edge));
        while (!points_.empty() && points_.front().X < 0)
            DeletePoint(0);
        while (!points_.empty() && points_.back().X > length)
            DeletePoint(GetCount() - 1);
    }
    TellChange(0);
    TellChange(GetCount() - 1);
    Redraw();
}

void TKIVEnvelope3::Tell(const timeline_events::EnvelopePoint& event, int index)
{
    // A clip without a line changes without events.
    if (clip_.Line())
        event(&clip_.TimeLine(), clip_.Line(), &clip_, this, index);
}

void TKIVEnvelope3::TellChange(int index)
{
    if (Has(index))
        Tell(clip_.TimeLine().OnChangeEnvelopePoint, index);
}

// The mouse.

TPointF TKIVEnvelope3::Place(TKIVPoint point, const TRect& area) const
{
    // Values grow upwards: with a range of 0 to 1 and an area from 3 down to 43, 0.25 lies at 33.
    // A range of no length puts everything at the bottom.
    double const part = max_ == min_ ? 0 : (point.Y - min_) / (max_ - min_);
    return {static_cast<double>(area.left + clip_.TimeLine().PixelsOf(point.X)), area.bottom - part * area.Height()};
}

// The inverse of Place, not held to the range: a y outside the area gives a value beyond min_ or
// max_.
double TKIVEnvelope3::ValueAt(int y, const TRect& clip) const
{
    TRect const area = Area(clip);
    return area.Height() <= 0 ? min_ : min_ + (area.bottom - y) * (max_ - min_) / area.Height();
}

double TKIVEnvelope3::NearestValue(int y, const TRect& clip) const
{
    TRect const area = Area(clip);
    // In a clip too low for its points the area's bottom may lie above its top, and std::clamp
    // needs its bounds in order.
    return ValueAt(std::clamp(y, area.top, std::max(area.top, area.bottom)), clip);
}

int TKIVEnvelope3::PointReach() const
{
    return std::max(point_radius_, kReach);
}

TKIVEnvelope3::Hit TKIVEnvelope3::HitTest(TPoint place, const TRect& clip) const
{
    if (!visible_ || points_.empty() || place.x < clip.left || place.x >= clip.right)
        return {};
    TRect const area = Area(clip);
    if (type_ != etLevel) {
        auto const distance = [&](TKIVPoint point) {
            TPointF const at = Place(point, area);
            return std::max(std::abs(at.x - place.x), std::abs(at.y - place.y));
        };
        auto const nearest = std::ranges::min_element(points_, {}, distance);
        if (distance(*nearest) <= PointReach())
            return {static_cast<int>(nearest - points_.begin()), -1};
        // A step takes no time, so comparing with the curve's value at the pointer's time would
        // miss its upright part.
        if (int const step = StepAt(place, area); step >= 0)
            return {-1, step};
    }
    double const time = clip_.TimeLine().SpanOf(place.x - clip.left);
    if (std::abs(Place({time, GetEnvelopeValue(time)}, area).y - place.y) > std::max(line_width_, kReach))
        return {};
    // At the clip's start FindIndex gives 0, but a segment is named by its end, so the least is 1.
    // With a single point that is an index SetSegment turns down.
    return {-1, std::clamp(FindIndex(time), 1, std::max(GetCount() - 1, 1))};
}

int TKIVEnvelope3::StepAt(TPoint place, const TRect& area) const
{
    for (int i = 1; i < GetCount(); i++) {
        TPointF const from = Place(points_[i - 1], area), to = Place(points_[i], area);
        if (points_[i].X - points_[i - 1].X <= kSameTime && std::abs(to.x - place.x) <= PointReach() &&
            (from.y < place.y) != (to.y < place.y))
            return i;
    }
    return -1;
}

int TKIVEnvelope3::AddPointAt(TPoint place, const TRect& clip)
{
    if (!TakesPoints())
        return -1;
    double const value = NearestValue(place.y, clip);
    int const step = StepAt(place, Area(clip));
    // On a step the index is given outright, since a search by time would put the new point before
    // both.
    int const index = step < 0 ? Insert({clip_.TimeLine().SpanOf(place.x - clip.left), value})
                               : Insert(step, {points_[step].X, value});
    Tell(clip_.TimeLine().OnAddEnvelopePoint, index);
    return index;
}

int TKIVEnvelope3::DragPoint(int index, TPoint place, const TRect& clip)
{
    if (!Has(index))
        return -1;
    TRect const area = Area(clip);
    if (index > 0 && index < GetCount() - 1) {
        if (!area.Inset(-kFarOutside).Has(place)) {
            DeletePoint(index);
            return -1;
        }
        // Neighbours at 10 and 20 leave 11 to 19, so the order and the index hold during the drag.
        // Where they are less than two units apart there is no room, and only the value changes.
        double const earliest = points_[index - 1].X + 1, latest = points_[index + 1].X - 1;
        if (earliest <= latest)
            points_[index].X = std::clamp(clip_.TimeLine().SpanOf(place.x - clip.left), earliest, latest);
    } else if (index > 0) {
        points_[index].X = std::max(clip_.Length(), points_[index - 1].X);
    }
    points_[index].Y = NearestValue(place.y, clip);
    Redraw();
    return index;
}

void TKIVEnvelope3::SetSegment(int segment, TKIVPoint from, TKIVPoint to, double step)
{
    if (segment < 1 || !Has(segment))
        return;
    // The step counts from the values passed in, not the present ones. In a range of 0 to 1 with
    // ends at 0.2 and 0.9, a step of 0.3 is cut to 0.1 and one of -0.5 to -0.2, so the slope
    // stays.
    step = std::max(std::min(step, max_ - std::max(from.Y, to.Y)), min_ - std::min(from.Y, to.Y));
    SetValueY(segment - 1, from.Y + step);
    SetValueY(segment, to.Y + step);
}

// Look.

// Straight pieces between the points in view; a smooth curve in short steps.
std::vector<TPointF> TKIVEnvelope3::Outline(const TRect& area, const TRect& view) const
{
    constexpr int kStep = 4;
    auto const& timeline = clip_.TimeLine();
    auto const at = [&](int x) {
        double const time = timeline.SpanOf(x - area.left);
        return TPointF{static_cast<double>(x), Place({time, GetEnvelopeValue(time)}, area).y};
    };
    // The ends are read off the curve at the view's edges, so points out of view add no pieces.
    std::vector<TPointF> outline{at(view.left)};
    if (type_ == etSmooth) {
        for (int x = view.left + kStep; x < view.right; x += kStep)
            outline.push_back(at(x));
    } else if (type_ != etLevel) {
        for (TKIVPoint const& point : points_)
            if (TPointF const place = Place(point, area); place.x > view.left && place.x < view.right)
                outline.push_back(place);
    }
    outline.push_back(at(view.right));
    return outline;
}

void TKIVEnvelope3::Draw(TCanvas& canvas, const TRect& clip, const TRect& view) const
{
    if (!visible_ || GetCount() < 2)
        return;
    TRect const area = Area(clip);
    auto const [line, inside] = look::ColorsOf(*this, clip_);
    TSmoothCanvas smooth(canvas);
    for (TPointF const point : Outline(area, view))
        smooth.LineTo(point);
    smooth.Stroke(line, line_width_);
    if (!Selected())
        return;
    double const radius = point_radius_;
    smooth.NewPath();
    for (TKIVPoint const& point : points_) {
        // A level runs at its first point's value, so its other points are shown there whatever Y
        // they hold.
        double const value = type_ == etLevel ? points_.front().Y : point.Y;
        TPointF const at = Place({point.X, value}, area);
        if (at.x >= view.left - radius && at.x <= view.right + radius)
            smooth.Ellipse({at.x - radius, at.y - radius, at.x + radius, at.y + radius});
    }
    smooth.Fill(inside).Stroke(line, 1);
}

}
