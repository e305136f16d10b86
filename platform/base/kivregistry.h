#pragma once

#include "registry.h"

#include <string>
#include <vector>

// One key of the program's settings. Every operation sees the key as it is at that moment.
class KIVRegistry {
public:
    KIVRegistry(base::RegistryRoot root, std::string path) : root_(root), path_(std::move(path)) { }

    // The default stands for a missing value and for one of another type.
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
    bool Delete(Items base::RegistryKey::*items, const std::string& name);

    base::RegistryRoot root_;
    std::string path_;
};
