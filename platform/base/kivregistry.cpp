/*
 * Reads and changes the values and subkeys of one key, which root_ and path_ locate in a registry
 * tree. No tree is kept between calls: plain reading fetches one from base::ReadRegistry, while
 * changes run as a lambda inside base::ChangeRegistry. The typed methods lead to the shared Read,
 * Write and Delete. A bool travels as int32_t and a double as the bytes it has in memory, so each
 * must be read back the way it was written.
 */
#include "kivregistry.h"

#include <cstring>

using base::RegistryKey;

static RegistryError WrongType(const std::string& name)
{
    return RegistryError("The setting \"" + name + "\" has the wrong type");
}

// Gives the default both for a missing key and for a missing value; only a value of another type
// throws.
template <class T>
T KIVRegistry::Read(const std::string& name, T default_value) const
{
    RegistryKey const tree = base::ReadRegistry(root_);
    const RegistryKey* const key = tree.Find(path_);
    const base::RegistryValue* const value = key ? key->Value(name) : nullptr;
    if (!value)
        return default_value;
    if (const T* const content = std::get_if<T>(value))
        return *content;
    throw WrongType(name);
}

std::string KIVRegistry::ReadString(const std::string& name, const std::string& default_value) const
{
    return Read(name, default_value);
}

int32_t KIVRegistry::ReadInteger(const std::string& name, int32_t default_value) const
{
    return Read(name, default_value);
}

bool KIVRegistry::ReadBool(const std::string& name, bool default_value) const
{
    return ReadInteger(name, default_value) != 0;
}

double KIVRegistry::ReadFloat(const std::string& name, double default_value) const
{
    std::vector<uint8_t> bytes(sizeof default_value);
    std::memcpy(bytes.data(), &default_value, bytes.size());
    // The default goes through Read as bytes, so a missing value comes back as the default's own
    // bytes. The length is checked because a value of the right type may still hold another number
    // of bytes.
    bytes = Read(name, bytes);
    if (bytes.size() != sizeof default_value)
        throw WrongType(name);
    std::memcpy(&default_value, bytes.data(), bytes.size());
    return default_value;
}

void KIVRegistry::ReadNames(std::vector<std::string>& names) const
{
    names.clear();
    RegistryKey const tree = base::ReadRegistry(root_);
    if (const RegistryKey* const key = tree.Find(path_)) {
        for (auto& [name, value] : key->values)
            names.push_back(name);
    }
}

void KIVRegistry::ReadSubKeys(std::vector<std::string>& names) const
{
    names.clear();
    base::ChangeRegistry(root_, [&](RegistryKey& tree) {
        for (auto& [name, key] : tree.Make(path_).subkeys)
            names.push_back(name);
    });
}

void KIVRegistry::Write(const std::string& name, base::RegistryValue value)
{
    // insert_or_assign also replaces a value that had another type.
    base::ChangeRegistry(root_, [&](RegistryKey& tree) { tree.Make(path_).values.insert_or_assign(name, value); });
}

void KIVRegistry::WriteString(const std::string& name, const std::string& value)
{
    Write(name, value);
}

void KIVRegistry::WriteInteger(const std::string& name, int32_t value)
{
    Write(name, value);
}

void KIVRegistry::WriteBool(const std::string& name, bool value)
{
    // Stored as int32_t, because ReadBool reads it back through ReadInteger.
    Write(name, int32_t(value));
}

void KIVRegistry::WriteFloat(const std::string& name, double value)
{
    std::vector<uint8_t> bytes(sizeof value);
    std::memcpy(bytes.data(), &value, bytes.size());
    Write(name, bytes);
}

bool KIVRegistry::ValueExists(const std::string& name) const
{
    RegistryKey const tree = base::ReadRegistry(root_);
    const RegistryKey* const key = tree.Find(path_);
    return key && key->Value(name);
}

bool KIVRegistry::KeyExists(const std::string& name) const
{
    RegistryKey const tree = base::ReadRegistry(root_);
    const RegistryKey* const key = tree.Find(path_);
    return key && key->Find(name);
}

// items picks the member to erase from, values or subkeys.
template <class Items>
bool KIVRegistry::Delete(Items RegistryKey::* items, const std::string& name)
{
    bool found = false;
    bool const stored = base::ChangeRegistry(root_, [&](RegistryKey& tree) {
        // Find instead of Make, so that deleting from a missing key does not create it.
        RegistryKey* const key = tree.Find(path_);
        found = key && (key->*items).erase(name) > 0;
    });
    return found && stored;
}

bool KIVRegistry::DeleteValue(const std::string& name)
{
    return Delete(&RegistryKey::values, name);
}

bool KIVRegistry::DeleteKey(const std::string& name)
{
    return Delete(&RegistryKey::subkeys, name);
}
