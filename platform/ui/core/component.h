#pragma once
// The root of everything that a form is made of.

#include "closure.h"

#include <cstdint>
#include <new>
#include <string>
#include <vector>

namespace ui {

// A component is made with new and dies with its owner, or earlier by delete. Deleting one is safe anywhere, also in an
// event that it is sending: it leaves its owner, its parent and all references at once, and its memory when the
// handlers on the stack have returned. A component may also be a member or a local: then it goes with its scope, or
// leaves earlier when its owner dies. TComponent is the first base of what derives from it.
class TComponent : public Referable {
public:
    explicit TComponent(TComponent* owner);
    virtual ~TComponent();
    TComponent(const TComponent&) = delete;
    void operator=(const TComponent&) = delete;

    static void* operator new(size_t size);
    static void operator delete(TComponent* component, std::destroying_delete_t);
    static void operator delete(void* memory); // of a component whose construction failed

    TComponent* Owner() const { return owner_; }
    const std::vector<TComponent*>& Components() const { return components_; }
    // Among what this component owns; the letters in either case.
    TComponent* FindComponent(std::string_view name) const;

    // The name of the object's own class, without namespaces: "TKVZListView".
    std::string ClassName() const;

    // Called down the tree after the properties of a form are set.
    virtual void Loaded() { }

    std::string Name;
    intptr_t Tag = 0;

protected:
    // The component is about to die: it lets go of everything outside. Overriders call the inherited one last, and call
    // their own in their destructor, for members and locals; so it may come twice.
    virtual void Leave();
    // Deletes a component that was made with new; a member or local leaves.
    static void Dismiss(TComponent* component);

private:
    void SetOwner(TComponent* owner);

    TComponent* owner_ = nullptr;
    std::vector<TComponent*> components_;
    bool made_with_new_;
    bool deleted_ = false;
};

// Frees what handlers have deleted. The application calls it in each turn of its loop.
void FreeDeletedComponents();

}
