/*
 * Checks the curves of a clip directly: their value at a time, the order of their points, how they
 * are found, drawn and trimmed, and what they tell. A test makes its curve with Make on a clip at
 * 0..200, so that times in the curve are also times on the ruler. Where pixels matter, the view is
 * set to 0..900, which makes one unit one pixel.
 */
#include "desk.h"

namespace pictoreel {
namespace {

class Curve : public TimelineDesk {
protected:
    // The first and the last point give just their levels, since the curve puts its ends at the
    // clip's start and end; the points between are added with their times. Curves made before stay
    // on the clip.
    TKIVEnvelope3* Make(TKIVTLEnvelopeType type, std::vector<TKIVPoint> points)
    {
        TKIVEnvelope3* const curve = clip->AddEnvelope(type, points.front().Y, points.back().Y);
        for (size_t i = 1; i + 1 < points.size(); i++)
            curve->AddPoint(points[i].X, points[i].Y);
        return curve;
    }

    TKIVSelection3* const clip = AddClip(timeline->AddLine(), 0, 200);
};

TEST_F(Curve, HasAValueAtEveryTime)
{
    // The points are 0, 1 and 0 at the times 0, 100 and 200. For a level and a line the middle one
    // does not count, so they are 0 at 150, where a polyline would be at 0.5. Outside of the curve
    // the nearest end's level holds.
    struct {
        TKIVTLEnvelopeType type;
        double time, expected;
    } const values[] = {
        {etLevel, 150, 0},
        {etLine, 150, 0},
        {etPolyline, -10, 0},
        {etPolyline, 50, 0.5},
        {etPolyline, 100, 1},
        {etPolyline, 175, 0.25},
        {etPolyline, 500, 0},
        {etSmooth, 0, 0},
        {etSmooth, 25, 0.25},
        {etSmooth, 100, 0.875}, // the corner is cut
        {etSmooth, 200, 0},
    };
    for (auto& value : values)
        EXPECT_NEAR(Make(value.type, {{0, 0}, {100, 1}, {200, 0}})->GetEnvelopeValue(value.time), value.expected, 1e-6)
            << value.type << " at " << value.time;
}

TEST_F(Curve, KeepsItsPointsInOrder)
{
    TKIVEnvelope3* const curve = Make(etPolyline, {{0, 0}, {50, 0.5}, {100, 1}, {200, 0}});
    // Point 1 is at 50 already, so point 2 stops one unit behind it and keeps its index.
    EXPECT_EQ(curve->SetValueX(2, 50), 2);
    EXPECT_EQ(curve->GetValueX(2), 51);
    // This point passes the one at 51, so its index changes. The new index is returned, and a
    // caller that goes on with the old one would change the wrong point.
    EXPECT_EQ(curve->SetValueX(1, 150), 2);
    EXPECT_EQ(curve->GetValueY(2), 0.5);
    curve->SetMinY(0.2);
    curve->Clear();
    EXPECT_EQ(curve->GetCount(), 2);
    EXPECT_DOUBLE_EQ(curve->GetValueY(0), 0.4);
    // Half of the range's width would do for 0.2..1, where it is 0.4, but here it is 30 and lies
    // outside of -60..0.
    curve->SetMinY(-60);
    curve->SetMaxY(0);
    curve->Clear();
    EXPECT_DOUBLE_EQ(curve->GetValueY(0), -30) << "inside of the range, wherever that lies";
    EXPECT_EQ(Make(etLine, {{0, 0}, {200, 1}})->AddPoint(50, 1), -1);
}

TEST_F(Curve, IsFoundByItsPlace)
{
    TKIVEnvelope3* const curve = Make(etPolyline, {{0, 0}, {100, 1}, {200, 0}});
    ruler->SetViewRange(0, 900);
    // Looks half way up the clip. A segment is found as the indices of its two ends, a point as
    // the same index twice, and nothing as negative indices.
    auto const around = [&](double time) {
        int first = 0, second = 0;
        int const y = clip->DrawRect().Height() / 2;
        TKIVEnvelope3* const found = clip->GetEnvelopeByCoordinate(timeline->PixelsOf(time), y, first, second);
        EXPECT_EQ(found, first < 0 ? nullptr : curve);
        return std::pair(first, second);
    };
    EXPECT_EQ(around(50), std::pair(0, 1));
    // The curve is at its top here, too far from the middle to be hit.
    EXPECT_EQ(around(100), std::pair(-1, -1));
    EXPECT_EQ(around(150), std::pair(1, 2));
    curve->SetValue(1, {100, 0.5});
    EXPECT_EQ(around(100), std::pair(1, 1));
    curve->SetValue(1, {100, 1});
    curve->AddPoint(100, 0);
    EXPECT_EQ(around(100), std::pair(1, 2)) << "on the upright part of a step";
    // The new point is 2 pixels from the step and thus in reach of both. A point goes before a
    // segment.
    curve->AddPoint(102, 0.5);
    EXPECT_EQ(around(102), std::pair(3, 3)) << "a point beside the step";
    curve->AddPoint(104, 0.5);
    EXPECT_EQ(around(104), std::pair(4, 4)) << "a point beside another";
}

TEST_F(Curve, ShowsItsPointsWhileItIsSelected)
{
    ruler->SetViewRange(0, 900);
    clip->SetPos(0, 900);
    // Within 8 pixels of the first point, which is at the clip's left edge and half way up, but 5
    // pixels above the line itself. So the pixel changes with the point's mark and not with the
    // curve.
    TPoint const above = At(0, clip->Line()) + TPoint{5, -5};
    auto const seen = [&] { return form->Compose().Pixel(above.x, above.y); };
    for (TKIVTLEnvelopeType type : {etLevel, etPolyline}) {
        clip->ClearEnvelope();
        clip->SetSelected(false);
        Make(type, {{0, 0.5}, {900, 0.5}})->SetPointRadius(8);
        uint32_t const plain = seen();
        clip->SetSelected(true);
        EXPECT_NE(seen(), plain) << type;
        clip->AddEnvelope(etLine, 1, 1);
        EXPECT_EQ(seen(), plain) << "another one is selected";
    }
}

TEST_F(Curve, ALastPointThatIsDraggedGoesToTheClipsEnd)
{
    TKIVEnvelope3* const curve = Make(etPolyline, {{0, 1}, {200, 1}});
    clip->SetPos(0, 500);
    // The pointer's place is far to the left, and the point takes the clip's length as its time
    // all the same.
    curve->DragPoint(1, {}, clip->DrawRect());
    EXPECT_EQ(curve->GetValueX(1), 500);
}

TEST_F(Curve, TakesPointsInItsRangeOnly)
{
    TKIVEnvelope3* const curve = Make(etPolyline, {{0, 1}, {200, 1}});
    TRect const place = clip->DrawRect();
    // The top and the bottom of the clip lie outside of the area between the points' radii, and
    // the levels are held at 1 and 0.
    EXPECT_DOUBLE_EQ(curve->GetValueY(curve->AddPointAt({place.left + 5, place.top}, place)), 1);
    EXPECT_DOUBLE_EQ(curve->GetValueY(curve->AddPointAt({place.left + 9, place.bottom}, place)), 0);
}

// Whoever repeats what is told has the same points in the end.
TEST_F(Curve, TellsHowItIsTrimmed)
{
    // Trims that cut at points, reach beyond both ends, keep the falling part, keep the start, and
    // cut the start while lengthening the end.
    std::vector<std::pair<double, double>> const trims{{50, 150}, {-100, 300}, {100, 200}, {0, 40}, {150, 260}};
    for (auto [begin, end] : trims) {
        TKIVEnvelope3* const curve = Make(etPolyline, {{0, 0}, {50, 0.5}, {100, 1}, {200, 0}});
        int count = curve->GetCount();
        timeline->OnAddEnvelopePoint = [&](auto&&...) { count++; };
        timeline->OnDeleteEnvelopePoint = [&](auto&&...) { count--; };
        std::vector<double> before, after;
        for (double time : {begin, (begin + end) / 2, end})
            before.push_back(curve->GetEnvelopeValue(time));
        curve->Trim(begin, end);
        for (double time : {begin, (begin + end) / 2, end})
            after.push_back(curve->GetEnvelopeValue(time - begin));
        EXPECT_THAT(after, testing::Pointwise(testing::DoubleEq(), before)) << begin << ".." << end;
        EXPECT_EQ(curve->GetValueX(curve->GetCount() - 1), end - begin);
        // Whatever this does to the number of points has to be told as well, or the count kept
        // from the notices would differ.
        curve->DeletePoint(0);
        EXPECT_EQ(curve->GetCount(), count);
    }
}

}
}
