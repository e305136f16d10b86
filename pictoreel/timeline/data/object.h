#pragma once
// The roots of the model: what every part of a timeline has in common.

#include "pictoreel/timeline/xml/names.h"
#include "pictoreel/timeline/xml/wrapper.h"
#include "timeline_events.h"

#include <type_traits>

namespace TimeLineEditing {

namespace tags = XmlTagTable;

// Knows its owner and, through the owners, its timeline.
class TimeLineObject {
public:
    TimeLineObject() = default;
    TimeLineObject(const TimeLineObject&) = delete;
    TimeLineObject& operator=(const TimeLineObject&) = delete;
    virtual ~TimeLineObject() = default;

    virtual TimeLineObject* GetParent() = 0;
    // Null for what belongs to no timeline.
    virtual TimeLine* GetTimeLine();
    virtual TimeLineEventsDispatcher* GetEventsDispatcher();

protected:
    // Makes a change and tells the timeline's receivers before and after. Outside a timeline it is made silently.
    template <class Subject, class Change>
    void Announce(
        void (ITimeLineEventsReceiver::*event)(Subject*, bool), std::type_identity_t<Subject>* subject, Change change);
    template <class Change>
    void Announce(void (ITimeLineEventsReceiver::*event)(TimeLineObject*, int, bool), int index, Change change);
    // The bracket around a change of several parts.
    template <class Change>
    void Update(Change change);
    // For notifications of another kind: `tell` takes the receivers and whether the change is still to come.
    template <class Notify, class Change>
    void NotifyAround(Notify tell, Change change);
};

// What is saved into an element of a project and loaded back from it. Copies and undo snapshots take the same way, so
// loading replaces everything that saving wrote.
class IState {
public:
    // False, and nothing done, without a node.
    virtual bool SaveState(XML::XMLNodeWrapper node) const = 0;
    virtual bool LoadState(const XML::XMLNodeWrapper& node) = 0;

protected:
    ~IState() = default;
};

// What the conversion server can play by itself.
class IXmlExporter {
public:
    // The document that tells the server so. False, and the text as it was, when there is nothing to play.
    virtual bool ExportXml(std::string& text) = 0;

protected:
    ~IXmlExporter() = default;
};

class TimeLineDataObject : public IState, public TimeLineObject {
public:
    bool SaveState(XML::XMLNodeWrapper node) const override;
    bool LoadState(const XML::XMLNodeWrapper& node) override;
    // Makes this object equal to another one of its class; one of another class changes nothing.
    void CopyFrom(const TimeLineDataObject& source);

private:
    // A text that the program attaches to the object.
    std::string data_;
};

// A part of one owner for life, such as an effect's mask. One notification stands for any change of it.
class DataPart : public TimeLineDataObject {
public:
    using ChangeEvent = void (ITimeLineEventsReceiver::*)(TimeLineObject*, bool);

    TimeLineObject* GetParent() final { return owner_; }
    bool SaveState(XML::XMLNodeWrapper node) const final;
    bool LoadState(const XML::XMLNodeWrapper& node) final;

protected:
    DataPart(TimeLineObject* owner, ChangeEvent change) : owner_(owner), change_(change) { }

    virtual void SaveContent(XML::XMLNodeWrapper node) const = 0;
    // What is missing in the node stays as it is, so lists are emptied first.
    virtual void ResetLists() { }
    virtual void LoadContent(const XML::XMLNodeWrapper& node) = 0;

    template <class Change>
    void AnnounceChange(Change change)
    {
        Announce(change_, this, change);
    }

private:
    TimeLineObject* owner_;
    ChangeEvent change_;
};

template <class Notify, class Change>
void TimeLineObject::NotifyAround(Notify tell, Change change)
{
    TimeLineEventsDispatcher* const events = GetEventsDispatcher();
    if (events)
        tell(*events, true);
    change();
    if (events)
        tell(*events, false);
}

template <class Subject, class Change>
void TimeLineObject::Announce(
    void (ITimeLineEventsReceiver::*event)(Subject*, bool), std::type_identity_t<Subject>* subject, Change change)
{
    NotifyAround([&](auto& events, bool before) { events.Notify(event, subject, before); }, change);
}

template <class Change>
void TimeLineObject::Announce(
    void (ITimeLineEventsReceiver::*event)(TimeLineObject*, int, bool), int index, Change change)
{
    NotifyAround([&](auto& events, bool before) { events.Notify(event, this, index, before); }, change);
}

template <class Change>
void TimeLineObject::Update(Change change)
{
    Announce(&ITimeLineEventsReceiver::Update, GetTimeLine(), change);
}

}
