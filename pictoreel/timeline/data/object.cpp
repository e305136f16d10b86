/*
 * Finds the timeline and its receivers by asking up the chain of owners, and gives data objects
 * their way to save, load and copy. DataPart fixes the order of the steps and leaves the content
 * to its subclasses.
 */
#include "object.h"

#include <typeinfo>

namespace TimeLineEditing {

// The object at the top has to override this, or the search ends in null.
TimeLine* TimeLineObject::GetTimeLine()
{
    TimeLineObject* const parent = GetParent();
    return parent ? parent->GetTimeLine() : nullptr;
}

TimeLineEventsDispatcher* TimeLineObject::GetEventsDispatcher()
{
    TimeLineObject* const parent = GetParent();
    return parent ? parent->GetEventsDispatcher() : nullptr;
}

bool TimeLineDataObject::SaveState(XML::XMLNodeWrapper node) const
{
    if (!data_.empty())
        node.SetAttribute(tags::data, data_);
    return !node.IsNull();
}

bool TimeLineDataObject::LoadState(const XML::XMLNodeWrapper& node)
{
    if (node.IsNull())
        return false;
    Announce(&ITimeLineEventsReceiver::DataChange, this, [&] { node.GetAttribute(tags::data, data_); });
    return true;
}

void TimeLineDataObject::CopyFrom(const TimeLineDataObject& source)
{
    XML::XMLNodeWrapper const node = XML::XMLDocumentWrapper::CreateNode("node");
    // The copy goes through XML, so what SaveState leaves out is not copied.
    if (typeid(source) == typeid(*this) && source.SaveState(node))
        LoadState(node);
}

bool DataPart::SaveState(XML::XMLNodeWrapper node) const
{
    if (!TimeLineDataObject::SaveState(node))
        return false;
    SaveContent(node);
    return true;
}

bool DataPart::LoadState(const XML::XMLNodeWrapper& node)
{
    if (node.IsNull())
        return false;
    AnnounceChange([&] {
        // LoadContent may append to lists, so old entries must be gone before it runs.
        ResetLists();
        TimeLineDataObject::LoadState(node);
        LoadContent(node);
    });
    return true;
}

}
