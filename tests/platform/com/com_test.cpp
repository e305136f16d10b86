/*
 * Defines a small counter with a dispatch table and an event source, then reaches it the ways a
 * COM client can: by number, by name, through events and as part of another object. A late call
 * goes through Invoke, which converts the arguments and calls the method listed in the table. Add
 * changes the total first and then asks the connected sinks, whose answer decides its result.
 */
#include "platform/com/events.h"
#include "platform/com/server.h"

#include <gmock/gmock.h>

namespace {

struct ICounter : IDispatch {
    static constexpr GUID Iid = "{5B0C1A46-62C9-4B0E-9D2B-0A0F4F1F0001}"_guid;
    using Base = IDispatch;
    virtual HRESULT Add(int32_t amount) = 0;
    virtual HRESULT get_Total(int32_t* total) = 0;
    virtual HRESULT put_Total(int32_t total) = 0;
    virtual HRESULT Describe(BSTR prefix, BSTR* text) = 0;
};

// The parameter only picks the overload for an interface and is not read. The table is built once,
// on the first call.
const com::DispatchTable& MembersOf(const ICounter*)
{
    // Reading and writing Total share number 2; the flags of the call tell them apart.
    static const com::DispatchTable table{{
        com::Method<&ICounter::Add>("Add", 1, {"Amount"}),
        com::PropertyGet<&ICounter::get_Total>("Total", 2),
        com::PropertyPut<&ICounter::put_Total>("Total", 2),
        com::Method<&ICounter::Describe>("Describe", 3, {"Prefix", "Text"}),
    }};
    return table;
}

struct CounterEvents {
    static constexpr GUID Iid = "{5B0C1A46-62C9-4B0E-9D2B-0A0F4F1F0002}"_guid;
};

class Counter : public com::Object<com::Dual<ICounter>, com::EventSource<CounterEvents>> {
public:
    HRESULT Add(int32_t amount) override
    {
        // The total changes before the sinks are asked, so a cancel is reported with S_FALSE but
        // not undone.
        total_ += amount;
        // Sinks write their answer straight into this local, so the pointer is good only while
        // Fire runs.
        VARIANT_BOOL cancel = VARIANT_FALSE;
        Fire(1, {com::Variant::Int(total_), com::Variant::BoolByRef(&cancel)});
        return cancel ? S_FALSE : S_OK;
    }
    HRESULT get_Total(int32_t* total) override
    {
        *total = total_;
        return S_OK;
    }
    HRESULT put_Total(int32_t total) override
    {
        total_ = total;
        return S_OK;
    }
    HRESULT Describe(BSTR prefix, BSTR* text) override
    {
        *text = com::NewBstr(com::ToUtf8(prefix) + std::to_string(total_));
        return S_OK;
    }

private:
    int32_t total_ = 0;
};

constexpr GUID kCounter = "{5B0C1A46-62C9-4B0E-9D2B-0A0F4F1F0003}"_guid;

HRESULT Invoke(ICounter& counter, DISPID id, uint16_t flags, std::vector<com::Variant> arguments, VARIANT* result,
    uint32_t* bad = nullptr)
{
    // Arguments travel in reverse order in DISPPARAMS, the last one first.
    std::vector<VARIANT> packed(arguments.rbegin(), arguments.rend());
    DISPPARAMS parameters{packed.data(), nullptr, static_cast<uint32_t>(packed.size()), 0};
    return counter.Invoke(id, GUID(), 0, flags, &parameters, result, nullptr, bad);
}

}

TEST(Com, ALateCallReachesTheMethodWithConvertedArguments)
{
    auto const counter = com::Make<Counter>();
    // The text "40" is converted to the integer that Add expects.
    EXPECT_EQ(Invoke(*counter, 1, DISPATCH_METHOD, {com::Variant::Text("40")}, nullptr), S_OK);

    com::Variant result;
    EXPECT_EQ(Invoke(*counter, 2, DISPATCH_PROPERTYGET, {}, &result), S_OK);
    EXPECT_EQ(result.AsInt(), 40);
    // Only the prefix is passed. The pointer at the end of Describe is filled by the call and
    // comes back as the result.
    EXPECT_EQ(Invoke(*counter, 3, DISPATCH_METHOD, {com::Variant::Text("n=")}, &result), S_OK);
    EXPECT_EQ(result.AsText(), "n=40");

    // The odd start value shows that the place of the bad argument is really written.
    uint32_t bad = 99;
    EXPECT_EQ(Invoke(*counter, 1, DISPATCH_METHOD, {com::Variant::Text("x")}, nullptr, &bad), DISP_E_TYPEMISMATCH);
    EXPECT_EQ(bad, 0u);
    EXPECT_EQ(Invoke(*counter, 1, DISPATCH_METHOD, {}, nullptr), DISP_E_BADPARAMCOUNT);
    EXPECT_EQ(Invoke(*counter, 9, DISPATCH_METHOD, {}, nullptr), DISP_E_MEMBERNOTFOUND);
}

TEST(Com, NamesAreFoundWithoutRegardToCase)
{
    auto const counter = com::Make<Counter>();
    // Accessor names with "get_" work as well, and a parameter's name gives its position, here 0.
    // An unknown name gives DISPID_UNKNOWN along with the error.
    struct {
        const char16_t* name;
        DISPID expected;
    } const cases[] = {{u"add", 1}, {u"GET_total", 2}, {u"Total", 2}, {u"amount", 0}, {u"Subtract", DISPID_UNKNOWN}};
    for (auto& c : cases) {
        DISPID id = 77;
        HRESULT const result = counter->GetIDsOfNames(GUID(), &c.name, 1, 0, &id);
        EXPECT_EQ(id, c.expected);
        EXPECT_EQ(result, c.expected == DISPID_UNKNOWN ? DISP_E_UNKNOWNNAME : S_OK);
    }
}

TEST(Com, SinksAreCalledInOrderAndMayAnswer)
{
    auto const counter = com::Make<Counter>();
    std::vector<int> heard;
    // The sinks refer to the first connection, so both are declared before the function that makes
    // them.
    com::Connection first, second;
    auto sink = [&](int number) {
        return com::Make<com::FunctionSink<CounterEvents>>([&, number](DISPID, const com::Arguments& arguments) {
            // The sink's number and the total are packed into one figure: 205 is sink 2 hearing a
            // total of 5.
            heard.push_back(number * 100 + arguments[0].lVal);
            *arguments[1].pboolVal = ToVariantBool(number == 2);
            first.Disconnect(); // leaving during an event is allowed
            return S_OK;
        });
    };
    first = com::Connection(counter->Identity(), CounterEvents::Iid, sink(1)->Identity());
    second = com::Connection(counter->Identity(), CounterEvents::Iid, sink(2)->Identity());

    // Sink 1 answers false and sink 2 then true, and the last answer stands. Sink 1 leaves during
    // this event, so the second Add is heard by sink 2 alone.
    EXPECT_EQ(counter->Add(5), S_FALSE);
    EXPECT_EQ(counter->Add(1), S_FALSE);
    EXPECT_THAT(heard, testing::ElementsAre(105, 205, 206));
}

TEST(Com, AnInnerObjectAnswersAsItsOuterOne)
{
    struct Outer : com::Object<IPropertyNotifySink> {
        HRESULT OnChanged(DISPID) override { return S_OK; }
        HRESULT OnRequestEdit(DISPID) override { return S_OK; }
        void* Find(const GUID& iid) override
        {
            // Own interfaces come first; the inner object is asked only for what is left, so the
            // identity stays that of the outer one.
            if (void* own = Object::Find(iid))
                return own;
            void* found = nullptr;
            // QueryInterface has already counted a reference, and for an inner object that count
            // lands on the outer one.
            if (Succeeded(inner->QueryInterface(iid, &found)))
                Release(); // the caller counts the reference once
            return found;
        }
        ComPtr<IUnknown> inner;
    };
    static com::ServerModule module("Test", GUID(), {com::Serve<Counter>(kCounter, "Counter")});
    com::AddBuiltinClasses(module);

    auto outer = com::Make<Outer>();
    // An object made as part of another may be asked only for IUnknown at first, so that the outer
    // one gets hold of its real lifetime.
    EXPECT_EQ(CoCreateInstance(kCounter, outer.Get(), ICounter::Iid, reinterpret_cast<void**>(outer->inner.Out())),
        CLASS_E_NOAGGREGATION);
    ASSERT_EQ(
        CoCreateInstance(kCounter, outer.Get(), IUnknown::Iid, reinterpret_cast<void**>(outer->inner.Out())), S_OK);
    EXPECT_EQ(module.CanUnloadNow(), S_FALSE);

    auto counter = com::Query<ICounter>(outer.Get());
    ASSERT_TRUE(counter);
    EXPECT_TRUE(com::IsSameObject(counter.Get(), outer.Get()));
    // This reference counts on the outer object and would keep both alive, and the module in use,
    // if it were still held below.
    counter.Reset();
    outer.Reset();
    EXPECT_EQ(module.CanUnloadNow(), S_OK);
}

TEST(Com, ValuesChangeTypeOrSaySo)
{
    EXPECT_EQ(com::Variant::Double(0.1).AsText(), "0.1");
    // True is -1 in a VARIANT_BOOL, and it keeps that value as text and as a number.
    EXPECT_EQ(com::Variant::Bool(true).AsText(), "-1");
    // A number that does not fit into 32 bits gives nothing instead of a clipped value.
    EXPECT_EQ(com::Variant::Double(1e12).AsInt(), std::nullopt);
    EXPECT_EQ(com::Variant::Text("1,5").AsDouble(), std::nullopt);
    VARIANT_BOOL place = VARIANT_TRUE;
    EXPECT_EQ(com::Variant::BoolByRef(&place).AsInt(), -1);
}
