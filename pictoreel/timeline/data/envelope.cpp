/*
 * Binds a curve of doubles to the envelope events and stores it as its own attributes followed by
 * its points. The same point fields serve both directions, as kPointFields takes the saver or the
 * loader as its argument.
 */
#include "envelope.h"

namespace TimeLineEditing {
namespace {

constexpr auto kPointFields = [](auto& point, auto field) {
    field(tags::time, point.time);
    field(tags::value, point.value);
};

}

Envelope::Envelope(TimeLineObject* line_object)
    : Curve(line_object,
          {&ITimeLineEventsReceiver::EnvelopeChange, &ITimeLineEventsReceiver::EnvelopePointAdd,
              &ITimeLineEventsReceiver::EnvelopePointDelete, &ITimeLineEventsReceiver::EnvelopePointChange})
{
}

void Envelope::SetEnabled(bool enabled)
{
    AnnounceChange([&] { enabled_ = enabled; });
}

void Envelope::MoveBy(double delta)
{
    // The same shift for all points leaves their order in time as it was.
    AnnounceChange([&] { ChangeTimes([&](double time) { return time + delta; }); });
}

void Envelope::SaveContent(XML::XMLNodeWrapper node) const
{
    SaveField save(node);
    save(tags::type, type_);
    save(tags::enabled, enabled_);
    SavePoints(node, kPointFields);
}

void Envelope::LoadContent(const XML::XMLNodeWrapper& node)
{
    LoadField const load(node);
    load(tags::type, type_);
    load(tags::enabled, enabled_);
    LoadPoints(node, kPointFields);
}

}
