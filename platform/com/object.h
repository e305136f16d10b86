#pragma once
// The base of every class that is used through interfaces.
//
//     class Counter : public com::Object<com::Dual<ICounter>, IPersist> { ... };
//     ComPtr<ICounter> counter = com::Make<Counter>();
//
// Objects are made on the heap, count their references atomically, and may be the inner part of an outer object.

#include "unknown.h"

#include <atomic>

namespace com {

class Countable {
public:
    Countable(const Countable&) = delete;
    Countable& operator=(const Countable&) = delete;
    virtual ~Countable() = default;

    // The object's own IUnknown, which an outer object holds; it starts with one reference.
    IUnknown* Inner() { return &inner_; }
    void SetOuter(IUnknown* outer) { outer_ = outer ? outer : &inner_; }
    // The IUnknown by which everybody knows the object.
    IUnknown* Identity() const { return outer_; }
    // Keeps the object alive for a call from a thread of its own; nothing when its last reference is gone already.
    ComPtr<IUnknown> HoldIfAlive();

protected:
    Countable() : inner_(*this), outer_(&inner_) { }
    // The interface without a new reference, or null.
    virtual void* Find(const GUID& iid) = 0;

private:
    struct InnerUnknown final : IUnknown {
        explicit InnerUnknown(Countable& object) : object(object) { }
        HRESULT QueryInterface(const GUID& iid, void** found) override;
        uint32_t AddRef() override { return ++references; }
        uint32_t Release() override
        {
            uint32_t const left = --references;
            if (left == 0)
                delete &object;
            return left;
        }
        Countable& object;
        std::atomic<uint32_t> references = 1;
    };

    InnerUnknown inner_;
    IUnknown* outer_;
};

template <class... Interfaces>
class Object : public Countable, public Interfaces... {
public:
    HRESULT QueryInterface(const GUID& iid, void** found) override { return Identity()->QueryInterface(iid, found); }
    uint32_t AddRef() override { return Identity()->AddRef(); }
    uint32_t Release() override { return Identity()->Release(); }

protected:
    void* Find(const GUID& iid) override
    {
        void* found = nullptr;
        ((found = found ? found : FindIn<Interfaces, Interfaces>(iid)), ...);
        return found;
    }

private:
    // Looks through an interface and those it extends.
    template <class Start, class I>
    void* FindIn(const GUID& iid)
    {
        if constexpr (std::is_void_v<typename I::Base>) {
            return nullptr;
        } else {
            if (iid == I::Iid)
                return static_cast<I*>(static_cast<Start*>(this));
            return FindIn<Start, typename I::Base>(iid);
        }
    }
};

// A new object of a class, as its first interface or the one asked for.
template <class T, class... Arguments>
ComPtr<T> Make(Arguments&&... arguments)
{
    return ComPtr<T>::Adopt(new T(std::forward<Arguments>(arguments)...));
}

}
