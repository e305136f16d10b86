/*
 * Keeps one effect's time span, fades, mask and named parameters, and moves them to and from XML.
 * Parameters enter through SetProperty, from callers and from a project alike, so the same checks
 * hold for both. Loading empties the parameters and the mask and refills them inside the outer
 * change, so receivers see nested EffectChange pairs.
 */
#include "effect.h"

#include "fields.h"
#include "platform/base/numbers.h"

#include <algorithm>
#include <cfloat>
#include <cmath>

namespace TimeLineEditing {
namespace {

// Far more than any transform has; a project that says otherwise was not written by us.
constexpr int kMostProperties = 1000;

// What a text of the given VARIANT type says; empty for types that are never saved.
com::Variant ReadValue(int32_t type, const std::string& text)
{
    com::Variant value;
    value.vt = static_cast<VARTYPE>(type);
    // The switch looks at the full number, not at the 16 bits kept in `vt`. A type of 65544 is cut
    // to 8, which is VT_BSTR, but still lands in the default branch and comes out empty.
    switch (type) {
    case VT_I2:
    case VT_BOOL:
    case VT_UI2:
        // The three types share 16 bits of the union. For VT_UI2 the text 65535 is stored as -1,
        // which has the same bits.
        value.iVal = static_cast<int16_t>(base::ReadInt(text));
        break;
    case VT_I4:
    case VT_INT:
        value.lVal = base::ReadInt(text);
        break;
    case VT_UI4:
    case VT_UINT:
        value.ulVal = static_cast<uint32_t>(base::ReadInt64(text));
        break;
    case VT_I8:
        value.llVal = base::ReadInt64(text);
        break;
    case VT_UI8: {
        std::string_view rest = text;
        value.ullVal = base::TakeNumber<uint64_t>(rest).value_or(0);
        break;
    }
    case VT_R4:
        // Clamping comes before the cast, since a double outside float's range has no defined
        // conversion; 1e300 becomes FLT_MAX.
        value.fltVal = static_cast<float>(std::clamp<double>(base::ReadDouble(text), -FLT_MAX, FLT_MAX));
        break;
    case VT_R8:
        value.dblVal = base::ReadDouble(text);
        break;
    case VT_BSTR:
        value.bstrVal = com::NewBstr(text);
        break;
    default:
        value.vt = VT_EMPTY;
    }
    return value;
}

bool CanBeSaved(const VARIANT& value)
{
    switch (value.vt) {
    case VT_R4:
        return std::isfinite(value.fltVal);
    case VT_R8:
        return std::isfinite(value.dblVal);
    case VT_EMPTY:
        return true;
    default:
        // Asks ReadValue with an empty text whether it knows the type, so the list of types stands
        // in one place.
        return ReadValue(value.vt, {}).vt != VT_EMPTY;
    }
}

bool CanBeSaved(const std::string& name)
{
    return name != tags::varianttype && !XML::XMLDocumentWrapper::CreateNode(name).IsNull();
}

}

Effect::Effect(TimeLineObject* effect_list) : DataPart(effect_list, &ITimeLineEventsReceiver::EffectChange) { }

void Effect::SetId(int32_t id)
{
    AnnounceChange([&] { id_ = id; });
}

void Effect::SetEnabled(bool enabled)
{
    AnnounceChange([&] { enabled_ = enabled; });
}

void Effect::SetFades(double fadein, double fadeout)
{
    AnnounceChange([&] {
        fadein_ = fadein;
        fadeout_ = fadeout;
    });
}

void Effect::NarrowTo(double begin, double end)
{
    AnnounceChange([&] {
        // An effect that reached the old edge is stretched to the new one, and its fade keeps its
        // length. With begin -1, end 1 and a fade-in from 0 to 0.2, the fade moves to -1 and -0.8,
        // then rescales to 0 and 0.1. The fade must move before begin_ is overwritten.
        if (begin < begin_ && begin_ <= 0) {
            fadein_ = begin + (fadein_ - begin_);
            begin_ = begin;
        }
        if (end > end_ && end_ >= 1) {
            fadeout_ = end - (end_ - fadeout_);
            end_ = end;
        }
        // Turns fractions of the old clip into fractions of the new, so `begin` and `end` must
        // differ. Cutting to 0.25 and 0.75 turns an effect from 0 to 1 into one from -0.5 to 1.5.
        for (double* const time : {&begin_, &end_, &fadein_, &fadeout_})
            *time = (*time - begin) / (end - begin);
    });
}

void Effect::StayWithinClip()
{
    AnnounceChange([&] {
        if (begin_ < 0)
            begin_ = fadein_ = 0;
        if (end_ > 1)
            end_ = fadeout_ = 1;
        fadein_ = std::min(fadein_, 1.0);
        fadeout_ = std::max(fadeout_, 0.0);
    });
}

bool Effect::GetPropertyName(int index, std::string& name) const
{
    if (!properties_.CheckIndex(index))
        return false;
    name = properties_[index].first;
    return true;
}

bool Effect::GetPropertyValue(int index, com::Variant& value) const
{
    if (!properties_.CheckIndex(index))
        return false;
    value = properties_[index].second;
    return true;
}

bool Effect::GetProperty(const std::string& name, com::Variant& value) const
{
    int const index = properties_.FindKey(name);
    return index >= 0 && GetPropertyValue(index, value);
}

bool Effect::SetProperty(const std::string& name, const VARIANT& value)
{
    // At the limit a new name is refused, but a known one can still get a new value.
    if (!CanBeSaved(name) || !CanBeSaved(value) ||
        (GetPropertyCount() >= kMostProperties && properties_.FindKey(name) < 0))
        return false;
    AnnounceChange([&] {
        com::Variant copy(value);
        // Removing before adding puts a name that is set again at the end.
        properties_.Remove(name);
        properties_.Add(name, std::move(copy));
    });
    return true;
}

void Effect::ClearProperties()
{
    AnnounceChange([&] { properties_.RemoveAll(); });
}

template <class Self, class Field>
void Effect::Fields(Self& self, Field field)
{
    field(tags::id, self.id_);
    field(tags::begin, self.begin_);
    field(tags::end, self.end_);
    field(tags::fadein, self.fadein_);
    field(tags::fadeout, self.fadeout_);
    field(tags::enabled, self.enabled_);
}

void Effect::SaveContent(XML::XMLNodeWrapper node) const
{
    Fields(*this, SaveField(node));
    XML::XMLNodeWrapper properties = node.AddChild(tags::Properties);
    for (auto& [name, value] : properties_) {
        XML::XMLNodeWrapper property = properties.AddChild(tags::Property);
        // The type must be written before the value, as LoadProperty reads the two attributes by
        // position.
        property.SetAttribute(tags::varianttype, int32_t(value.vt));
        property.SetAttribute(name, static_cast<const VARIANT&>(value));
    }
    mask_.SaveState(node.AddChild(tags::Mask));
}

void Effect::ResetLists()
{
    ClearProperties();
    mask_.Reset();
}

void Effect::LoadContent(const XML::XMLNodeWrapper& node)
{
    Fields(*this, LoadField(node));
    for (auto& property : node.GetChildByName(tags::Properties).GetChildElements())
        LoadProperty(property);
    mask_.LoadState(node.GetChildByName(tags::Mask));
}

// The type stands first, then the value under the property's name.
void Effect::LoadProperty(const XML::XMLNodeWrapper& node)
{
    std::string type, name, value;
    if (node.GetAttributeCount() == 2 && node.GetAttributeValue(0, type) && node.GetAttributeName(1, name) &&
        node.GetAttributeValue(1, value))
        SetProperty(name, ReadValue(base::ReadInt(type), value));
}

}
