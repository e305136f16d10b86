#pragma once
// Settings as trees of keys with values, one tree for each root, shared by all programs of the suite.
//
//     RegistryKey const user = ReadRegistry(RegistryRoot::CurrentUser);
//     if (auto* key = user.Find("Software\\Suite"))
//         ...
//     ChangeRegistry(RegistryRoot::CurrentUser, [](RegistryKey& user) {
//         user.Make("Software\\Suite").values["Language"] = 2;
//     });

#include "text.h"

#include <cstdint>
#include <functional>
#include <map>
#include <variant>
#include <vector>

namespace base {

enum class RegistryRoot { CurrentUser, LocalMachine, ClassesRoot };

// REG_SZ, REG_DWORD or REG_BINARY. To read a value as what it is not throws std::bad_variant_access.
using RegistryValue = std::variant<std::string, int32_t, std::vector<uint8_t>>;

struct LessIgnoringCase {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const { return LowerAscii(a) < LowerAscii(b); }
};

// Names are found without regard to case and keep the form in which they were first written. The value without a name
// is the key's own.
struct RegistryKey {
    std::map<std::string, RegistryValue, LessIgnoringCase> values;
    std::map<std::string, RegistryKey, LessIgnoringCase> subkeys;

    // The key at a path below this one, its names parted by "\"; null when there is none.
    const RegistryKey* Find(std::string_view path) const;
    RegistryKey* Find(std::string_view path);
    const RegistryValue* Value(std::string_view name) const;
    // The key at a path, made when it is missing.
    RegistryKey& Make(std::string_view path);

    bool operator==(const RegistryKey&) const = default;
};

// The tree as it is now.
RegistryKey ReadRegistry(RegistryRoot root);

// Changes the tree as one step that no other thread or program can come between. False, and nothing is changed, when it
// cannot be stored. Under LocalMachine lie the administrator's settings; a user's changes are kept apart and hide them,
// but cannot delete them.
bool ChangeRegistry(RegistryRoot root, const std::function<void(RegistryKey& tree)>& change);

}
