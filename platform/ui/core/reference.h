#pragma once
// References that become empty when the other object dies, so that nobody keeps lists of whom to tell.

#include <concepts>
#include <utility>

namespace ui {

class Referable;

namespace detail {

// A link of the ring that starts at the object referred to.
struct ReferenceLink {
    Referable* target = nullptr;
    ReferenceLink* previous = nullptr;
    ReferenceLink* next = nullptr;

    void Attach(Referable* object);
    void Detach();
};

}

// What a Ref can point to. References are for the thread of the windows alone.
class Referable {
public:
    Referable() = default;
    Referable(const Referable&) { }
    Referable& operator=(const Referable&) { return *this; }

protected:
    ~Referable() { ForgetReferences(); }
    // For classes that end in steps: from here on nobody reaches the object by reference.
    void ForgetReferences()
    {
        gone_ = true;
        while (first_)
            first_->Detach();
    }

private:
    friend detail::ReferenceLink;
    detail::ReferenceLink* first_ = nullptr;
    bool gone_ = false;
};

inline void detail::ReferenceLink::Attach(Referable* object)
{
    Detach();
    if (!object || object->gone_)
        return;
    target = object;
    next = object->first_;
    if (next)
        next->previous = this;
    // GCC takes this for a pointer that outlives the link, which detaches itself before it goes.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wdangling-pointer"
    object->first_ = this;
#pragma GCC diagnostic pop
}

inline void detail::ReferenceLink::Detach()
{
    if (!target)
        return;
    (previous ? previous->next : target->first_) = next;
    if (next)
        next->previous = previous;
    target = nullptr;
    previous = next = nullptr;
}

// Used like a plain pointer.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(T* object) { *this = object; }
    Ref(const Ref& other) : Ref(static_cast<T*>(other)) { }
    ~Ref() { link_.Detach(); }

    Ref& operator=(T* object)
    {
        object_ = object;
        link_.Attach(object);
        return *this;
    }
    Ref& operator=(const Ref& other) { return *this = static_cast<T*>(other); }

    operator T*() const { return link_.target ? object_ : nullptr; }
    T* operator->() const { return *this; }

private:
    T* object_ = nullptr;
    detail::ReferenceLink link_;
};

}
