#pragma once

#include "registry.h"

#include <stdexcept>
#include <string>
#include <vector>

// A value is there, but of another type than is asked for.
struct RegistryError : std::runtime_error {
    using runtime_error::runtime_error;
};

// One key of the program's settings. Every operation sees the key as it is at that moment.
class KIVRegistry {
public:
    KIVRegistry(base::RegistryRoot root, std::string path) : root_(root), path_(std::move(path)) { }

    // The default stands for a missing value; one of another type throws RegistryError.
    std::string ReadString(const std::string& name, const std::string& default_value) const;
    int32_t ReadInteger(const std::string& name, int32_t default_value) const;
    bool ReadBool(const std::string& name, bool default_value) const;
    double ReadFloat(const std::string& name, double default_value) const;
    void ReadNames(std::vector<std::string>& names) const;
    // Makes the key when it is missing.
    void ReadSubKeys(std::vector<std::string>& names) const;

    void WriteString(const std::string& name, const std::string& value);
    void WriteInteger(const std::string& name, int32_t value);
    void WriteBool(const std::string& name, bool value);
    void WriteFloat(const std::string& name, double value);

    bool ValueExists(const std::string& name) const;
    bool KeyExists(const std::string& name) const;
    bool DeleteValue(const std::string& name);
    bool DeleteKey(const std::string& name);

private:
    template <class T>
    T Read(const std::string& name, T default_value) const;
    void Write(const std::string& name, base::RegistryValue value);
    template <class Items>
    bool Delete(Items base::RegistryKey::* items, const std::string& name);

    base::RegistryRoot root_;
    std::string path_;
};

// For programs that go on without a setting: one of another type, as somebody may have edited it, counts as missing.
template <class Value, class Read>
Value ReadOr(Value otherwise, Read read)
{
    try {
        return read();
    } catch (const RegistryError&) {
        return otherwise;
    }
}
