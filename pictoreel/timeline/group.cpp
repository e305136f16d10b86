/*
 * Owns the lines of one group and makes the changes to their number, order and saved state. A
 * change runs inside Announce or NotifyAround, which tell the watchers before and after, and
 * changes of several parts are bracketed by Update. Where the group has a main line, the edits
 * refuse to remove it, move it or put anything before it. The sound group adds a volume and wraps
 * the base steps in its own bracket.
 */
#include "group.h"

#include "pictoreel/timeline/data/fields.h"
#include "timeline.h"

namespace TimeLineEditing {

using Events = ITimeLineEventsReceiver;

TimeLineObject* BaseGroup::GetParent()
{
    return timeline_;
}

void BaseGroup::SetEnabled(bool enabled)
{
    Announce(&Events::GroupChange, this, [&] { enabled_ = enabled; });
}

BaseLine* BaseGroup::GetLine(int index) const
{
    return Has(index) ? lines_[index].get() : nullptr;
}

BaseLine* BaseGroup::InsertLine(int index)
{
    // Index 0 is refused only once a main line stands there. In an empty group IsMainLine(0) is
    // false, so the main line itself can be inserted.
    if (index < 0 || index > GetLineCount() || IsMainLine(index))
        return nullptr;
    std::unique_ptr<BaseLine> created = CreateLine();
    BaseLine* const line = created.get();
    Announce(&Events::LineInsert, line, [&] { lines_.InsertAt(index, std::move(created)); });
    return line;
}

std::unique_ptr<BaseLine> BaseGroup::RemoveLine(BaseLine* line)
{
    int const index = IndexOfLine(line);
    if (index < 0 || IsMainLine(index))
        return nullptr;
    // Holds the line past the second notice, so the pointer given to the watchers is still valid
    // then.
    std::unique_ptr<BaseLine> removed;
    Announce(&Events::LineRemove, line, [&] {
        removed = std::move(lines_[index]);
        lines_.RemoveAt(index);
    });
    return removed;
}

void BaseGroup::MoveLine(int from, int to)
{
    if (Has(from) && Has(to) && !IsMainLine(from) && !IsMainLine(to))
        Announce(&Events::LineMove, GetLine(from), [&] { lines_.Move(from, to); });
}

void BaseGroup::ExchangeLines(int first, int second)
{
    if (!Has(first) || !Has(second) || IsMainLine(first) || IsMainLine(second))
        return;
    // The lines are looked up anew for each notice, so the second one names them in their
    // exchanged places.
    NotifyAround([&](auto& events,
                     bool before) { events.Notify(&Events::LineExchange, GetLine(first), GetLine(second), before); },
        [&] { std::swap(lines_[first], lines_[second]); });
}

void BaseGroup::RemoveAllLines()
{
    Update([&] {
        // Backwards, because Delete takes the line out of lines_ and would shift the indices still
        // to come.
        for (int i = GetLineCount() - 1; i >= 0; i--) {
            if (IsMainLine(i))
                GetLine(i)->RemoveAllObjects();
            else
                GetLine(i)->Delete();
        }
    });
}

bool BaseGroup::InsertTime(double time, double duration)
{
    Update([&] {
        for (auto& line : lines_)
            line->InsertTime(time, duration);
    });
    return true;
}

bool BaseGroup::RemoveTime(double time, double duration)
{
    Update([&] {
        for (auto& line : lines_)
            line->RemoveTime(time, duration);
    });
    return true;
}

void BaseGroup::Reset()
{
    Update([&] {
        if (!enabled_)
            SetEnabled(true);
        RemoveAllLines();
        if (IsMainLine(0))
            GetLine(0)->Reset();
    });
}

bool BaseGroup::SaveState(XML::XMLNodeWrapper node) const
{
    if (!TimeLineDataObject::SaveState(node))
        return false;
    SaveField{node}(tags::enabled, enabled_);
    XML::XMLNodeWrapper lines = node.AddChild(tags::Lines);
    for (auto& line : lines_)
        line->SaveState(lines.AddChild(tags::Line));
    return true;
}

bool BaseGroup::LoadState(const XML::XMLNodeWrapper& node)
{
    if (node.IsNull())
        return false;
    // Objects are dropped first by a way that ignores locks. After RemoveAllLines only a main line
    // can be left, so the first saved line is loaded into it and the rest into new lines: of three
    // saved, one fills the main line and two are added.
    Announce(&Events::GroupChange, this, [&] {
        for (auto& line : lines_)
            line->DropObjects();
        RemoveAllLines();
        TimeLineDataObject::LoadState(node);
        LoadField{node}(tags::enabled, enabled_);
        int index = 0;
        for (auto& child : node.GetChildByName(tags::Lines).GetChildElements()) {
            BaseLine* const main_line = GetLine(index++);
            (main_line ? main_line : AddLine())->LoadState(child);
        }
    });
    return true;
}

void BaseSourceLinesGroup::SetVolume(int32_t volume)
{
    Announce(&Events::GroupChange, this, [&] { volume_ = volume; });
}

void BaseSourceLinesGroup::Reset()
{
    Update([&] {
        if (volume_ != 100)
            SetVolume(100);
        BaseGroup::Reset();
    });
}

bool BaseSourceLinesGroup::SaveState(XML::XMLNodeWrapper node) const
{
    if (!BaseGroup::SaveState(node))
        return false;
    node.SetAttribute(tags::volume, volume_);
    return true;
}

bool BaseSourceLinesGroup::LoadState(const XML::XMLNodeWrapper& node)
{
    if (node.IsNull())
        return false;
    // The base announces its own GroupChange inside this one. The volume is read after that inner
    // pair, so only the outer second notice finds it loaded.
    Announce(&Events::GroupChange, this, [&] {
        BaseGroup::LoadState(node);
        LoadField{node}(tags::volume, volume_);
    });
    return true;
}

}
