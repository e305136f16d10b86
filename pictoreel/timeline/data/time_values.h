#pragma once

#include "templates.h"

namespace TimeLineEditing {

template <class T>
struct TimeValue {
    double time;
    T value;
};

// Points in the order of their times; several may share one. Nothing is computed between points.
template <class T>
class TimeValueArray {
public:
    virtual ~TimeValueArray() = default;

    int GetCount() const { return points_.GetSize(); }
    const TimeValue<T>& GetPoint(int index) const { return points_[index]; }
    // The last point that is not later than the time; -1 when all are. Of several equal ones it may be any.
    int FindIndex(double time) const;

    // Answers the index of the new point.
    virtual int AddPoint(double time, const T& value);
    virtual void DeletePoint(int index) { points_.RemoveAt(index); }
    virtual void Clear();
    virtual bool SetPointValue(int index, const T& value);
    // Refused when the point would pass a neighbour.
    virtual bool SetPointTime(int index, double time);

protected:
    // For a point that no other one is later than.
    void AppendPoint(const TimeValue<T>& point) { points_.Add(point); }
    // `change` must leave the points in their order.
    template <class Change>
    void ChangeTimes(Change change)
    {
        for (int i = 0; i < GetCount(); i++)
            points_[i].time = change(points_[i].time);
    }

private:
    bool HasPoint(int index) const { return index >= 0 && index < GetCount(); }

    Templates::CArray<TimeValue<T>> points_;
};

template <class T>
int TimeValueArray<T>::FindIndex(double time) const
{
    int const last = GetCount() - 1;
    if (last < 0 || time < points_[0].time)
        return -1;
    if (time > points_[last].time)
        return last;

    int low = 0;
    int high = last;
    while (high - low > 1) {
        int const middle = (low + high) / 2;
        if (points_[middle].time == time)
            return middle;
        (points_[middle].time < time ? low : high) = middle;
    }
    return low;
}

template <class T>
int TimeValueArray<T>::AddPoint(double time, const T& value)
{
    int const index = FindIndex(time) + 1;
    points_.InsertAt(index, {time, value});
    return index;
}

template <class T>
void TimeValueArray<T>::Clear()
{
    for (int i = GetCount() - 1; i >= 0; i--)
        DeletePoint(i);
}

template <class T>
bool TimeValueArray<T>::SetPointValue(int index, const T& value)
{
    if (!HasPoint(index))
        return false;
    points_[index].value = value;
    return true;
}

template <class T>
bool TimeValueArray<T>::SetPointTime(int index, double time)
{
    if (!HasPoint(index) || (HasPoint(index - 1) && time < points_[index - 1].time) ||
        (HasPoint(index + 1) && time > points_[index + 1].time))
        return false;
    points_[index].time = time;
    return true;
}

}
