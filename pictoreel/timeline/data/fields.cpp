/*
 * Reads an attribute into a variable, with the variable's present value as the fallback for one
 * that yields no number.
 */
#include "fields.h"

#include "platform/base/numbers.h"

namespace TimeLineEditing {

void LoadField::operator()(const char* name, double& value) const
{
    std::string const text = XML::GetStringAttribute(node_, name, {});
    std::string_view rest = text;
    value = base::TakeNumber<double>(rest).value_or(value);
}

void LoadField::operator()(const char* name, int32_t& value) const
{
    value = XML::GetIntAttribute(node_, name, value);
}

void LoadField::operator()(const char* name, uint8_t& value) const
{
    // Numbers outside 0 to 255 wrap around, so 258 is stored as 2.
    value = static_cast<uint8_t>(XML::GetIntAttribute(node_, name, value));
}

void LoadField::operator()(const char* name, bool& value) const
{
    value = XML::GetIntAttribute(node_, name, value) != 0;
}

}
