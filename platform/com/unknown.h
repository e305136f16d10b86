#pragma once
// Results, the root of all interfaces, and the pointer that counts.

#include "guid.h"

#include <concepts>
#include <cstdint>
#include <type_traits>
#include <utility>

// A type of its own, so that no other kind of error code is taken for one.
enum HRESULT : int32_t { };

inline constexpr HRESULT S_OK{0};
inline constexpr HRESULT S_FALSE{1};

consteval HRESULT Failure(uint32_t code)
{
    return static_cast<HRESULT>(code);
}
inline constexpr HRESULT E_NOTIMPL = Failure(0x80004001);
inline constexpr HRESULT E_NOINTERFACE = Failure(0x80004002);
inline constexpr HRESULT E_POINTER = Failure(0x80004003);
inline constexpr HRESULT E_ABORT = Failure(0x80004004);
inline constexpr HRESULT E_FAIL = Failure(0x80004005);
inline constexpr HRESULT E_OUTOFMEMORY = Failure(0x8007000E);
inline constexpr HRESULT E_INVALIDARG = Failure(0x80070057);
inline constexpr HRESULT CLASS_E_NOAGGREGATION = Failure(0x80040110);
inline constexpr HRESULT CLASS_E_CLASSNOTAVAILABLE = Failure(0x80040111);
inline constexpr HRESULT REGDB_E_WRITEREGDB = Failure(0x80040151);
inline constexpr HRESULT REGDB_E_CLASSNOTREG = Failure(0x80040154);
inline constexpr HRESULT CO_E_CLASSSTRING = Failure(0x800401F3);
inline constexpr HRESULT CONNECT_E_NOCONNECTION = Failure(0x80040200);
inline constexpr HRESULT CONNECT_E_CANNOTCONNECT = Failure(0x80040202);

constexpr bool Succeeded(HRESULT result)
{
    return result >= 0;
}
constexpr bool Failed(HRESULT result)
{
    return result < 0;
}

using VARIANT_BOOL = int16_t;
inline constexpr VARIANT_BOOL VARIANT_TRUE = -1;
inline constexpr VARIANT_BOOL VARIANT_FALSE = 0;
constexpr VARIANT_BOOL ToVariantBool(bool value)
{
    return value ? VARIANT_TRUE : VARIANT_FALSE;
}

// An interface names its identifier, Iid, and the interface it extends, Base.
struct IUnknown {
    static constexpr GUID Iid = "{00000000-0000-0000-C000-000000000046}"_guid;
    using Base = void;

    virtual HRESULT QueryInterface(const GUID& iid, void** object) = 0;
    virtual uint32_t AddRef() = 0;
    virtual uint32_t Release() = 0;

protected:
    ~IUnknown() = default;
};

// Owns one reference to a COM object.
template <class T>
class ComPtr {
public:
    ComPtr() = default;
    ComPtr(std::nullptr_t) { }
    // Shares an object that somebody else holds.
    ComPtr(T* object) : object_(object)
    {
        if (object_)
            object_->AddRef();
    }
    ComPtr(const ComPtr& other) : ComPtr(other.object_) { }
    ComPtr(ComPtr&& other) noexcept : object_(std::exchange(other.object_, nullptr)) { }
    template <std::derived_from<T> U>
    ComPtr(const ComPtr<U>& other) : ComPtr(other.Get())
    {
    }
    template <std::derived_from<T> U>
    ComPtr(ComPtr<U>&& other) : object_(other.Detach())
    {
    }
    ~ComPtr() { Reset(); }

    ComPtr& operator=(ComPtr other) noexcept
    {
        std::swap(object_, other.object_);
        return *this;
    }

    // Takes over a reference that the caller owns.
    static ComPtr Adopt(T* object)
    {
        ComPtr adopted;
        adopted.object_ = object;
        return adopted;
    }

    void Reset()
    {
        if (T* object = std::exchange(object_, nullptr))
            object->Release();
    }
    // Gives the reference away.
    [[nodiscard]] T* Detach() { return std::exchange(object_, nullptr); }
    // The place for a call's out value; what was held is released first.
    T** Out()
    {
        Reset();
        return &object_;
    }

    T* Get() const { return object_; }
    T* operator->() const { return object_; }
    T& operator*() const { return *object_; }
    explicit operator bool() const { return object_ != nullptr; }
    bool operator==(const ComPtr& other) const { return object_ == other.object_; }

    // The same object's interface I, or nothing.
    template <class I>
    ComPtr<I> As() const;

private:
    T* object_ = nullptr;
};

namespace com {

// An object's interface I, or nothing.
template <class I, class T>
ComPtr<I> Query(T* object)
{
    void* found = nullptr;
    if (!object || Failed(object->QueryInterface(I::Iid, &found)))
        return nullptr;
    return ComPtr<I>::Adopt(static_cast<I*>(found));
}

// Two pointers lead to one object exactly when both give the same IUnknown.
inline bool IsSameObject(IUnknown* a, IUnknown* b)
{
    return Query<IUnknown>(a) == Query<IUnknown>(b);
}

// Hands an object to a caller's out-pointer, with a reference for the caller.
template <class T, class U>
void HandOut(ComPtr<T> object, U** out)
{
    *out = object.Detach();
}

}

template <class T>
template <class I>
ComPtr<I> ComPtr<T>::As() const
{
    return com::Query<I>(object_);
}
