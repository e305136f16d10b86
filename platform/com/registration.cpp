#include "registration.h"

#include "platform/base/registry.h"
#include "server.h"

namespace com {
namespace {

// Writes only under names that a class has.
void WriteName(base::RegistryKey& tree, const std::string& name, const std::string& title, const std::string& clsid)
{
    if (name.empty())
        return;
    tree.Make(name).values[""] = title;
    tree.Make(name + "\\CLSID").values[""] = clsid;
}

void WriteClass(
    base::RegistryKey& tree, const ServedClass& served, const std::string& app_id, const std::string& library)
{
    std::string const clsid = ToText(served.clsid);
    std::string const title = served.name + " Object";
    WriteName(tree, served.prog_id, title, clsid);
    WriteName(tree, served.version_independent_prog_id, title, clsid);
    if (!served.version_independent_prog_id.empty())
        tree.Make(served.version_independent_prog_id + "\\CurVer").values[""] = served.prog_id;

    base::RegistryKey entry;
    entry.values[""] = title;
    entry.values["AppID"] = app_id;
    entry.Make("ProgID").values[""] = served.prog_id;
    entry.Make("VersionIndependentProgID").values[""] = served.version_independent_prog_id;
    entry.Make("Programmable");
    entry.Make("InprocServer32").values = {{"", library}, {"ThreadingModel", "apartment"}};
    entry.Make("TypeLib").values[""] = app_id;
    tree.Make("CLSID").subkeys[clsid] = std::move(entry);
}

HRESULT Change(const std::function<void(base::RegistryKey&)>& change)
{
    return base::ChangeRegistry(base::RegistryRoot::ClassesRoot, change) ? S_OK : REGDB_E_WRITEREGDB;
}

}

std::string RegisteredText(const std::string& key)
{
    auto const tree = base::ReadRegistry(base::RegistryRoot::ClassesRoot);
    auto const* const found = tree.Find(key);
    auto const* const text = found ? std::get_if<std::string>(found->Value("")) : nullptr;
    return text ? *text : std::string();
}

HRESULT ServerModule::Register(const std::string& library_path) const
{
    return Change([&](base::RegistryKey& tree) {
        std::string const app_id = ToText(app_id_);
        tree.Make("AppID\\" + app_id).values[""] = name_;
        tree.Make("AppID\\" + name_ + ".DLL").values["AppID"] = app_id;
        // Where classes share a name, the last one has it.
        for (auto& served : classes_)
            WriteClass(tree, served, app_id, library_path);
        tree.Make("TypeLib\\" + app_id + "\\1.0").values[""] = name_ + " 1.0 Type Library";
        tree.Make("TypeLib\\" + app_id + "\\1.0\\0").values[""] = library_path;
    });
}

HRESULT ServerModule::Unregister() const
{
    return Change([&](base::RegistryKey& tree) {
        std::string const app_id = ToText(app_id_);
        for (auto& served : classes_) {
            tree.subkeys.erase(served.prog_id);
            tree.subkeys.erase(served.version_independent_prog_id);
            tree.Make("CLSID").subkeys.erase(ToText(served.clsid));
        }
        tree.Make("TypeLib").subkeys.erase(app_id);
        tree.Make("AppID").subkeys.erase(app_id);
        tree.Make("AppID").subkeys.erase(name_ + ".DLL");
    });
}

}

HRESULT CLSIDFromProgID(const char16_t* prog_id, GUID* clsid)
{
    if (!prog_id || !clsid)
        return E_POINTER;
    *clsid = GUID();
    std::string const name = base::ToUtf8(prog_id);
    if (auto const* const served = com::FindProgId(name)) {
        *clsid = served->clsid;
        return S_OK;
    }
    std::string const text = com::RegisteredText(name + "\\CLSID");
    if (text.empty())
        return CO_E_CLASSSTRING;
    try {
        *clsid = com::ParseGuid(text);
        return S_OK;
    } catch (const char*) {
        return CO_E_CLASSSTRING;
    }
}
