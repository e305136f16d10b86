/*
 * Keeps each registry tree as a text file of quoted keys and values. Reading parses the system's
 * file, if the root has one, and overlays the user's file on it. A change takes a lock, builds the
 * same merged tree, lets the callback edit it and stores just the difference from the system's
 * tree. Parse and Append must agree on the format, or stored settings are lost.
 */
#include "registry.h"

#include "descriptor.h"
#include "files.h"
#include "numbers.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>

namespace base {
namespace {

// Indexed by the value of RegistryRoot, so the order must be that of the enumeration.
constexpr const char* kFiles[] = {"current-user.registry", "local-machine.registry", "classes.registry"};

// The file's lines: ["key\\path"] and, below it, "name"="text", "name"=number or "name"=x0A0B.

void AppendQuoted(std::string& out, std::string_view text)
{
    // Line breaks are escaped because Parse splits the file at them before it looks at quotes.
    out += '"';
    for (char c : text) {
        switch (c) {
        case '\\':
            out += "\\\\";
            break;
        case '"':
            out += "\\\"";
            break;
        case '\n':
            out += "\\n";
            break;
        default:
            out += c;
        }
    }
    out += '"';
}

// Takes a quoted text off the front.
std::optional<std::string> TakeQuoted(std::string_view& line)
{
    std::string text;
    // Starts behind the opening quote; without one the loop does not run. The line is shortened
    // only when a closing quote is found.
    for (size_t i = 1; line.starts_with('"') && i < line.size(); i++) {
        if (line[i] == '"') {
            line.remove_prefix(i + 1);
            return text;
        }
        bool const escaped = line[i] == '\\' && i + 1 < line.size();
        // Steps onto the escaped character, so that a quote behind a backslash does not end the
        // text.
        i += escaped;
        text += escaped && line[i] == 'n' ? '\n' : line[i];
    }
    return std::nullopt;
}

void AppendValue(std::string& out, const RegistryValue& value)
{
    if (auto* text = std::get_if<std::string>(&value)) {
        AppendQuoted(out, *text);
    } else if (auto* number = std::get_if<int32_t>(&value)) {
        out += ToText(int64_t{*number});
    } else {
        out += 'x';
        for (uint8_t byte : std::get<std::vector<uint8_t>>(value)) {
            out += "0123456789ABCDEF"[byte >> 4];
            out += "0123456789ABCDEF"[byte & 15];
        }
    }
}

std::optional<RegistryValue> ReadValue(std::string_view text)
{
    // The first character decides the type: a quote for text, x for bytes, anything else for a
    // number.
    if (text.starts_with('"'))
        return TakeQuoted(text);
    if (!text.starts_with('x'))
        return ParseInt(text);

    std::vector<uint8_t> bytes;
    // Two digits make a byte: x0A0B gives 10 and 11, and x alone an empty value. Lower-case digits
    // are refused.
    for (text.remove_prefix(1); text.size() >= 2; text.remove_prefix(2)) {
        constexpr std::string_view kDigits = "0123456789ABCDEF";
        size_t const high = kDigits.find(text[0]), low = kDigits.find(text[1]);
        if (high == kDigits.npos || low == kDigits.npos)
            return std::nullopt;
        bytes.push_back(static_cast<uint8_t>(high << 4 | low));
    }
    return bytes;
}

void Append(std::string& out, const RegistryKey& key, const std::string& path)
{
    out += '[';
    AppendQuoted(out, path);
    out += "]\n";
    // The key's line is written even when no values follow, so empty keys survive. Each subkey
    // gets its full path, because the file has no nesting.
    for (auto& [name, value] : key.values) {
        AppendQuoted(out, name);
        out += '=';
        AppendValue(out, value);
        out += '\n';
    }
    for (auto& [name, subkey] : key.subkeys)
        Append(out, subkey, path.empty() ? name : path + '\\' + name);
}

// Lines that cannot be read are left out.
RegistryKey Parse(std::string_view text)
{
    RegistryKey tree;
    RegistryKey* key = &tree;
    while (!text.empty()) {
        std::string_view line = text.substr(0, text.find('\n'));
        // The last line may lack its line break, hence the limit.
        text.remove_prefix(std::min(line.size() + 1, text.size()));
        bool const opens_key = line.starts_with('[');
        if (opens_key)
            line.remove_prefix(1);
        auto const name = TakeQuoted(line);
        if (!name)
            continue;
        // The pointer stays valid while more keys are made, as std::map does not move its
        // elements.
        if (opens_key)
            key = &tree.Make(*name);
        else if (auto value = line.starts_with('=') ? ReadValue(line.substr(1)) : std::nullopt)
            key->values.insert_or_assign(*name, std::move(*value));
    }
    return tree;
}

RegistryKey ReadTree(const Path& file)
{
    return Parse(ReadFile(file).value_or(""));
}

// The system's settings, which those of the user hide.
RegistryKey ReadSystemTree(RegistryRoot root)
{
    if (root != RegistryRoot::LocalMachine)
        return {};
    return ReadTree(SystemConfigFolder() / kFiles[static_cast<int>(root)]);
}

void Overlay(RegistryKey& below, const RegistryKey& above)
{
    // Values above win, but a name already present below keeps its spelling. Nothing is ever
    // removed from below.
    for (auto& [name, value] : above.values)
        below.values.insert_or_assign(name, value);
    for (auto& [name, subkey] : above.subkeys)
        Overlay(below.subkeys[name], subkey);
}

// The values that differ from the tree below, which is all the user's file needs to keep.
RegistryKey Difference(const RegistryKey& whole, const RegistryKey& below)
{
    RegistryKey above;
    for (auto& [name, value] : whole.values) {
        auto const old = below.values.find(name);
        if (old == below.values.end() || old->second != value)
            above.values.emplace(name, value);
    }
    for (auto& [name, subkey] : whole.subkeys) {
        auto const old = below.subkeys.find(name);
        // A subkey unknown below is copied whole, even when empty; a known one is kept only if
        // something in it differs. What is missing from the whole tree leaves no trace here.
        RegistryKey difference = old == below.subkeys.end() ? subkey : Difference(subkey, old->second);
        if (old == below.subkeys.end() || difference != RegistryKey())
            above.subkeys.emplace(name, std::move(difference));
    }
    return above;
}

// Held as long as the descriptor is open, against other threads as well as other programs.
Descriptor Lock(const Path& file)
{
    // The lock lies on a file of its own, so replacing the registry file does not disturb it.
    // flock belongs to the opened file, not the process, which is why a second open on another
    // thread has to wait too.
    Descriptor lock(open((file.native() + ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600));
    while (lock && flock(lock.Number(), LOCK_EX) != 0) {
        if (errno != EINTR)
            return {};
    }
    return lock;
}

std::string_view TakeName(std::string_view& path)
{
    // "Software\Suite" gives "Software" and leaves "Suite"; without a backslash the whole path is
    // taken.
    size_t const end = std::min(path.find('\\'), path.size());
    std::string_view const name = path.substr(0, end);
    path.remove_prefix(std::min(end + 1, path.size()));
    return name;
}

}

const RegistryKey* RegistryKey::Find(std::string_view path) const
{
    const RegistryKey* key = this;
    while (!path.empty()) {
        std::string_view const name = TakeName(path);
        // Leading, doubled and trailing backslashes are skipped, and an empty path finds this key
        // itself.
        if (name.empty())
            continue;
        auto const found = key->subkeys.find(name);
        if (found == key->subkeys.end())
            return nullptr;
        key = &found->second;
    }
    return key;
}

RegistryKey* RegistryKey::Find(std::string_view path)
{
    return const_cast<RegistryKey*>(std::as_const(*this).Find(path));
}

const RegistryValue* RegistryKey::Value(std::string_view name) const
{
    auto const found = values.find(name);
    return found == values.end() ? nullptr : &found->second;
}

RegistryKey& RegistryKey::Make(std::string_view path)
{
    RegistryKey* key = this;
    while (!path.empty()) {
        std::string_view const name = TakeName(path);
        if (!name.empty())
            key = &key->subkeys[std::string(name)];
    }
    return *key;
}

RegistryKey ReadRegistry(RegistryRoot root)
{
    RegistryKey tree = ReadSystemTree(root);
    Overlay(tree, ReadTree(UserConfigFolder() / kFiles[static_cast<int>(root)]));
    return tree;
}

bool ChangeRegistry(RegistryRoot root, const std::function<void(RegistryKey& tree)>& change)
{
    Path const file = UserConfigFolder() / kFiles[static_cast<int>(root)];
    if (!CreateFolders(file.parent_path()))
        return false;
    // Taken before the file is read and held until the return, so that no other change falls
    // between reading and writing. The callback must not change the same root again: it would wait
    // for this lock forever.
    Descriptor const lock = Lock(file);
    std::error_code error;
    auto const stored = ReadFile(file);
    // A file that is there but cannot be read must not be replaced by an empty one.
    if (!lock || (!stored && (std::filesystem::exists(file, error) || error)))
        return false;

    RegistryKey const system = ReadSystemTree(root);
    RegistryKey wanted = system;
    Overlay(wanted, Parse(stored.value_or("")));
    change(wanted);

    // Rebuilds the tree that a reader would get. If the system's file has A=1 and the callback
    // erases A, the difference is empty, A=1 comes back, and the change is refused.
    RegistryKey const own = Difference(wanted, system);
    RegistryKey result = system;
    Overlay(result, own);
    if (result != wanted)
        return false;
    std::string text;
    Append(text, own, "");
    // An unchanged file is not written again.
    return text == stored || ReplaceFileQuickly(file, text);
}

}
