#include "fields.h"

#include "platform/base/numbers.h"

namespace TimeLineEditing {
namespace {

template <class T>
std::optional<T> ReadNumber(const XML::XMLNodeWrapper& node, const char* name)
{
    std::string text;
    if (!node.GetAttribute(name, text))
        return std::nullopt;
    std::string_view rest = text;
    return base::TakeNumber<T>(rest);
}

}

void LoadField::operator()(const char* name, double& value) const
{
    value = ReadNumber<double>(node_, name).value_or(value);
}

void LoadField::operator()(const char* name, int32_t& value) const
{
    value = ReadNumber<int32_t>(node_, name).value_or(value);
}

void LoadField::operator()(const char* name, uint8_t& value) const
{
    value = static_cast<uint8_t>(ReadNumber<int32_t>(node_, name).value_or(value));
}

void LoadField::operator()(const char* name, bool& value) const
{
    value = ReadNumber<int32_t>(node_, name).value_or(value) != 0;
}

}
