/*
 * Carries components from allocation to destruction. The class's operator new lists the raw
 * address, and the constructor strikes it off the list, which is how a component learns that it
 * has memory of its own. Deleting runs Leave at once, and the destructor follows either directly
 * or, while a handler is active, from a queue that FreeDeletedComponents empties. Both lists are
 * shared by the whole program and have no lock.
 */
#include "component.h"

#include "platform/base/text.h"

#include <cxxabi.h>

#include <cstdlib>
#include <typeinfo>

namespace ui {
namespace {

// Memory from new in which no component stands yet. While arguments are made for one, others may come before it.
std::vector<void*>& FreshMemory()
{
    // Not freed at exit, so a component destroyed among the last statics still finds the list.
    static auto* const memory = new std::vector<void*>;
    return *memory;
}

// Deleted inside a handler; in the order in which they are to be destroyed.
std::vector<TComponent*>& Deleted()
{
    static auto* const deleted = new std::vector<TComponent*>;
    return *deleted;
}

void Destroy(TComponent* component)
{
    // The cast finds the start of the whole object, and it needs the living object, so it comes
    // before the destructor.
    void* const memory = dynamic_cast<void*>(component);
    component->~TComponent();
    ::operator delete(memory);
}

}

// Erasing returns 1 for an address that operator new has just listed and 0 for a member or local.
// The comparison works because the TComponent part stands at the start of the memory.
TComponent::TComponent(TComponent* owner) : made_with_new_(std::erase(FreshMemory(), this) > 0)
{
    SetOwner(owner);
}

TComponent::~TComponent()
{
    // After a delete this is the second pass and finds nothing left to do; for a member or local
    // it is what detaches it.
    TComponent::Leave();
}

void* TComponent::operator new(size_t size)
{
    void* const memory = ::operator new(size);
    FreshMemory().push_back(memory);
    return memory;
}

void TComponent::operator delete(void* memory)
{
    // If construction failed before the constructor above ran, the address is still listed. Left
    // there, it could make a later object at the same place pass for one made with new.
    std::erase(FreshMemory(), memory);
    ::operator delete(memory);
}

void TComponent::operator delete(TComponent* component, std::destroying_delete_t)
{
    // What the component tells others while it leaves may make them delete it again.
    if (std::exchange(component->deleted_, true))
        return;
    DeletionScope const deleting;
    component->Leave();
    if (HandlerScope::Active())
        Deleted().push_back(component);
    else
        Destroy(component);
}

void FreeDeletedComponents()
{
    if (HandlerScope::Active())
        return;
    // The batch is taken out before it is walked, because a destructor may queue more components;
    // the outer loop then fetches those.
    while (!Deleted().empty())
        for (TComponent* component : std::exchange(Deleted(), {}))
            Destroy(component);
}

void TComponent::Leave()
{
    DeletionScope const deleting;
    ForgetReferences();
    // The newest goes first. It is detached before it is dismissed, so the list shrinks even when
    // its delete returns early; otherwise this loop would not end.
    while (!components_.empty()) {
        TComponent* const last = components_.back();
        last->SetOwner(nullptr);
        Dismiss(last);
    }
    SetOwner(nullptr);
}

void TComponent::Dismiss(TComponent* component)
{
    if (component->made_with_new_)
        delete component;
    else
        component->Leave();
}

void TComponent::SetOwner(TComponent* owner)
{
    // Leaves the old owner's list before joining the new one, so a component stands in one list at
    // most. A null owner just detaches it.
    if (owner_)
        std::erase(owner_->components_, this);
    owner_ = owner;
    if (owner)
        owner->components_.push_back(this);
}

TComponent* TComponent::FindComponent(std::string_view name) const
{
    auto found = std::ranges::find_if(
        components_, [&](const TComponent* component) { return base::EqualIgnoringCase(component->Name, name); });
    return found == components_.end() ? nullptr : *found;
}

std::string TComponent::ClassName() const
{
    std::unique_ptr<char, decltype(&std::free)> const full(
        abi::__cxa_demangle(typeid(*this).name(), nullptr, nullptr, nullptr), std::free);
    std::string name = full.get();
    // Searches backwards from the first '<', so scopes inside template arguments don't count:
    // "ui::TList<ui::TItem>" gives "TList<ui::TItem>". Without a '<' the whole name is searched.
    size_t const end_of_scope = name.rfind("::", name.find('<'));
    return end_of_scope == std::string::npos ? name : name.substr(end_of_scope + 2);
}

}
