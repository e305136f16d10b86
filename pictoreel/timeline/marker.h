#pragma once

#include "pictoreel/timeline/data/object.h"

#include <deque>
#include <memory>

namespace TimeLineEditing {

class MarkerList;

// A point in time that the user set. Whole milliseconds, never negative.
class Marker : public TimeLineDataObject {
public:
    explicit Marker(MarkerList* list) : list_(list) { }
    TimeLineObject* GetParent() override;
    MarkerList* GetList() const { return list_; }

    double GetTime() const { return time_; }
    void SetTime(double time);
    // Takes the marker out of its list and destroys it.
    void Delete();

    bool SaveState(XML::XMLNodeWrapper node) const override;
    bool LoadState(const XML::XMLNodeWrapper& node) override;

private:
    friend class MarkerList;

    double time_ = 0;
    MarkerList* list_;
};

// The markers of a timeline by time; of several with one time the last set comes last.
class MarkerList : public TimeLineDataObject {
public:
    explicit MarkerList(TimeLine* timeline) : timeline_(timeline) { }
    TimeLineObject* GetParent() override;

    int GetCount() const { return static_cast<int>(markers_.size()); }
    // Null when there is none.
    Marker* GetMarker(int index) const;
    int IndexOf(const Marker* marker) const;

    // A new marker at time 0, in front of all others.
    Marker* AddMarker();
    void DeleteMarker(int index);
    std::unique_ptr<Marker> RemoveMarker(Marker* marker);
    void RemoveAllMarkers();

    // Markers move with the time that is inserted or removed before them; those inside a removed time go. A negative
    // duration moves them the other way.
    bool InsertTime(double time, double duration);
    bool RemoveTime(double time, double duration);

    bool SaveState(XML::XMLNodeWrapper node) const override;
    bool LoadState(const XML::XMLNodeWrapper& node) override;

private:
    friend class Marker;
    // Puts a marker whose time has changed into its place.
    void Sort(const Marker* marker);
    std::unique_ptr<Marker> Take(int index);
    // The index of the first marker that is not before the time.
    int FirstFrom(double time) const;
    // Without looking for another place: all behind the marker move along.
    void Shift(int index, double delta);

    std::deque<std::unique_ptr<Marker>> markers_;
    TimeLine* timeline_;
};

}
