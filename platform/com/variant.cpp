#include "variant.h"

#include "platform/base/numbers.h"

#include <cmath>
#include <limits>
#include <memory>

namespace {

constexpr int64_t kLargestArray = int64_t(1) << 31;

bool OwnsText(const VARIANT& value)
{
    return value.vt == VT_BSTR;
}
bool OwnsObject(const VARIANT& value)
{
    return value.vt == VT_UNKNOWN;
}
bool OwnsArray(const VARIANT& value)
{
    return (value.vt & VT_ARRAY) && !(value.vt & VT_BYREF);
}

// What a reference leads to, as a value that owns nothing.
VARIANT Dereferenced(const VARIANT& value)
{
    if (!(value.vt & VT_BYREF) || !value.byref)
        return value;
    VARIANT target;
    target.vt = value.vt & ~VT_BYREF;
    switch (target.vt) {
    case VT_BOOL:
    case VT_I2:
    case VT_UI2:
        target.iVal = *static_cast<int16_t*>(value.byref);
        break;
    case VT_I4:
    case VT_UI4:
    case VT_INT:
    case VT_UINT:
    case VT_R4:
        target.lVal = *static_cast<int32_t*>(value.byref);
        break;
    case VT_VARIANT:
        return *static_cast<VARIANT*>(value.byref);
    default:
        target.llVal = *static_cast<int64_t*>(value.byref);
    }
    return target;
}

bool IsReal(VARTYPE type)
{
    return type == VT_R4 || type == VT_R8;
}

std::optional<double> RealOf(const VARIANT& value)
{
    if (value.vt == VT_BSTR)
        return base::ParseDouble(com::ToUtf8(value.bstrVal));
    return value.vt == VT_R4 ? value.fltVal : value.dblVal;
}

std::optional<int64_t> IntegerOf(const VARIANT& value)
{
    switch (value.vt) {
    case VT_EMPTY:
        return 0;
    case VT_I2:
    case VT_BOOL:
        return value.iVal;
    case VT_UI1:
        return value.bVal;
    case VT_UI2:
        return value.uiVal;
    case VT_I4:
    case VT_INT:
        return value.lVal;
    case VT_UI4:
    case VT_UINT:
        return value.ulVal;
    case VT_I8:
        return value.llVal;
    case VT_UI8:
        if (value.ullVal > uint64_t(std::numeric_limits<int64_t>::max()))
            return std::nullopt;
        return value.llVal;
    case VT_R4:
    case VT_R8:
    case VT_BSTR: {
        auto const real = RealOf(value);
        if (!real || !(std::abs(*real) < 9e18))
            return std::nullopt;
        return std::llrint(*real);
    }
    default:
        return std::nullopt;
    }
}

template <class Int>
HRESULT Narrow(int64_t value, Int& place)
{
    if (value < int64_t(std::numeric_limits<Int>::min()) || value > int64_t(std::numeric_limits<Int>::max()))
        return E_INVALIDARG;
    place = static_cast<Int>(value);
    return S_OK;
}

HRESULT ToInteger(VARIANT& target, int64_t value)
{
    switch (target.vt) {
    case VT_BOOL:
        target.boolVal = ToVariantBool(value != 0);
        return S_OK;
    case VT_I2:
        return Narrow(value, target.iVal);
    case VT_UI1:
        return Narrow(value, target.bVal);
    case VT_UI2:
        return Narrow(value, target.uiVal);
    case VT_I4:
    case VT_INT:
        return Narrow(value, target.lVal);
    case VT_UI4:
    case VT_UINT:
        return Narrow(value, target.ulVal);
    case VT_I8:
        target.llVal = value;
        return S_OK;
    case VT_UI8:
        if (value < 0)
            return E_INVALIDARG;
        target.llVal = value;
        return S_OK;
    default:
        return E_INVALIDARG;
    }
}

HRESULT ToText(VARIANT& target, const VARIANT& source)
{
    std::string text;
    if (IsReal(source.vt)) {
        text = base::ToText(*RealOf(source));
    } else if (source.vt == VT_UI8) {
        text = std::to_string(source.ullVal);
    } else {
        auto const value = IntegerOf(source);
        if (!value)
            return E_INVALIDARG;
        text = source.vt == VT_EMPTY ? "" : base::ToText(*value);
    }
    target.bstrVal = com::NewBstr(text);
    return S_OK;
}

HRESULT ToReal(VARIANT& target, const VARIANT& source)
{
    std::optional<double> real;
    if (IsReal(source.vt) || source.vt == VT_BSTR)
        real = RealOf(source);
    else if (auto const integer = IntegerOf(source))
        real = static_cast<double>(*integer);
    if (!real)
        return E_INVALIDARG;
    if (target.vt == VT_R4)
        target.fltVal = static_cast<float>(*real);
    else
        target.dblVal = *real;
    return S_OK;
}

}

SAFEARRAY* SafeArrayCreate(VARTYPE type, std::vector<int32_t> extents)
{
    int64_t count = 1;
    for (int32_t extent : extents) {
        if (extent < 0 || (extent > 0 && count > kLargestArray / extent))
            return nullptr;
        count *= extent;
    }
    auto array = std::make_unique<SAFEARRAY>();
    array->type = type;
    array->extents = std::move(extents);
    if (type == VT_UNKNOWN)
        array->objects.resize(count);
    else if (type == VT_UI1)
        array->bytes.resize(count);
    else
        return nullptr;
    return array.release();
}

void SafeArrayDestroy(SAFEARRAY* array)
{
    delete array;
}

void VariantClear(VARIANT& value)
{
    if (OwnsText(value))
        SysFreeString(value.bstrVal);
    else if (OwnsObject(value) && value.punkVal)
        value.punkVal->Release();
    else if (OwnsArray(value))
        SafeArrayDestroy(value.parray);
    value = VARIANT();
}

HRESULT VariantCopy(VARIANT& target, const VARIANT& source)
{
    if (&target == &source)
        return S_OK;
    VARIANT copy = source;
    if (OwnsText(source))
        copy.bstrVal = source.bstrVal ? SysAllocString(com::View(source.bstrVal)) : nullptr;
    else if (OwnsObject(source) && source.punkVal)
        source.punkVal->AddRef();
    else if (OwnsArray(source) && source.parray)
        copy.parray = new SAFEARRAY(*source.parray);
    VariantClear(target);
    target = copy;
    return S_OK;
}

HRESULT VariantChangeType(VARIANT& target, const VARIANT& source, VARTYPE type)
{
    VARIANT const value = Dereferenced(source);
    com::Variant changed;
    HRESULT result = S_OK;
    if (value.vt == type) {
        result = VariantCopy(changed, value);
    } else {
        VARIANT made;
        made.vt = type;
        if (type == VT_BSTR)
            result = ToText(made, value);
        else if (IsReal(type))
            result = ToReal(made, value);
        else if (auto const integer = IntegerOf(value))
            result = ToInteger(made, *integer);
        else
            result = E_INVALIDARG;
        if (Failed(result))
            return result;
        static_cast<VARIANT&>(changed) = made;
    }
    std::swap(target, static_cast<VARIANT&>(changed));
    return result;
}

namespace com {

namespace {

template <class Set>
Variant Make(VARTYPE type, Set set)
{
    Variant value;
    value.vt = type;
    set(value);
    return value;
}

}

Variant Variant::Bool(bool value)
{
    return Make(VT_BOOL, [&](VARIANT& v) { v.boolVal = ToVariantBool(value); });
}
Variant Variant::Int(int32_t value)
{
    return Make(VT_I4, [&](VARIANT& v) { v.lVal = value; });
}
Variant Variant::Double(double value)
{
    return Make(VT_R8, [&](VARIANT& v) { v.dblVal = value; });
}
Variant Variant::Text(std::string_view utf8)
{
    return Make(VT_BSTR, [&](VARIANT& v) { v.bstrVal = NewBstr(utf8); });
}
Variant Variant::Object(ComPtr<IUnknown> object)
{
    return Make(VT_UNKNOWN, [&](VARIANT& v) { v.punkVal = object.Detach(); });
}
Variant Variant::Array(SAFEARRAY* owned)
{
    return Make(VT_ARRAY | (owned ? owned->type : VT_UNKNOWN), [&](VARIANT& v) { v.parray = owned; });
}
Variant Variant::BoolByRef(VARIANT_BOOL* place)
{
    return Make(VT_BYREF | VT_BOOL, [&](VARIANT& v) { v.pboolVal = place; });
}

std::optional<int32_t> Variant::AsInt() const
{
    Variant value;
    if (Failed(VariantChangeType(value, *this, VT_I4)))
        return std::nullopt;
    return value.lVal;
}

std::optional<double> Variant::AsDouble() const
{
    Variant value;
    if (Failed(VariantChangeType(value, *this, VT_R8)))
        return std::nullopt;
    return value.dblVal;
}

std::optional<bool> Variant::AsBool() const
{
    Variant value;
    if (Failed(VariantChangeType(value, *this, VT_BOOL)))
        return std::nullopt;
    return value.boolVal != 0;
}

std::optional<std::string> Variant::AsText() const
{
    Variant value;
    if (Failed(VariantChangeType(value, *this, VT_BSTR)))
        return std::nullopt;
    return ToUtf8(value.bstrVal);
}

ComPtr<IUnknown> Variant::AsObject() const
{
    return vt == VT_UNKNOWN ? punkVal : nullptr;
}

}
