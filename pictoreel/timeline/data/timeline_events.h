#pragma once
// Every change of a timeline is told twice: with the last argument true before it is made, and false after.

#include "events.h"

namespace TimeLineEditing {

class TimeLineObject;
class Source;
class BaseLineObject;
class BaseLine;
class BaseGroup;
class Marker;
class TimeLine;

// A watcher overrides what concerns it.
class ITimeLineEventsReceiver {
public:
    virtual void DataChange(TimeLineObject*, bool) { }
    virtual void MaskChange(TimeLineObject*, bool) { }
    // None before, the new effect after.
    virtual void EffectInsert(TimeLineObject*, bool) { }
    virtual void EffectRemove(TimeLineObject*, bool) { }
    virtual void EffectMove(TimeLineObject*, bool) { }
    virtual void EffectExchange(TimeLineObject*, TimeLineObject*, bool) { }
    virtual void EffectChange(TimeLineObject*, bool) { }
    virtual void ComposeChange(TimeLineObject*, bool) { }

    // With the index of the point; a new point has -1 before.
    virtual void EnvelopePointAdd(TimeLineObject*, int, bool) { }
    virtual void EnvelopePointDelete(TimeLineObject*, int, bool) { }
    virtual void EnvelopePointChange(TimeLineObject*, int, bool) { }
    virtual void EnvelopeChange(TimeLineObject*, bool) { }
    virtual void TrajectoryPointAdd(TimeLineObject*, int, bool) { }
    virtual void TrajectoryPointDelete(TimeLineObject*, int, bool) { }
    virtual void TrajectoryPointChange(TimeLineObject*, int, bool) { }
    virtual void TrajectoryChange(TimeLineObject*, bool) { }
    virtual void ChromokeyChange(TimeLineObject*, bool) { }

    virtual void SourceChange(Source*, bool) { }
    virtual void ObjectInsert(BaseLineObject*, bool) { }
    virtual void ObjectRemove(BaseLineObject*, bool) { }
    virtual void ObjectMove(BaseLineObject*, bool) { }
    virtual void ObjectBeginChange(BaseLineObject*, bool) { }
    virtual void ObjectEndChange(BaseLineObject*, bool) { }
    virtual void ObjectChange(BaseLineObject*, bool) { }

    virtual void LineInsert(BaseLine*, bool) { }
    virtual void LineRemove(BaseLine*, bool) { }
    virtual void LineMove(BaseLine*, bool) { }
    // The lines that stand at the two places before, and those that do after.
    virtual void LineExchange(BaseLine*, BaseLine*, bool) { }
    virtual void LineChange(BaseLine*, bool) { }
    virtual void GroupChange(BaseGroup*, bool) { }
    virtual void MarkerInsert(Marker*, bool) { }
    virtual void MarkerRemove(Marker*, bool) { }
    virtual void MarkerChange(Marker*, bool) { }

    // The bracket around a change of several parts. Brackets nest; what lies in the outermost one is one edit.
    virtual void Update(TimeLine*, bool) { }

protected:
    ~ITimeLineEventsReceiver() = default;
};

using TimeLineEventsDispatcher = EventsDispatcher<ITimeLineEventsReceiver>;

}
