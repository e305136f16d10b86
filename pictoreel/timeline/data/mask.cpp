/*
 * Keeps a mask's type, rectangle and points and stores them under one node, the rectangle and the
 * points in child elements of their own.
 */
#include "mask.h"

#include "fields.h"

namespace TimeLineEditing {
namespace {

template <class Point, class Field>
void PointFields(Point& point, Field field)
{
    field(tags::x, point.x);
    field(tags::y, point.y);
}

}

Mask::Mask(TimeLineObject* effect) : DataPart(effect, &ITimeLineEventsReceiver::MaskChange) { }

void Mask::Reset()
{
    AnnounceChange([&] {
        // Loading calls this first through ResetLists, so a node without a type or points gives a
        // mask of type 0 with no points, while missing rectangle coordinates stay as they were.
        type_ = 0;
        points_.RemoveAll();
    });
}

void Mask::SaveContent(XML::XMLNodeWrapper node) const
{
    SaveField{node}(tags::type, type_);
    RectFields(rect_, SaveField(node.AddChild(tags::Rect)));
    XML::XMLNodeWrapper points = node.AddChild(tags::Points);
    for (auto& point : points_)
        PointFields(point, SaveField(points.AddChild(tags::Point)));
}

void Mask::LoadContent(const XML::XMLNodeWrapper& node)
{
    LoadField{node}(tags::type, type_);
    RectFields(rect_, LoadField(node.GetChildByName(tags::Rect)));
    // A point without a coordinate has that of the point before it.
    Structures::POINTD point;
    for (auto& child : node.GetChildByName(tags::Points).GetChildElements()) {
        PointFields(point, LoadField(child));
        points_.Add(point);
    }
}

}
