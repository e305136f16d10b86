/*
 * Keeps markers sorted by time while they are set, shifted, removed and loaded. A new time goes
 * from the marker to its list, which puts the marker in its new place; the searches by time are
 * binary and rely on that order. Inserting and removing time move runs of markers and keep the
 * list sorted at each step. The list owns its markers, and taking one out hands it to the caller.
 */
#include "marker.h"

#include "pictoreel/timeline/data/fields.h"
#include "time_span.h"
#include "timeline.h"

#include <algorithm>
#include <cmath>

namespace TimeLineEditing {

using Events = ITimeLineEventsReceiver;

static double TimeOf(const std::unique_ptr<Marker>& marker)
{
    return marker->GetTime();
}

TimeLineObject* Marker::GetParent()
{
    return list_;
}

void Marker::SetTime(double time)
{
    Announce(&Events::MarkerChange, this, [&] {
        // Flooring comes first, so -0.5 becomes -1 and then 0.
        time_ = std::max(0.0, std::floor(time));
        list_->Sort(this);
    });
}

void Marker::Delete()
{
    // The returned pointer is dropped, which destroys this marker; nothing may touch it
    // afterwards.
    list_->RemoveMarker(this);
}

bool Marker::SaveState(XML::XMLNodeWrapper node) const
{
    if (!TimeLineDataObject::SaveState(node))
        return false;
    SaveField{node}(tags::time, time_);
    return true;
}

bool Marker::LoadState(const XML::XMLNodeWrapper& node)
{
    if (!TimeLineDataObject::LoadState(node))
        return false;
    double time = 0;
    LoadField{node}(tags::time, time);
    SetTime(time);
    return true;
}

TimeLineObject* MarkerList::GetParent()
{
    return timeline_;
}

Marker* MarkerList::GetMarker(int index) const
{
    return index >= 0 && index < GetCount() ? markers_[index].get() : nullptr;
}

int MarkerList::IndexOf(const Marker* marker) const
{
    auto const found = std::ranges::find(markers_, marker, &std::unique_ptr<Marker>::get);
    return found == markers_.end() ? -1 : static_cast<int>(found - markers_.begin());
}

Marker* MarkerList::AddMarker()
{
    auto created = std::make_unique<Marker>(this);
    Marker* const marker = created.get();
    // No time is below 0, so the front is the right place for a marker at 0.
    Announce(&Events::MarkerInsert, marker, [&] { markers_.push_front(std::move(created)); });
    return marker;
}

void MarkerList::DeleteMarker(int index)
{
    Take(index);
}

std::unique_ptr<Marker> MarkerList::RemoveMarker(Marker* marker)
{
    return Take(IndexOf(marker));
}

std::unique_ptr<Marker> MarkerList::Take(int index)
{
    // Declared outside the announced step, so that the marker outlives its removal and can go to
    // the caller.
    std::unique_ptr<Marker> taken;
    if (Marker* const marker = GetMarker(index)) {
        Announce(&Events::MarkerRemove, marker, [&] {
            taken = std::move(markers_[index]);
            markers_.erase(markers_.begin() + index);
        });
    }
    return taken;
}

void MarkerList::RemoveAllMarkers()
{
    Update([&] {
        // Backwards, so that the indices still to come stay valid.
        for (int i = GetCount() - 1; i >= 0; i--)
            DeleteMarker(i);
    });
}

int MarkerList::FirstFrom(double time) const
{
    auto const first = std::ranges::lower_bound(markers_, time, {}, TimeOf);
    return static_cast<int>(first - markers_.begin());
}

bool MarkerList::InsertTime(double time, double duration)
{
    duration = std::floor(duration);
    Update([&] {
        int const first = FirstFrom(std::floor(time));
        if (duration > 0) {
            // From the last one back, so that none passes its neighbour on the way.
            for (int i = GetCount() - 1; i >= first; i--)
                Shift(i, duration);
            return;
        }
        // Markers that move forward may pass some that stay.
        std::vector<Marker*> moved;
        // Pointers, because SetTime sorts the list anew and indices would no longer fit. With
        // markers at 100 and 500, a duration of -450 from 400 on puts the second at 50, before the
        // first.
        for (int i = first; i < GetCount(); i++)
            moved.push_back(GetMarker(i));
        for (Marker* const marker : moved)
            marker->SetTime(marker->GetTime() + duration);
    });
    return true;
}

bool MarkerList::RemoveTime(double time, double duration)
{
    TimeSpan const span(time, duration);
    // A negative removal is an insertion: -200 inserts 200.
    if (std::floor(duration) <= 0)
        return InsertTime(span.end, -std::floor(duration));
    Update([&] {
        if (span.IsEmpty())
            return;
        // A marker at the end of the span stays and lands on its begin: removing 300 to 500 from
        // markers at 300, 400, 500 and 700 leaves 300 and 500.
        int const first = FirstFrom(span.begin);
        for (int i = FirstFrom(span.end) - 1; i >= first; i--)
            DeleteMarker(i);
        for (int i = first; i < GetCount(); i++)
            Shift(i, -span.Duration());
    });
    return true;
}

void MarkerList::Shift(int index, double delta)
{
    if (Marker* const marker = GetMarker(index))
        Announce(&Events::MarkerChange, marker, [&] { marker->time_ += delta; });
}

void MarkerList::Sort(const Marker* marker)
{
    int const index = IndexOf(marker);
    std::unique_ptr<Marker> moved = std::move(markers_[index]);
    // The emptied slot must go before the search, which reads the time of each marker it compares.
    markers_.erase(markers_.begin() + index);
    auto const place = std::ranges::upper_bound(markers_, marker->GetTime(), {}, TimeOf);
    markers_.insert(place, std::move(moved));
}

bool MarkerList::SaveState(XML::XMLNodeWrapper node) const
{
    if (!TimeLineDataObject::SaveState(node))
        return false;
    for (auto& marker : markers_)
        marker->SaveState(node.AddChild(tags::Marker));
    return true;
}

bool MarkerList::LoadState(const XML::XMLNodeWrapper& node)
{
    if (node.IsNull())
        return false;
    RemoveAllMarkers();
    TimeLineDataObject::LoadState(node);
    // Each new marker starts in front at 0 and is then sorted behind its equals, so markers of one
    // time keep their saved order.
    for (auto& child : node.GetChildElements())
        AddMarker()->LoadState(child);
    return true;
}

}
