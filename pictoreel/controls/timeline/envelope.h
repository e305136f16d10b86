#pragma once

#include "events.h"
#include "platform/ui/draw/smooth.h"

namespace pictoreel {

struct TKIVPoint {
    double X = 0; // time since the clip's start
    double Y = 0;
    bool operator==(const TKIVPoint&) const = default;
};

// A value over the time of one clip, such as its loudness: a curve on the clip that the mouse changes. Points stay
// sorted by time; two of one time make a step. Before the first and after the last the curve holds their values.
class TKIVEnvelope3 : public TComponent {
public:
    TKIVEnvelope3(TKIVSelection3& clip, TKIVTLEnvelopeType type);

    int GetCount() const { return static_cast<int>(points_.size()); }
    // 0 for an index out of range.
    double GetValueX(int index) const { return Has(index) ? points_[index].X : 0; }
    double GetValueY(int index) const { return Has(index) ? points_[index].Y : 0; }
    TKIVPoint GetValue(int index) const { return Has(index) ? points_[index] : TKIVPoint(); }
    // A point that passes others takes its place among them, which is the result. On the time of the one before it, it
    // comes one unit later.
    int SetValueX(int index, double x);
    void SetValueY(int index, double y);
    void SetValue(int index, TKIVPoint point) { SetValueY(SetValueX(index, point.X), point.Y); }
    int FindIndex(double time) const; // of the first point that is not before it
    // The new point's index; -1 for a level or a line that has its two points.
    int AddPoint(double x, double y);
    void DeletePoint(int index); // tells who listens first
    // Keeps the first and the last point, at half the range.
    void Clear();
    double GetEnvelopeValue(double time) const;
    // The clip now goes from one time of the curve to another: what lies outside is cut, what is missing held.
    void Trim(double begin, double end);

    TKIVTLEnvelopeType Type() const { return type_; }
    void SetType(TKIVTLEnvelopeType type) { Set(type_, type); }
    double MinY() const { return min_; }
    void SetMinY(double min) { Set(min_, min); }
    double MaxY() const { return max_; }
    void SetMaxY(double max) { Set(max_, max); }
    bool Visible() const { return visible_; }
    void SetVisible(bool visible) { Set(visible_, visible); }
    bool Selected() const; // the active one of a selected clip; its points show
    // Only looks so when it is not.
    bool Enabled() const { return enabled_; }
    void SetEnabled(bool enabled) { Set(enabled_, enabled); }
    // The section of the skin that has its colours.
    const std::string& SkinName() const { return skin_name_; }
    void SetSkinName(std::string name) { Set(skin_name_, std::move(name)); }
    int LineWidth() const { return line_width_; }
    void SetLineWidth(int width) { Set(line_width_, std::max(width, 1)); }
    int PointRadius() const { return point_radius_; }
    void SetPointRadius(int radius) { Set(point_radius_, std::max(radius, 1)); }

    // On the screen; `clip` is the whole clip, also where it is out of view.
    struct Hit {
        int point = -1;
        int segment = -1; // the index of the point at its end
        explicit operator bool() const { return point >= 0 || segment >= 0; }
    };
    Hit HitTest(TPoint place, const TRect& clip) const;
    // These tell who listens of points that come and go. On the upright part of a step a new one goes between its two
    // points. A point put far outside is deleted, which gives -1; the first one keeps its time, and the last one goes
    // to the clip's end.
    int AddPointAt(TPoint place, const TRect& clip);
    int DragPoint(int index, TPoint place, const TRect& clip);
    double ValueAt(int y, const TRect& clip) const;
    // Both ends of a segment by the same step, as far as both stay in range.
    void SetSegment(int segment, TKIVPoint from, TKIVPoint to, double step);
    void TellChange(int index);
    void Draw(TCanvas& canvas, const TRect& clip, const TRect& view) const;

private:
    template <class T>
    void Set(T& field, T value)
    {
        if (std::exchange(field, value) != value)
            Redraw();
    }
    bool Has(int index) const { return index >= 0 && index < GetCount(); }
    bool TakesPoints() const { return type_ == etPolyline || type_ == etSmooth || GetCount() < 2; }
    int Insert(int index, TKIVPoint point);
    int Insert(TKIVPoint point) { return Insert(FindIndex(point.X), point); }
    void Tell(const timeline_events::EnvelopePoint& event, int index);
    double CornerValue(int corner, double time) const;
    TRect Area(const TRect& clip) const { return clip.Inset(0, point_radius_); }
    double NearestValue(int y, const TRect& clip) const; // in the range
    TPointF Place(TKIVPoint point, const TRect& area) const;
    int PointReach() const;
    // The second point of the step on whose upright part a place lies, or -1.
    int StepAt(TPoint place, const TRect& area) const;
    std::vector<TPointF> Outline(const TRect& area, const TRect& view) const;
    void Redraw();

    TKIVSelection3& clip_;
    TKIVTLEnvelopeType type_;
    std::vector<TKIVPoint> points_;
    double min_ = 0;
    double max_ = 1;
    bool visible_ = true;
    bool enabled_ = true;
    std::string skin_name_ = "envelope";
    int line_width_ = 2;
    int point_radius_ = 3;
};

}
