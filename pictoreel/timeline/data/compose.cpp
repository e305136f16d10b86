/*
 * Keeps the settings for the change between two pictures or two sounds and stores them as
 * attributes of the node that DataPart hands over. Both classes report through the same
 * ComposeChange event, so a receiver has to tell them apart by the object it is given.
 */
#include "compose.h"

#include "fields.h"

namespace TimeLineEditing {

VideoCompose::VideoCompose(TimeLineObject* line_object) : DataPart(line_object, &ITimeLineEventsReceiver::ComposeChange)
{
}

void VideoCompose::SetId(int32_t id)
{
    AnnounceChange([&] { id_ = id; });
}

template <class Self, class Field>
void VideoCompose::Fields(Self& self, Field field)
{
    field(tags::id, self.id_);
    field(tags::htiles, self.htiles_);
    field(tags::vtiles, self.vtiles_);
}

void VideoCompose::SaveContent(XML::XMLNodeWrapper node) const
{
    Fields(*this, SaveField(node));
}

void VideoCompose::LoadContent(const XML::XMLNodeWrapper& node)
{
    Fields(*this, LoadField(node));
}

AudioCompose::AudioCompose(TimeLineObject* line_object) : DataPart(line_object, &ITimeLineEventsReceiver::ComposeChange)
{
}

void AudioCompose::SaveContent(XML::XMLNodeWrapper node) const
{
    SaveField{node}(tags::id, id_);
}

void AudioCompose::LoadContent(const XML::XMLNodeWrapper& node)
{
    LoadField{node}(tags::id, id_);
}

}
