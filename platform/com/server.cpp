#include "server.h"

#include "platform/base/reason.h"
#include "platform/base/text.h"
#include "registration.h"
#include "results.h"

#include <algorithm>
#include <dlfcn.h>
#include <filesystem>
#include <mutex>
#include <sys/mman.h>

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

const ServedClass* ServerModule::FindProgId(std::string_view name) const
{
    // Where classes share a name, the last one has it.
    auto const found = std::find_if(classes_.rbegin(), classes_.rend(), [&](const ServedClass& served) {
        return base::EqualIgnoringCase(served.prog_id, name) ||
            base::EqualIgnoringCase(served.version_independent_prog_id, name);
    });
    return found == classes_.rend() ? nullptr : &*found;
}

HRESULT ServerModule::CanUnloadNow() const
{
    return live_objects_ == 0 && locks_ == 0 ? S_OK : S_FALSE;
}

namespace {

// The loader tells its reasons in words only.
bool HasRoomForLibrary()
{
    // About what one takes with all that it is linked to.
    constexpr size_t kRoom = 1 << 28;
    void* const room = mmap(nullptr, kRoom, PROT_READ, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    return room != MAP_FAILED && munmap(room, kRoom) == 0;
}

using GetClassObjectFunction = HRESULT (*)(const GUID&, const GUID&, void**);
using GetModuleFunction = ServerModule* (*)();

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
        auto const makes = [&](ServerModule* module) {
            return Succeeded(module->GetClassObject(clsid, IClassFactory::Iid, factory));
        };
        if (std::ranges::any_of(builtin_, makes) || std::ranges::any_of(installed_, makes))
            return S_OK;
        LoadInstalled();
        if (std::ranges::any_of(installed_, makes))
            return S_OK;
        auto const registered = Load<GetClassObjectFunction>(
            RegisteredText("CLSID\\" + ToText(clsid) + "\\InprocServer32"), "DllGetClassObject");
        if (registered)
            return registered(clsid, IClassFactory::Iid, factory);
        return refusal_ ? SystemFailure(refusal_) : REGDB_E_CLASSNOTREG;
    }

    const ServedClass* FindProgId(std::string_view name)
    {
        std::lock_guard lock(mutex_);
        LoadInstalled();
        for (const std::vector<ServerModule*>* modules : {&builtin_, &installed_}) {
            for (const ServerModule* module : *modules) {
                if (auto const* const served = module->FindProgId(name))
                    return served;
            }
        }
        return nullptr;
    }

private:
    // Those in the folder "servers". What cannot be loaded, for want of memory perhaps, is tried again next time.
    void LoadInstalled()
    {
        // A server's own start may come here again.
        if (std::exchange(all_loaded_, true))
            return;
        bool all_loaded = true;
        for (auto& file : FilesOfServers()) {
            auto const get = Load<GetModuleFunction>(file, "ServedModule");
            if (!get)
                all_loaded = false;
            else if (std::ranges::count(installed_, get()) == 0)
                installed_.push_back(get());
        }
        all_loaded_ = all_loaded && !refusal_;
    }

    // None when the folder cannot be listed to its end.
    std::vector<std::filesystem::path> FilesOfServers()
    {
        static const char here = 0;
        auto const folder = std::filesystem::path(PathOfModule(&here)).parent_path() / "servers";
        std::vector<std::filesystem::path> files;
        std::filesystem::directory_iterator file(folder, refusal_);
        for (; !refusal_ && file != std::filesystem::directory_iterator(); file.increment(refusal_))
            files.push_back(file->path());
        if (refusal_ == std::errc::no_such_file_or_directory)
            refusal_.clear();
        else if (refusal_)
            files.clear();
        return files;
    }

    template <class Function>
    Function Load(const std::filesystem::path& file, const char* function)
    {
        // A bare name would be searched for in places that others may write to.
        void* const library = file.is_absolute() ? dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL) : nullptr;
        if (!library && !HasRoomForLibrary())
            refusal_ = base::LastError();
        return library ? reinterpret_cast<Function>(dlsym(library, function)) : nullptr;
    }

    // A server's own start may make objects.
    std::recursive_mutex mutex_;
    std::vector<ServerModule*> builtin_;
    std::vector<ServerModule*> installed_;
    bool all_loaded_ = false;
    std::error_code refusal_; // why the system did not let them be found or loaded
};

}

void AddBuiltinClasses(ServerModule& module)
{
    Servers::Instance().AddBuiltin(module);
}

const ServedClass* FindProgId(std::string_view name)
{
    return name.empty() ? nullptr : Servers::Instance().FindProgId(name);
}

std::string PathOfModule(const void* object)
{
    Dl_info module;
    return dladdr(object, &module) ? std::filesystem::absolute(module.dli_fname).string() : std::string();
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
