/*
 * Joins a time-value array to the notification scheme of DataPart. The overrides wrap the array's
 * own operations in events, and a derived class picks those events and the attributes of a point.
 * Loading empties the points through ResetLists, sorts what the node holds and then appends it,
 * with a pair of add events for each point.
 */
#pragma once

#include "fields.h"
#include "time_values.h"

#include <algorithm>

namespace TimeLineEditing {

// A time-value array that is part of a line object, and announces every change of a point.
template <class T>
class Curve : public DataPart, public TimeValueArray<T> {
public:
    int AddPoint(double time, const T& value) override;
    void DeletePoint(int index) override;
    void Clear() override;
    bool SetPointValue(int index, const T& value) override;
    bool SetPointTime(int index, double time) override;

protected:
    using PointEvent = void (ITimeLineEventsReceiver::*)(TimeLineObject*, int, bool);
    struct Events {
        ChangeEvent curve_change;
        PointEvent point_add;
        PointEvent point_delete;
        PointEvent point_change;
    };
    Curve(TimeLineObject* line_object, const Events& events)
        : DataPart(line_object, events.curve_change)
        , events_(events)
    {
    }

    void ResetLists() override { Clear(); }
    // `fields` goes over the attributes of one point, given as its time and value.
    template <class Fields>
    void SavePoints(XML::XMLNodeWrapper node, Fields fields) const;
    // What a point lacks it has from the point before it.
    template <class Fields>
    void LoadPoints(const XML::XMLNodeWrapper& node, Fields fields);

private:
    using Array = TimeValueArray<T>;
    template <class Insert>
    int Add(Insert insert);

    Events events_;
};

template <class T>
template <class Insert>
int Curve<T>::Add(Insert insert)
{
    // The index of a new point is known once `insert` has run, so receivers get -1 before and the
    // real index after. Announce would give both calls the same index.
    TimeLineEventsDispatcher* const events = GetEventsDispatcher();
    if (events)
        events->Notify(events_.point_add, this, -1, true);
    int const index = insert();
    if (events)
        events->Notify(events_.point_add, this, index, false);
    return index;
}

template <class T>
int Curve<T>::AddPoint(double time, const T& value)
{
    return Add([&] { return Array::AddPoint(time, value); });
}

template <class T>
void Curve<T>::DeletePoint(int index)
{
    Announce(events_.point_delete, index, [&] { Array::DeletePoint(index); });
}

template <class T>
void Curve<T>::Clear()
{
    Update([&] { Array::Clear(); });
}

template <class T>
bool Curve<T>::SetPointValue(int index, const T& value)
{
    bool done = false;
    // Receivers hear of the change also when the array returns false.
    Announce(events_.point_change, index, [&] { done = Array::SetPointValue(index, value); });
    return done;
}

template <class T>
bool Curve<T>::SetPointTime(int index, double time)
{
    bool done = false;
    Announce(events_.point_change, index, [&] { done = Array::SetPointTime(index, time); });
    return done;
}

template <class T>
template <class Fields>
void Curve<T>::SavePoints(XML::XMLNodeWrapper node, Fields fields) const
{
    XML::XMLNodeWrapper points = node.AddChild(tags::Points);
    for (int i = 0; i < this->GetCount(); i++)
        fields(this->GetPoint(i), SaveField(points.AddChild(tags::Point)));
}

template <class T>
template <class Fields>
void Curve<T>::LoadPoints(const XML::XMLNodeWrapper& node, Fields fields)
{
    std::vector<TimeValue<T>> points;
    // One variable serves all children, so a gap is filled from the previous child in the node,
    // before sorting. With time 0 and value 0.5 in the first child and just time 100 in the
    // second, the second point is (100, 0.5).
    TimeValue<T> point{};
    for (auto& child : node.GetChildByName(tags::Points).GetChildElements()) {
        fields(point, LoadField(child));
        points.push_back(point);
    }
    // Points of one time make a step and keep the order in which they were saved.
    std::ranges::stable_sort(points, {}, &TimeValue<T>::time);
    // Each point goes to the end, which is why sorting comes first and the new index is the count
    // less one.
    for (auto& next : points) {
        Add([&] {
            this->AppendPoint(next);
            return this->GetCount() - 1;
        });
    }
}

}
