#pragma once
// Late-bound calls: IDispatch, and the table from which a dual interface answers them.
//
// An interface that can be called by name says so with one table beside it:
//
//     struct ICounter : IDispatch {
//         static constexpr GUID Iid = "{...}"_guid;
//         using Base = IDispatch;
//         virtual HRESULT Add(int32_t amount) = 0;
//         virtual HRESULT get_Total(int32_t* total) = 0;
//     };
//     const com::DispatchTable& MembersOf(const ICounter*)
//     {
//         static const com::DispatchTable table {{
//             com::Method<&ICounter::Add>("Add", 1, {"amount"}),
//             com::PropertyGet<&ICounter::get_Total>("Total", 2),
//         }};
//         return table;
//     }
//
// A class then implements com::Dual<ICounter>, which answers the four methods of IDispatch.

#include "variant.h"

#include <initializer_list>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

using DISPID = int32_t;
inline constexpr DISPID DISPID_UNKNOWN = -1;
inline constexpr DISPID DISPID_PROPERTYPUT = -3;

inline constexpr HRESULT DISP_E_MEMBERNOTFOUND = Failure(0x80020003);
inline constexpr HRESULT DISP_E_TYPEMISMATCH = Failure(0x80020005);
inline constexpr HRESULT DISP_E_UNKNOWNNAME = Failure(0x80020006);
inline constexpr HRESULT DISP_E_NONAMEDARGS = Failure(0x80020007);
inline constexpr HRESULT DISP_E_BADVARTYPE = Failure(0x80020008);
inline constexpr HRESULT DISP_E_BADPARAMCOUNT = Failure(0x8002000E);

inline constexpr uint16_t DISPATCH_METHOD = 1;
inline constexpr uint16_t DISPATCH_PROPERTYGET = 2;
inline constexpr uint16_t DISPATCH_PROPERTYPUT = 4;

// The arguments lie last first.
struct DISPPARAMS {
    VARIANT* rgvarg = nullptr;
    DISPID* rgdispidNamedArgs = nullptr;
    uint32_t cArgs = 0;
    uint32_t cNamedArgs = 0;
};

struct ITypeInfo : IUnknown {
    static constexpr GUID Iid = "{00020401-0000-0000-C000-000000000046}"_guid;
    using Base = IUnknown;
};

struct IDispatch : IUnknown {
    static constexpr GUID Iid = "{00020400-0000-0000-C000-000000000046}"_guid;
    using Base = IUnknown;

    virtual HRESULT GetTypeInfoCount(uint32_t* count) = 0;
    virtual HRESULT GetTypeInfo(uint32_t index, uint32_t locale, ITypeInfo** info) = 0;
    virtual HRESULT GetIDsOfNames(
        const GUID& reserved, const char16_t* const* names, uint32_t count, uint32_t locale, DISPID* ids) = 0;
    virtual HRESULT Invoke(DISPID member, const GUID& reserved, uint32_t locale, uint16_t flags, DISPPARAMS* arguments,
        VARIANT* result, void* exception, uint32_t* bad_argument) = 0;
};

namespace com {

// The arguments of a call in their natural order, argument 0 first.
class Arguments {
public:
    explicit Arguments(const DISPPARAMS* packed) : packed_(packed) { }
    uint32_t Count() const { return packed_ ? packed_->cArgs : 0; }
    // Where the argument lies in the packed order, which is how a type mismatch is reported.
    uint32_t PackedPosition(uint32_t index) const { return Count() - 1 - index; }
    // An argument that was not given is empty.
    VARIANT operator[](uint32_t index) const
    {
        return index < Count() ? packed_->rgvarg[PackedPosition(index)] : VARIANT();
    }

private:
    const DISPPARAMS* packed_;
};

struct DispatchMember {
    std::string name;
    DISPID id;
    uint16_t flags;
    std::vector<std::string> parameters;
    HRESULT (*invoke)(void* object, const Arguments& arguments, VARIANT* result, uint32_t* bad_argument);
    // How many arguments the member takes besides those that it answers into.
    uint32_t inputs;
};

class DispatchTable {
public:
    // The base table serves the members that the interface inherits: they can be invoked, but not looked up by name.
    DispatchTable(std::vector<DispatchMember> members, const DispatchTable* base = nullptr)
        : members_(std::move(members))
        , base_(base)
    {
    }
    HRESULT GetIds(const char16_t* const* names, uint32_t count, DISPID* ids) const;
    const DispatchMember* Find(DISPID id, uint16_t flags) const;

private:
    std::vector<DispatchMember> members_;
    const DispatchTable* base_;
};

namespace detail {

// How a C++ type crosses as a VARIANT.
template <class T>
struct VariantConversion;

template <class T, VARTYPE Type, T VARIANT::* Field>
struct FieldConversion {
    static constexpr VARTYPE kType = Type;
    static T Take(const VARIANT& value) { return value.*Field; }
    static void Store(VARIANT& value, T given)
    {
        value.vt = Type;
        value.*Field = given;
    }
};
template <>
struct VariantConversion<int16_t> : FieldConversion<int16_t, VT_BOOL, &VARIANT::boolVal> { };
template <>
struct VariantConversion<uint16_t> : FieldConversion<uint16_t, VT_UI2, &VARIANT::uiVal> { };
template <>
struct VariantConversion<int32_t> : FieldConversion<int32_t, VT_I4, &VARIANT::lVal> { };
template <>
struct VariantConversion<double> : FieldConversion<double, VT_R8, &VARIANT::dblVal> { };
template <>
struct VariantConversion<BSTR> : FieldConversion<BSTR, VT_BSTR, &VARIANT::bstrVal> { };
template <>
struct VariantConversion<IUnknown*> : FieldConversion<IUnknown*, VT_UNKNOWN, &VARIANT::punkVal> { };
template <>
struct VariantConversion<VARIANT> {
    static constexpr VARTYPE kType = VT_VARIANT;
    static VARIANT Take(const VARIANT& value) { return value; }
    static void Store(VARIANT& value, const VARIANT& given) { value = given; }
};
template <std::derived_from<IUnknown> I>
    requires(!std::same_as<I, IUnknown>)
struct VariantConversion<I*> {
    static constexpr VARTYPE kType = VT_UNKNOWN;
    static void Store(VARIANT& value, I* given) { VariantConversion<IUnknown*>::Store(value, given); }
};

// One parameter of a call that is under way. An out parameter is answered into the argument that was passed by
// reference, or into the call's result.
template <class T>
struct Parameter {
    Variant converted;
    HRESULT Accept(const VARIANT& argument)
    {
        if constexpr (VariantConversion<T>::kType == VT_VARIANT)
            return VariantCopy(converted, argument);
        else
            return VariantChangeType(converted, argument, VariantConversion<T>::kType);
    }
    T Pass() { return VariantConversion<T>::Take(converted); }
    void Answer(VARIANT*) { }
    static constexpr bool kOut = false;
};

template <class T>
struct Parameter<T*> {
    T value{};
    void* place = nullptr;
    HRESULT Accept(const VARIANT& argument)
    {
        if (argument.vt != (VT_BYREF | VariantConversion<T>::kType))
            return DISP_E_TYPEMISMATCH;
        place = argument.byref;
        return S_OK;
    }
    T* Pass() { return place ? static_cast<T*>(place) : &value; }
    void Answer(VARIANT* result)
    {
        if (place)
            return;
        Variant answer;
        VariantConversion<T>::Store(answer, value);
        if (result)
            std::swap(*result, static_cast<VARIANT&>(answer));
    }
    static constexpr bool kOut = true;
};
// BSTR and interface pointers are values, not out parameters.
template <>
struct Parameter<BSTR> {
    Variant converted;
    HRESULT Accept(const VARIANT& argument) { return VariantChangeType(converted, argument, VT_BSTR); }
    BSTR Pass() { return converted.bstrVal; }
    void Answer(VARIANT*) { }
    static constexpr bool kOut = false;
};
template <>
struct Parameter<IUnknown*> {
    Variant converted;
    HRESULT Accept(const VARIANT& argument) { return VariantChangeType(converted, argument, VT_UNKNOWN); }
    IUnknown* Pass() { return converted.punkVal; }
    void Answer(VARIANT*) { }
    static constexpr bool kOut = false;
};

template <auto Function>
struct Call;

template <class I, class... Parameters, HRESULT (I::*Function)(Parameters...)>
struct Call<Function> {
    static constexpr uint32_t kInputs = (0 + ... + !Parameter<Parameters>::kOut);

    static HRESULT Invoke(void* object, const Arguments& arguments, VARIANT* result, uint32_t* bad_argument)
    {
        return Run(static_cast<I*>(object), arguments, result, bad_argument, std::index_sequence_for<Parameters...>());
    }

private:
    template <size_t... Index>
    static HRESULT Run(I* object, const Arguments& arguments, [[maybe_unused]] VARIANT* result, uint32_t* bad_argument,
        std::index_sequence<Index...>)
    {
        constexpr size_t kCount = sizeof...(Parameters);
        constexpr bool kOuts[] = {Parameter<Parameters>::kOut..., false};
        // The last out parameter may be left to the call's result.
        bool const answers = kCount > 0 && kOuts[kCount ? kCount - 1 : 0] && arguments.Count() + 1 == kCount;
        if (arguments.Count() != kCount && !answers)
            return DISP_E_BADPARAMCOUNT;

        std::tuple<Parameter<Parameters>...> parameters;
        HRESULT accepted = S_OK;
        [[maybe_unused]] auto accept = [&](auto& parameter, uint32_t index) {
            if (Failed(accepted) || index >= arguments.Count())
                return;
            if (Failed(parameter.Accept(arguments[index]))) {
                accepted = DISP_E_TYPEMISMATCH;
                if (bad_argument)
                    *bad_argument = arguments.PackedPosition(index);
            }
        };
        (accept(std::get<Index>(parameters), Index), ...);
        if (Failed(accepted))
            return accepted;

        HRESULT const outcome = (object->*Function)(std::get<Index>(parameters).Pass()...);
        (std::get<Index>(parameters).Answer(result), ...);
        return outcome;
    }
};

}

template <auto Function>
DispatchMember Method(std::string name, DISPID id, std::vector<std::string> parameters = {})
{
    using Call = detail::Call<Function>;
    return {std::move(name), id, DISPATCH_METHOD, std::move(parameters), &Call::Invoke, Call::kInputs};
}

template <auto Function>
DispatchMember PropertyGet(std::string name, DISPID id, std::vector<std::string> parameters = {})
{
    using Call = detail::Call<Function>;
    return {std::move(name), id, DISPATCH_PROPERTYGET, std::move(parameters), &Call::Invoke, Call::kInputs};
}

template <auto Function>
DispatchMember PropertyPut(std::string name, DISPID id, std::vector<std::string> parameters = {})
{
    using Call = detail::Call<Function>;
    return {std::move(name), id, DISPATCH_PROPERTYPUT, std::move(parameters), &Call::Invoke, Call::kInputs};
}

// Answers IDispatch for an interface with a table; MembersOf is found beside the interface.
template <class I>
struct Dual : I {
    HRESULT GetTypeInfoCount(uint32_t* count) override
    {
        if (!count)
            return E_POINTER;
        *count = 0;
        return S_OK;
    }
    HRESULT GetTypeInfo(uint32_t, uint32_t, ITypeInfo** info) override
    {
        if (info)
            *info = nullptr;
        return E_NOTIMPL;
    }
    HRESULT GetIDsOfNames(const GUID&, const char16_t* const* names, uint32_t count, uint32_t, DISPID* ids) override
    {
        return MembersOf(static_cast<const I*>(nullptr)).GetIds(names, count, ids);
    }
    HRESULT Invoke(DISPID id, const GUID&, uint32_t, uint16_t flags, DISPPARAMS* arguments, VARIANT* result, void*,
        uint32_t* bad_argument) override
    {
        const DispatchMember* member = MembersOf(static_cast<const I*>(nullptr)).Find(id, flags);
        if (!member)
            return DISP_E_MEMBERNOTFOUND;
        return member->invoke(static_cast<I*>(this), Arguments(arguments), result, bad_argument);
    }

protected:
    ~Dual() = default;
};

}
