#include "server.h"

#include <algorithm>
#include <dlfcn.h>
#include <filesystem>
#include <mutex>

namespace com {

class ServerModule::Factory final : public Object<IClassFactory> {
public:
    Factory(ServerModule& module, const ServedClass& served) : module_(module), served_(served) { }

    HRESULT CreateInstance(IUnknown* outer, const GUID& iid, void** object) override
    {
        if (!object)
            return E_POINTER;
        *object = nullptr;
        // Only its own IUnknown lets an outer object reach the inner one.
        if (outer && iid != IUnknown::Iid)
            return CLASS_E_NOAGGREGATION;
        try {
            auto const made = ComPtr<IUnknown>::Adopt(served_.make(module_.live_objects_, outer));
            return made->QueryInterface(iid, object);
        } catch (const std::bad_alloc&) {
            return E_OUTOFMEMORY;
        }
    }

    HRESULT LockServer(bool lock) override
    {
        module_.locks_ += lock ? 1 : -1;
        return S_OK;
    }

private:
    ServerModule& module_;
    const ServedClass& served_;
};

ServerModule::ServerModule(std::string name, const GUID& app_id, std::vector<ServedClass> classes)
    : name_(std::move(name))
    , app_id_(app_id)
    , classes_(std::move(classes))
{
}

HRESULT ServerModule::GetClassObject(const GUID& clsid, const GUID& iid, void** factory)
{
    if (!factory)
        return E_POINTER;
    *factory = nullptr;
    auto const served = std::ranges::find(classes_, clsid, &ServedClass::clsid);
    if (served == classes_.end())
        return CLASS_E_CLASSNOTAVAILABLE;
    return Make<Factory>(*this, *served)->QueryInterface(iid, factory);
}

HRESULT ServerModule::CanUnloadNow() const
{
    return live_objects_ == 0 && locks_ == 0 ? S_OK : S_FALSE;
}

namespace {

using GetClassObjectFunction = HRESULT (*)(const GUID&, const GUID&, void**);

// Every server this process knows. Libraries stay loaded until the process ends, so no object outlives its code.
class Servers {
public:
    static Servers& Instance()
    {
        static auto* const servers = new Servers;
        return *servers;
    }

    void AddBuiltin(ServerModule& module)
    {
        std::lock_guard lock(mutex_);
        builtin_.push_back(&module);
    }

    HRESULT GetFactory(const GUID& clsid, void** factory)
    {
        std::lock_guard lock(mutex_);
        for (ServerModule* module : builtin_) {
            if (Succeeded(module->GetClassObject(clsid, IClassFactory::Iid, factory)))
                return S_OK;
        }
        if (!folder_read_)
            LoadFolder();
        for (GetClassObjectFunction get : libraries_) {
            if (Succeeded(get(clsid, IClassFactory::Iid, factory)))
                return S_OK;
        }
        return REGDB_E_CLASSNOTREG;
    }

private:
    void LoadFolder()
    {
        folder_read_ = true;
        Dl_info self;
        if (!dladdr(reinterpret_cast<void*>(&CoCreateInstance), &self))
            return;
        std::error_code none;
        auto const folder = std::filesystem::path(self.dli_fname).parent_path() / "servers";
        for (auto& file : std::filesystem::directory_iterator(folder, none))
            Load(file.path());
    }

    void Load(const std::filesystem::path& file)
    {
        void* const library = dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL);
        if (!library)
            return;
        if (void* const entry = dlsym(library, "DllGetClassObject"))
            libraries_.push_back(reinterpret_cast<GetClassObjectFunction>(entry));
    }

    // A server's own start may make objects.
    std::recursive_mutex mutex_;
    std::vector<ServerModule*> builtin_;
    std::vector<GetClassObjectFunction> libraries_;
    bool folder_read_ = false;
};

}

void AddBuiltinClasses(ServerModule& module)
{
    Servers::Instance().AddBuiltin(module);
}

}

HRESULT CoCreateInstance(const GUID& clsid, IUnknown* outer, const GUID& iid, void** object)
{
    if (!object)
        return E_POINTER;
    *object = nullptr;
    void* found = nullptr;
    HRESULT const result = com::Servers::Instance().GetFactory(clsid, &found);
    if (Failed(result))
        return result;
    return ComPtr<IClassFactory>::Adopt(static_cast<IClassFactory*>(found))->CreateInstance(outer, iid, object);
}
