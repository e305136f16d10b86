#pragma once
// VARIANT, the value of any type that crosses dispatch interfaces, and SAFEARRAY, the array it may hold.

#include "bstr.h"
#include "unknown.h"

#include <cstdint>
#include <optional>
#include <vector>

using VARTYPE = uint16_t;
inline constexpr VARTYPE VT_EMPTY = 0;
inline constexpr VARTYPE VT_I2 = 2;
inline constexpr VARTYPE VT_I4 = 3;
inline constexpr VARTYPE VT_R4 = 4;
inline constexpr VARTYPE VT_R8 = 5;
inline constexpr VARTYPE VT_BSTR = 8;
inline constexpr VARTYPE VT_BOOL = 11;
inline constexpr VARTYPE VT_VARIANT = 12;
inline constexpr VARTYPE VT_UNKNOWN = 13;
inline constexpr VARTYPE VT_UI1 = 17;
inline constexpr VARTYPE VT_UI2 = 18;
inline constexpr VARTYPE VT_UI4 = 19;
inline constexpr VARTYPE VT_I8 = 20;
inline constexpr VARTYPE VT_UI8 = 21;
inline constexpr VARTYPE VT_INT = 22;
inline constexpr VARTYPE VT_UINT = 23;
inline constexpr VARTYPE VT_ARRAY = 0x2000;
inline constexpr VARTYPE VT_BYREF = 0x4000;

struct IDispatch;

// An array of bytes or of objects with one or more dimensions, all counted from 0; the first dimension varies fastest.
struct SAFEARRAY {
    VARTYPE type = VT_UI1;
    std::vector<int32_t> extents;
    std::vector<uint8_t> bytes;
    std::vector<ComPtr<IUnknown>> objects;
};

// Null when an extent is negative or the array would be absurdly large.
SAFEARRAY* SafeArrayCreate(VARTYPE type, std::vector<int32_t> extents);
void SafeArrayDestroy(SAFEARRAY* array);

struct VARIANT {
    VARTYPE vt = VT_EMPTY;
    union {
        int64_t llVal = 0;
        uint64_t ullVal;
        int32_t lVal;
        uint32_t ulVal;
        int16_t iVal;
        uint16_t uiVal;
        uint8_t bVal;
        VARIANT_BOOL boolVal;
        float fltVal;
        double dblVal;
        BSTR bstrVal;
        IUnknown* punkVal;
        SAFEARRAY* parray;
        void* byref;
        VARIANT_BOOL* pboolVal;
    };
};

// Frees what the value owns and leaves it empty. A value by reference owns nothing.
void VariantClear(VARIANT& value);
HRESULT VariantCopy(VARIANT& target, const VARIANT& source);
// Reads through a reference first. Texts turn into numbers only as a whole; truth turns into -1 and 0.
HRESULT VariantChangeType(VARIANT& target, const VARIANT& source, VARTYPE type);

namespace com {

// Owns a VARIANT.
class Variant : public VARIANT {
public:
    Variant() = default;
    explicit Variant(const VARIANT& value) { VariantCopy(*this, value); }
    Variant(const Variant& other) : Variant(static_cast<const VARIANT&>(other)) { }
    Variant(Variant&& other) noexcept : VARIANT(std::exchange(static_cast<VARIANT&>(other), VARIANT())) { }
    ~Variant() { VariantClear(*this); }
    Variant& operator=(Variant other) noexcept
    {
        std::swap(static_cast<VARIANT&>(*this), static_cast<VARIANT&>(other));
        return *this;
    }

    static Variant Bool(bool value);
    static Variant Int(int32_t value);
    static Variant Double(double value);
    static Variant Text(std::string_view utf8);
    static Variant Object(ComPtr<IUnknown> object);
    static Variant Array(SAFEARRAY* owned);
    // The receiver may answer into the caller's boolean.
    static Variant BoolByRef(VARIANT_BOOL* place);

    // The value as another type, or nothing when it is not one.
    std::optional<int32_t> AsInt() const;
    std::optional<double> AsDouble() const;
    std::optional<bool> AsBool() const;
    std::optional<std::string> AsText() const;
    ComPtr<IUnknown> AsObject() const;
};

}
