#pragma once

#include "curve.h"

namespace TimeLineEditing {

// Where an overlaid picture stands: fractions of the frame's width and height.
struct TrajectoryPoint {
    Structures::POINTD position{0.5, 0.5};
    // The path's control points on the way in and on the way out.
    Structures::POINTD control1{0.5, 0.5};
    Structures::POINTD control2{0.5, 0.5};
    double scale = 0.5;
    double angle = 0;
};

// The place or the path of an overlaid picture. The times of its points are fractions of the clip's duration.
class Trajectory : public Curve<TrajectoryPoint> {
public:
    explicit Trajectory(TimeLineObject* line_object);

    // With this type the picture stays at the static point, with any other it moves along the points.
    static constexpr int kStill = 0;
    int GetType() const { return type_; }
    TrajectoryPoint GetStatic() const { return static_; }
    // Width to height of the overlaid picture.
    double GetAspect() const { return aspect_; }
    void SetAspect(double aspect);
    // For a clip that was cut to what lay between two fractions of it: the picture keeps its way.
    void NarrowTo(double begin, double end);

private:
    void SaveContent(XML::XMLNodeWrapper node) const override;
    void LoadContent(const XML::XMLNodeWrapper& node) override;

    uint8_t type_ = 0;
    TrajectoryPoint static_;
    double aspect_ = 4.0 / 3;
};

}
