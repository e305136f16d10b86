/*
 * Wraps the list operations in events that name the effect concerned, and saves and loads the
 * effects in list order. Pointers to existing items are fetched before the change, because an
 * index may mean another item afterwards. Loading replaces the whole list, with the removals,
 * insertions and loads inside one Update.
 */
#include "effect_list.h"

namespace TimeLineEditing {

Effect* EffectList::Insert(int index)
{
    TimeLineEventsDispatcher* const events = GetEventsDispatcher();
    // No effect exists before the insertion, so the first call carries null.
    if (events)
        events->Notify(&ITimeLineEventsReceiver::EffectInsert, nullptr, true);
    Effect* const effect = List::Insert(index);
    if (events)
        events->Notify(&ITimeLineEventsReceiver::EffectInsert, effect, false);
    return effect;
}

void EffectList::Remove(int index)
{
    std::unique_ptr<Effect> removed; // lives until everybody was told
    Announce(&ITimeLineEventsReceiver::EffectRemove, GetItem(index), [&] { removed = Take(index); });
}

void EffectList::Move(int from, int to)
{
    Announce(&ITimeLineEventsReceiver::EffectMove, GetItem(from), [&] { List::Move(from, to); });
}

void EffectList::Exchange(int first, int second)
{
    Effect* const one = GetItem(first);
    Effect* const other = GetItem(second);
    NotifyAround(
        [&](auto& events, bool before) { events.Notify(&ITimeLineEventsReceiver::EffectExchange, one, other, before); },
        [&] { List::Exchange(first, second); });
}

void EffectList::Clear()
{
    // List::Clear goes through the virtual Remove, so each effect is also announced singly within
    // the bracket.
    Update([&] { List::Clear(); });
}

bool EffectList::SaveState(XML::XMLNodeWrapper node) const
{
    if (!TimeLineDataObject::SaveState(node))
        return false;
    for (int i = 0; i < GetCount(); i++)
        GetItem(i)->SaveState(node.AddChild(tags::Effect));
    return true;
}

bool EffectList::LoadState(const XML::XMLNodeWrapper& node)
{
    if (node.IsNull())
        return false;
    Update([&] {
        Clear();
        TimeLineDataObject::LoadState(node);
        for (auto& child : node.GetChildElements())
            Add()->LoadState(child);
    });
    return true;
}

}
