#pragma once
// How anything in the program tells its watchers what happens.

#include "templates.h"

namespace TimeLineEditing {

// The receivers of one interface, in the order in which they are told. They are not owned: a receiver removes itself
// before it is destroyed.
template <class I>
class EventsDispatcher {
public:
    // False for none and for one that is in the list already.
    bool AddReceiver(I* receiver, bool at_front = false)
    {
        if (!receiver || receivers_.Find(receiver) >= 0)
            return false;
        return receivers_.InsertAt(at_front ? 0 : receivers_.GetSize(), receiver);
    }
    void RemoveReceiver(I* receiver)
    {
        int const index = receivers_.Find(receiver);
        if (index >= 0)
            receivers_.RemoveAt(index);
    }
    void RemoveAllReceivers() { receivers_.RemoveAll(); }
    const Templates::CArray<I*>& GetReceivers() const { return receivers_; }

    // Calls one of the interface's functions on every receiver.
    template <class... Parameters, class... Arguments>
    void Notify(void (I::*event)(Parameters...), Arguments&&... arguments);

private:
    Templates::CArray<I*> receivers_;
};

// One pass over the receivers, during which they may come and go, the one just called included.
template <class I>
class EventsIterator {
public:
    explicit EventsIterator(const EventsDispatcher<I>& dispatcher) : dispatcher_(dispatcher) { }

    // The first receiver that was not visited yet; null when none is left.
    I* Next()
    {
        for (I* receiver : dispatcher_.GetReceivers()) {
            if (visited_.Find(receiver) < 0) {
                visited_.Add(receiver);
                return receiver;
            }
        }
        return nullptr;
    }

private:
    const EventsDispatcher<I>& dispatcher_;
    Templates::CArray<I*> visited_;
};

template <class I>
template <class... Parameters, class... Arguments>
void EventsDispatcher<I>::Notify(void (I::*event)(Parameters...), Arguments&&... arguments)
{
    EventsIterator<I> receivers(*this);
    while (I* receiver = receivers.Next())
        (receiver->*event)(arguments...);
}

}
