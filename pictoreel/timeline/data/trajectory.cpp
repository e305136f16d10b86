/*
 * Stores the path and the still point of an overlaid picture and moves them to and from XML. Each
 * field list is generic over the point and the action on a field, so one list serves both saving
 * and loading. Edits go through AnnounceChange.
 */
#include "trajectory.h"

namespace TimeLineEditing {
namespace {

// For a const point the assignment to the control points is compiled out. It must follow x and y,
// which it copies.
constexpr auto kPointFields = [](auto& point, auto field) {
    auto& value = point.value;
    field(tags::time, point.time);
    field(tags::x, value.position.x);
    field(tags::y, value.position.y);
    // What is loaded without control points goes straight.
    if constexpr (!std::is_const_v<std::remove_reference_t<decltype(value)>>)
        value.control1 = value.control2 = value.position;
    field(tags::x1, value.control1.x);
    field(tags::y1, value.control1.y);
    field(tags::x2, value.control2.x);
    field(tags::y2, value.control2.y);
    field(tags::scale, value.scale);
    field(tags::angle, value.angle);
};

constexpr auto kStaticFields = [](auto& point, auto field) {
    field(tags::x, point.position.x);
    field(tags::y, point.position.y);
    field(tags::scale, point.scale);
    field(tags::angle, point.angle);
};

}

Trajectory::Trajectory(TimeLineObject* line_object)
    : Curve(line_object,
          {&ITimeLineEventsReceiver::TrajectoryChange, &ITimeLineEventsReceiver::TrajectoryPointAdd,
              &ITimeLineEventsReceiver::TrajectoryPointDelete, &ITimeLineEventsReceiver::TrajectoryPointChange})
{
}

void Trajectory::SetAspect(double aspect)
{
    AnnounceChange([&] { aspect_ = aspect; });
}

void Trajectory::NarrowTo(double begin, double end)
{
    // Needs begin below end: equal ones divide by zero, swapped ones reverse the order of the
    // points. With 0.25 and 0.75, time 0.75 becomes 1 and 0 becomes -0.5, so points outside the
    // cut are kept.
    AnnounceChange([&] { ChangeTimes([&](double time) { return (time - begin) / (end - begin); }); });
}

void Trajectory::SaveContent(XML::XMLNodeWrapper node) const
{
    SaveField save(node);
    save(tags::type, type_);
    save(tags::aspect, aspect_);
    kStaticFields(static_, SaveField(node.AddChild(tags::Static)));
    SavePoints(node, kPointFields);
}

void Trajectory::LoadContent(const XML::XMLNodeWrapper& node)
{
    LoadField const load(node);
    load(tags::type, type_);
    load(tags::aspect, aspect_);
    kStaticFields(static_, LoadField(node.GetChildByName(tags::Static)));
    LoadPoints(node, kPointFields);
}

}
