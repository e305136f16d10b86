#pragma once
// Classes that are made by identifier: a server's table of them, and the call that finds and makes one.

#include "object.h"

#include <atomic>
#include <new>
#include <string>
#include <vector>

struct IClassFactory : IUnknown {
    static constexpr GUID Iid = "{00000001-0000-0000-C000-000000000046}"_guid;
    using Base = IUnknown;

    virtual HRESULT CreateInstance(IUnknown* outer, const GUID& iid, void** object) = 0;
    virtual HRESULT LockServer(bool lock) = 0;
};

// Looks among the built-in classes, then in the servers that lie in the folder "servers" beside this library, then in
// the registry.
HRESULT CoCreateInstance(const GUID& clsid, IUnknown* outer, const GUID& iid, void** object);

// The class that a name such as "Vidoshift.ImageFile.1" stands for, looked for in the same places.
HRESULT CLSIDFromProgID(const char16_t* prog_id, GUID* clsid);

namespace com {

struct ServedClass {
    GUID clsid;
    std::string name;
    std::string prog_id;
    std::string version_independent_prog_id;
    // Makes the object with one reference, as the inner part of an outer one if there is one.
    IUnknown* (*make)(std::atomic<int32_t>& live_objects, IUnknown* outer);
};

// A row of a server's class table.
template <class T>
ServedClass Serve(const GUID& clsid, std::string name, std::string prog_id = {}, std::string version_independent = {})
{
    struct Served final : T {
        explicit Served(std::atomic<int32_t>& live) : live(live) { live++; }
        ~Served() override { live--; }
        std::atomic<int32_t>& live;
    };
    return {clsid, std::move(name), std::move(prog_id), std::move(version_independent),
        [](std::atomic<int32_t>& live, IUnknown* outer) {
            Served* object = new Served(live);
            object->SetOuter(outer);
            return object->Inner();
        }};
}

// What a server library serves; its entry points pass their calls on to it.
class ServerModule {
public:
    // The application's identifier is also that of its type library.
    ServerModule(std::string name, const GUID& app_id, std::vector<ServedClass> classes);
    ServerModule(const ServerModule&) = delete;

    HRESULT GetClassObject(const GUID& clsid, const GUID& iid, void** factory);
    // Names are found without regard to case.
    const ServedClass* FindProgId(std::string_view name) const;
    // S_OK when no object and no lock is alive, else S_FALSE.
    HRESULT CanUnloadNow() const;

    // Writes the classes, served by the library at that path, into the registry; takes them out again.
    HRESULT Register(const std::string& library_path) const;
    HRESULT Unregister() const;

private:
    class Factory;

    std::string name_;
    GUID app_id_;
    std::vector<ServedClass> classes_;
    std::atomic<int32_t> live_objects_ = 0;
    std::atomic<int32_t> locks_ = 0;
};

// Makes the module's classes known to CoCreateInstance of this process for as long as it runs.
void AddBuiltinClasses(ServerModule& module);

// A new object of a class, through an interface; nothing when either is not to be had. Want of memory is thrown.
template <class I>
ComPtr<I> Create(const GUID& clsid)
{
    void* object = nullptr;
    HRESULT const result = CoCreateInstance(clsid, nullptr, I::Iid, &object);
    if (result == E_OUTOFMEMORY)
        throw std::bad_alloc();
    return Failed(result) ? nullptr : ComPtr<I>::Adopt(static_cast<I*>(object));
}

// The same for a class that is declared with its identifier and main interface:
//     struct CKIVAudioData { static constexpr GUID Clsid = "{...}"_guid; using Interface = IKIVAudioData; };
template <class Coclass>
ComPtr<typename Coclass::Interface> Create()
{
    return Create<typename Coclass::Interface>(Coclass::Clsid);
}

// The path of the library or program that holds this object.
std::string PathOfModule(const void* object);

}

// The entry points of a server library, for its one ServerModule: the usual five, and one by which this library finds
// the module. They are all that its entry file needs besides:
//
//     static com::ServerModule module("Vidoshift", "{...}"_guid, {com::Serve<Converter>(...)});
//     COM_SERVER_ENTRY_POINTS(module)
#define COM_SERVER_ENTRY_POINTS(module)                                                                                \
    extern "C" com::ServerModule* ServedModule()                                                                       \
    {                                                                                                                  \
        return &(module);                                                                                              \
    }                                                                                                                  \
    extern "C" int32_t DllMain(void*, uint32_t, void*)                                                                 \
    {                                                                                                                  \
        return 1;                                                                                                      \
    }                                                                                                                  \
    extern "C" HRESULT DllGetClassObject(const GUID& clsid, const GUID& iid, void** factory)                           \
    {                                                                                                                  \
        return (module).GetClassObject(clsid, iid, factory);                                                           \
    }                                                                                                                  \
    extern "C" HRESULT DllCanUnloadNow()                                                                               \
    {                                                                                                                  \
        return (module).CanUnloadNow();                                                                                \
    }                                                                                                                  \
    extern "C" HRESULT DllRegisterServer()                                                                             \
    {                                                                                                                  \
        return (module).Register(com::PathOfModule(&(module)));                                                        \
    }                                                                                                                  \
    extern "C" HRESULT DllUnregisterServer()                                                                           \
    {                                                                                                                  \
        return (module).Unregister();                                                                                  \
    }
