/*
 * Keeps the range of one object and routes calls that change it to whoever decides. On a line the
 * setters hand over to the line, which as a friend can use the Store methods and Shift; on no line
 * the object limits and stores its begin and end itself. A changed end is also reported to the
 * line, whose record of latest ends depends on it.
 */
#include "line_object.h"

#include "line.h"
#include "pictoreel/timeline/data/fields.h"

#include <algorithm>
#include <cmath>

namespace TimeLineEditing {

TimeLineObject* BaseLineObject::GetParent()
{
    return line_;
}

int BaseLineObject::GetIndex() const
{
    return line_ ? index_ : -1;
}

void BaseLineObject::TellLine()
{
    if (line_)
        line_->ForgetReach(index_);
}

void BaseLineObject::SetBegin(double time)
{
    if (line_)
        return line_->SetObjectBegin(this, time);
    LimitBegin(time);
    StoreBegin(time);
}

void BaseLineObject::SetEnd(double time)
{
    if (line_)
        return line_->SetObjectEnd(this, time);
    LimitEnd(time);
    StoreEnd(time);
}

void BaseLineObject::MoveBy(double delta)
{
    if (line_)
        line_->MoveObjectBy(this, delta);
    else
        Shift(delta);
}

std::unique_ptr<BaseLineObject> BaseLineObject::RemoveFromLine()
{
    return line_ ? line_->RemoveObject(this) : nullptr;
}

std::unique_ptr<BaseLineObject> BaseLineObject::Clone() const
{
    return CloneOf(*this);
}

bool BaseLineObject::SaveState(XML::XMLNodeWrapper node) const
{
    if (!TimeLineDataObject::SaveState(node))
        return false;
    node.SetAttribute(tags::begin, begin_);
    node.SetAttribute(tags::end, end_);
    // Where the range alone does not say it, an object made from this text finds its place again.
    if (int32_t const place = line_ ? line_->PlaceAmongEquals(*this) : former_place_)
        node.SetAttribute(tags::place, place);
    return true;
}

bool BaseLineObject::LoadState(const XML::XMLNodeWrapper& node)
{
    if (node.IsNull())
        return false;
    Announce(&ITimeLineEventsReceiver::ObjectChange, this, [&] {
        TimeLineDataObject::LoadState(node);
        LoadField const load(node);
        load(tags::begin, begin_);
        load(tags::end, end_);
        // A place of 0 is not saved, so a missing attribute reads as 0.
        former_place_ = XML::GetIntAttribute(node, tags::place, 0);
        TellLine();
    });
    return true;
}

void BaseLineObject::LimitBegin(double& time) const
{
    // A range can shrink to nothing but not turn around: with an end at 500, a begin of 800
    // becomes 500.
    time = std::min(time, end_);
}

void BaseLineObject::LimitEnd(double& time) const
{
    time = std::max(time, begin_);
}

void BaseLineObject::StoreBegin(double time)
{
    begin_ = std::floor(time);
    // The remembered place counts among objects of the old begin and means nothing at a new one.
    former_place_ = 0;
}

void BaseLineObject::StoreEnd(double time)
{
    end_ = std::floor(time);
    TellLine();
}

void BaseLineObject::Shift(double delta)
{
    // Begin and end move by the same floored amount, which keeps the duration: -0.5 moves both by
    // -1, and 1.9 by 1.
    begin_ += std::floor(delta);
    former_place_ = 0;
    end_ += std::floor(delta);
    TellLine();
}

}
