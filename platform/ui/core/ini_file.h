#pragma once
// Sections of keys and values, as skins and languages are stored. Sections and keys keep their order; their letters may
// be in either case when they are asked for.

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace ui {

class TIniFile {
public:
    static TIniFile Parse(std::string_view text);
    std::string ToText() const;

    std::optional<std::string> Find(std::string_view section, std::string_view key) const;
    std::string Read(std::string_view section, std::string_view key, std::string_view missing = "") const;
    // A value that is no number counts as missing.
    int32_t ReadInteger(std::string_view section, std::string_view key, int32_t missing) const;

    void Write(std::string_view section, std::string_view key, std::string_view value);
    void WriteInteger(std::string_view section, std::string_view key, int32_t value);
    void EraseSection(std::string_view section);

    using Values = std::vector<std::pair<std::string, std::string>>;
    const Values& Section(std::string_view section) const;

private:
    Values& Make(std::string_view section);

    std::vector<std::pair<std::string, Values>> sections_;
};

}
