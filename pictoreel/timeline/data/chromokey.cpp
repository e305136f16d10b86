/*
 * Holds the key settings of a line object and runs saving and loading through one list of fields,
 * so a field added to that list is written and read alike.
 */
#include "chromokey.h"

#include "fields.h"

namespace TimeLineEditing {

Chromokey::Chromokey(TimeLineObject* line_object) : DataPart(line_object, &ITimeLineEventsReceiver::ChromokeyChange) { }

template <class Self, class Field>
void Chromokey::Fields(Self& self, Field field)
{
    field(tags::color, self.color_);
    field(tags::threshold, self.threshold_);
    field(tags::enabled, self.enabled_);
}

void Chromokey::SaveContent(XML::XMLNodeWrapper node) const
{
    Fields(*this, SaveField(node));
}

void Chromokey::LoadContent(const XML::XMLNodeWrapper& node)
{
    Fields(*this, LoadField(node));
}

}
