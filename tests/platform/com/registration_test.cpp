/*
 * Loads a server library, lets it register itself and compares the whole resulting tree of keys
 * with the expected one. Its classes are then created through that registration, and after
 * unregistering they must be unknown again. The order matters: the settings folder is redirected
 * before the first lookup, so that only this test's entries are seen.
 */
#include "platform/base/files.h"
#include "platform/base/registry.h"
#include "platform/com/server.h"

#include <dlfcn.h>
#include <gmock/gmock.h>

namespace {

constexpr GUID kFirst = "{6E6A2D4C-0D3B-4B63-9A55-6D2A3C8E0002}"_guid;
constexpr GUID kSecond = "{6E6A2D4C-0D3B-4B63-9A55-6D2A3C8E0003}"_guid;

// Flattens a tree into lines such as "\Key\Sub@Name=Value", with nothing between "@" and "=" for a
// key's own value. Values have to be strings; another type would throw.
std::vector<std::string> Lines(const base::RegistryKey& key, const std::string& path = {})
{
    std::vector<std::string> lines;
    for (auto& [name, value] : key.values)
        lines.push_back(path + "@" + name + "=" + std::get<std::string>(value));
    // A key without content would otherwise leave no trace, and its presence is part of the check.
    if (key.values.empty() && key.subkeys.empty())
        lines.push_back(path);
    for (auto& [name, subkey] : key.subkeys) {
        for (auto& line : Lines(subkey, path + "\\" + name))
            lines.push_back(line);
    }
    return lines;
}

}

TEST(Registration, MakesAServerKnownUntilItIsTakenBack)
{
    base::TempFolder const settings;
    setenv("XDG_CONFIG_HOME", settings.Location().c_str(), 1);
    // Only the address counts: it lies in this program, whose path leads to the library beside it.
    static const char here = 0;
    std::string const library =
        base::Path(com::PathOfModule(&here)).replace_filename("test_platform_com_server.so").string();
    EXPECT_FALSE(com::Create<IUnknown>(kFirst));

    void* const server = dlopen(library.c_str(), RTLD_NOW | RTLD_LOCAL);
    ASSERT_TRUE(server) << dlerror();
    // The entry points are looked up by name and take no arguments. RTLD_LOCAL keeps the library's
    // symbols from mixing with those of the program.
    auto const call = [&](const char* entry) { return reinterpret_cast<HRESULT (*)()>(dlsym(server, entry))(); };
    ASSERT_EQ(call("DllRegisterServer"), S_OK);

    std::string const app = "{6E6A2D4C-0D3B-4B63-9A55-6D2A3C8E0001}";
    std::string const first = com::ToText(kFirst), second = com::ToText(kSecond);
    std::vector<std::string> expected = {"\\AppID\\Test.DLL@AppID=" + app, "\\AppID\\" + app + "@=Test",
        // Both classes bring the same names; the later one keeps them.
        "\\Test.Thing@=CSecond Object", "\\Test.Thing\\CLSID@=" + second, "\\Test.Thing\\CurVer@=Test.Thing.1",
        "\\Test.Thing.1@=CSecond Object", "\\Test.Thing.1\\CLSID@=" + second,
        "\\TypeLib\\" + app + "\\1.0@=Test 1.0 Type Library", "\\TypeLib\\" + app + "\\1.0\\0@=" + library};
    // These entries exist once for each class, under its own number, although both point to the
    // same program name.
    for (auto& [clsid, name] : {std::pair(first, "CFirst"), std::pair(second, "CSecond")}) {
        std::string const key = "\\CLSID\\" + clsid;
        expected.insert(expected.end(),
            {key + "@=" + name + " Object", key + "@AppID=" + app, key + "\\InprocServer32@=" + library,
                key + "\\InprocServer32@ThreadingModel=apartment", key + "\\ProgID@=Test.Thing.1",
                key + "\\Programmable", key + "\\TypeLib@=" + app, key + "\\VersionIndependentProgID@=Test.Thing"});
    }
    EXPECT_THAT(
        Lines(base::ReadRegistry(base::RegistryRoot::ClassesRoot)), testing::UnorderedElementsAreArray(expected));

    GUID found;
    // The shared name belongs to the class registered last, and case does not matter in looking it
    // up.
    EXPECT_EQ(CLSIDFromProgID(u"test.thing", &found), S_OK);
    EXPECT_EQ(found, kSecond);
    // The first class can still be made by its number. The object is released at the end of the
    // line, so the library may be unloaded right after.
    EXPECT_TRUE(com::Create<IUnknown>(kFirst));
    EXPECT_EQ(call("DllCanUnloadNow"), S_OK);

    EXPECT_EQ(call("DllUnregisterServer"), S_OK);
    // The three shared parent keys stay behind, empty, because other servers may have entries
    // there.
    EXPECT_THAT(Lines(base::ReadRegistry(base::RegistryRoot::ClassesRoot)),
        testing::UnorderedElementsAre("\\AppID", "\\CLSID", "\\TypeLib"));
    EXPECT_EQ(CLSIDFromProgID(u"Test.Thing", &found), CO_E_CLASSSTRING);
    EXPECT_FALSE(com::Create<IUnknown>(kFirst));
}
