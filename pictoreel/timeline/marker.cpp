#include "marker.h"

#include "pictoreel/timeline/data/fields.h"
#include "time_span.h"
#include "timeline.h"

#include <algorithm>
#include <cmath>
#include <ranges>

namespace TimeLineEditing {

using Events = ITimeLineEventsReceiver;

TimeLineObject* Marker::GetParent()
{
    return list_;
}

void Marker::SetTime(double time)
{
    Announce(&Events::MarkerChange, this, [&] {
        time_ = std::max(0.0, std::floor(time));
        list_->Sort(this);
    });
}

void Marker::Delete()
{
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
        for (int i = GetCount() - 1; i >= 0; i--)
            DeleteMarker(i);
    });
}

std::vector<Marker*> MarkerList::GetMarkersFrom(double time) const
{
    std::vector<Marker*> markers;
    for (auto& marker : markers_) {
        if (marker->GetTime() >= time)
            markers.push_back(marker.get());
    }
    return markers;
}

bool MarkerList::InsertTime(double time, double duration)
{
    Update([&] {
        for (Marker* marker : std::views::reverse(GetMarkersFrom(std::floor(time))))
            marker->SetTime(marker->GetTime() + std::floor(duration));
    });
    return true;
}

bool MarkerList::RemoveTime(double time, double duration)
{
    TimeSpan const span(time, duration);
    if (span.IsEmpty())
        return true;
    Update([&] {
        for (Marker* marker : GetMarkersFrom(span.begin)) {
            if (marker->GetTime() < span.end)
                marker->Delete();
            else
                marker->SetTime(marker->GetTime() - span.Duration());
        }
    });
    return true;
}

void MarkerList::Sort(const Marker* marker)
{
    int const index = IndexOf(marker);
    std::unique_ptr<Marker> moved = std::move(markers_[index]);
    markers_.erase(markers_.begin() + index);
    auto const place = std::ranges::upper_bound(markers_, marker->GetTime(), {}, [](auto& m) { return m->GetTime(); });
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
    for (auto& child : node.GetChildElements())
        AddMarker()->LoadState(child);
    return true;
}

}
