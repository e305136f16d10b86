#pragma once
// Events: a source fires them through its connection points to every sink that is connected.

#include "dispatch.h"
#include "object.h"

#include <functional>
#include <initializer_list>
#include <mutex>
#include <vector>

struct IConnectionPoint;

struct IConnectionPointContainer : IUnknown {
    static constexpr GUID Iid = "{B196B284-BAB4-101A-B69C-00AA00341D07}"_guid;
    using Base = IUnknown;
    virtual HRESULT FindConnectionPoint(const GUID& events, IConnectionPoint** point) = 0;
};

struct IConnectionPoint : IUnknown {
    static constexpr GUID Iid = "{B196B286-BAB4-101A-B69C-00AA00341D07}"_guid;
    using Base = IUnknown;
    virtual HRESULT GetConnectionInterface(GUID* events) = 0;
    virtual HRESULT GetConnectionPointContainer(IConnectionPointContainer** container) = 0;
    // The cookie, never 0, ends the connection.
    virtual HRESULT Advise(IUnknown* sink, uint32_t* cookie) = 0;
    virtual HRESULT Unadvise(uint32_t cookie) = 0;
};

struct IPropertyNotifySink : IUnknown {
    static constexpr GUID Iid = "{9BFBBC02-EFF1-101A-84ED-00AA00341D07}"_guid;
    using Base = IUnknown;
    virtual HRESULT OnChanged(DISPID property) = 0;
    virtual HRESULT OnRequestEdit(DISPID property) = 0;
};

struct IProvideClassInfo : IUnknown {
    static constexpr GUID Iid = "{B196B283-BAB4-101A-B69C-00AA00341D07}"_guid;
    using Base = IUnknown;
    virtual HRESULT GetClassInfo(ITypeInfo** info) = 0;
};

struct IProvideClassInfo2 : IProvideClassInfo {
    static constexpr GUID Iid = "{A6BC3AC0-DBAA-11CE-9DE3-00AA004BB851}"_guid;
    using Base = IProvideClassInfo;
    // Kind 1 asks for the default event interface.
    virtual HRESULT GetGUID(uint32_t kind, GUID* guid) = 0;
};

namespace com {

// One connection point. It lives inside its source and shares the source's references.
class ConnectionPoint final : public IConnectionPoint {
public:
    ConnectionPoint(IConnectionPointContainer& source, const GUID& events) : source_(source), events_(events) { }

    HRESULT QueryInterface(const GUID& iid, void** object) override;
    uint32_t AddRef() override { return source_.AddRef(); }
    uint32_t Release() override { return source_.Release(); }
    HRESULT GetConnectionInterface(GUID* events) override;
    HRESULT GetConnectionPointContainer(IConnectionPointContainer** container) override;
    HRESULT Advise(IUnknown* sink, uint32_t* cookie) override;
    HRESULT Unadvise(uint32_t cookie) override;

    const GUID& Events() const { return events_; }
    // Calls every sink that is connected now, in the order in which they connected; the arguments stand in their
    // natural order. The answer is the last failure, else S_OK.
    HRESULT Fire(DISPID event, std::vector<Variant> arguments);

private:
    struct Connected {
        uint32_t cookie;
        ComPtr<IUnknown> sink;
    };

    IConnectionPointContainer& source_;
    GUID const events_;
    std::mutex mutex_;
    std::vector<Connected> connected_;
    uint32_t last_cookie_ = 0;
};

// Put among a class's interfaces, makes it a source of the events E, a struct that names their Iid.
template <class E>
class EventSource : public IConnectionPointContainer {
public:
    HRESULT FindConnectionPoint(const GUID& events, IConnectionPoint** point) override
    {
        if (!point)
            return E_POINTER;
        ConnectionPoint* const found = events == E::Iid ? &events_
            : events == IPropertyNotifySink::Iid        ? &properties_
                                                        : nullptr;
        *point = ComPtr<IConnectionPoint>(found).Detach();
        return found ? S_OK : CONNECT_E_NOCONNECTION;
    }

protected:
    ~EventSource() = default;
    HRESULT Fire(DISPID event, std::vector<Variant> arguments = {})
    {
        return events_.Fire(event, std::move(arguments));
    }

private:
    ConnectionPoint events_{*this, E::Iid};
    ConnectionPoint properties_{*this, IPropertyNotifySink::Iid};
};

// Put among the interfaces of a class without events.
class ClassInfo : public IProvideClassInfo {
public:
    HRESULT GetClassInfo(ITypeInfo** info) override
    {
        if (info)
            *info = nullptr;
        return E_NOTIMPL;
    }

protected:
    ~ClassInfo() = default;
};

// Put among a class's interfaces, tells which events are its default ones.
template <class E>
class EventClassInfo : public IProvideClassInfo2 {
public:
    HRESULT GetClassInfo(ITypeInfo** info) override
    {
        if (info)
            *info = nullptr;
        return E_NOTIMPL;
    }
    HRESULT GetGUID(uint32_t kind, GUID* guid) override
    {
        if (!guid)
            return E_POINTER;
        *guid = kind == 1 ? E::Iid : GUID();
        return kind == 1 ? S_OK : E_INVALIDARG;
    }

protected:
    ~EventClassInfo() = default;
};

// The interface of a sink for the events E.
template <class E>
struct SinkInterface : IDispatch {
    static constexpr GUID Iid = E::Iid;
    using Base = IDispatch;
};

// Receives the events E through one function.
template <class E>
class EventSink : public Object<SinkInterface<E>> {
public:
    HRESULT GetTypeInfoCount(uint32_t*) override { return E_NOTIMPL; }
    HRESULT GetTypeInfo(uint32_t, uint32_t, ITypeInfo**) override { return E_NOTIMPL; }
    HRESULT GetIDsOfNames(const GUID&, const char16_t* const*, uint32_t, uint32_t, DISPID*) override
    {
        return E_NOTIMPL;
    }
    HRESULT Invoke(
        DISPID event, const GUID&, uint32_t, uint16_t, DISPPARAMS* arguments, VARIANT*, void*, uint32_t*) final
    {
        return OnEvent(event, Arguments(arguments));
    }

protected:
    // E_NOTIMPL for events that do not concern the sink.
    virtual HRESULT OnEvent(DISPID event, const Arguments& arguments) = 0;
};

// A sink for a test or a small caller.
template <class E>
class FunctionSink final : public EventSink<E> {
public:
    using Function = std::function<HRESULT(DISPID, const Arguments&)>;
    explicit FunctionSink(Function function) : function_(std::move(function)) { }

private:
    HRESULT OnEvent(DISPID event, const Arguments& arguments) override { return function_(event, arguments); }
    Function function_;
};

// Keeps a sink connected to a source's events while it lives.
class Connection {
public:
    Connection() = default;
    Connection(IUnknown* source, const GUID& events, IUnknown* sink);
    Connection(Connection&& other) noexcept;
    Connection& operator=(Connection&& other) noexcept;
    ~Connection() { Disconnect(); }

    explicit operator bool() const { return cookie_ != 0; }
    void Disconnect();

private:
    ComPtr<IConnectionPoint> point_;
    uint32_t cookie_ = 0;
};

template <class E>
Connection Connect(IUnknown* source, const ComPtr<EventSink<E>>& sink)
{
    return {source, E::Iid, sink.Get()};
}

}
