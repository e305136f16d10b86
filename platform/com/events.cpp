#include "events.h"

#include <algorithm>

namespace com {

HRESULT ConnectionPoint::QueryInterface(const GUID& iid, void** object)
{
    if (!object)
        return E_POINTER;
    bool const own = iid == IConnectionPoint::Iid || iid == IUnknown::Iid;
    *object = own ? this : nullptr;
    if (!own)
        return E_NOINTERFACE;
    AddRef();
    return S_OK;
}

HRESULT ConnectionPoint::GetConnectionInterface(GUID* events)
{
    if (!events)
        return E_POINTER;
    *events = events_;
    return S_OK;
}

HRESULT ConnectionPoint::GetConnectionPointContainer(IConnectionPointContainer** container)
{
    if (!container)
        return E_POINTER;
    *container = ComPtr<IConnectionPointContainer>(&source_).Detach();
    return S_OK;
}

HRESULT ConnectionPoint::Advise(IUnknown* sink, uint32_t* cookie)
{
    if (!sink || !cookie)
        return E_POINTER;
    *cookie = 0;
    void* receiver = nullptr;
    if (Failed(sink->QueryInterface(events_, &receiver)))
        return CONNECT_E_CANNOTCONNECT;

    std::lock_guard lock(mutex_);
    *cookie = ++last_cookie_;
    connected_.push_back({*cookie, ComPtr<IUnknown>::Adopt(static_cast<IUnknown*>(receiver))});
    return S_OK;
}

HRESULT ConnectionPoint::Unadvise(uint32_t cookie)
{
    ComPtr<IUnknown> leaving; // released after the lock
    std::lock_guard lock(mutex_);
    auto const found = std::ranges::find(connected_, cookie, &Connected::cookie);
    if (found == connected_.end())
        return CONNECT_E_NOCONNECTION;
    leaving = std::move(found->sink);
    connected_.erase(found);
    return S_OK;
}

HRESULT ConnectionPoint::Fire(DISPID event, std::vector<Variant> arguments)
{
    std::vector<Connected> receivers;
    {
        std::lock_guard lock(mutex_);
        receivers = connected_;
    }
    std::ranges::reverse(arguments);
    std::vector<VARIANT> packed(arguments.begin(), arguments.end());
    DISPPARAMS parameters{packed.data(), nullptr, static_cast<uint32_t>(packed.size()), 0};

    HRESULT result = S_OK;
    for (auto& receiver : receivers) {
        HRESULT const answer = static_cast<IDispatch*>(receiver.sink.Get())
                                   ->Invoke(event, GUID(), 0, DISPATCH_METHOD, &parameters, nullptr, nullptr, nullptr);
        if (Failed(answer))
            result = answer;
    }
    return result;
}

Connection::Connection(IUnknown* source, const GUID& events, IUnknown* sink)
{
    auto const container = Query<IConnectionPointContainer>(source);
    if (container && Succeeded(container->FindConnectionPoint(events, point_.Out())))
        point_->Advise(sink, &cookie_);
}

Connection::Connection(Connection&& other) noexcept
    : point_(std::move(other.point_))
    , cookie_(std::exchange(other.cookie_, 0))
{
}

Connection& Connection::operator=(Connection&& other) noexcept
{
    std::swap(point_, other.point_);
    std::swap(cookie_, other.cookie_);
    return *this;
}

void Connection::Disconnect()
{
    if (uint32_t const cookie = std::exchange(cookie_, 0))
        point_->Unadvise(cookie);
    point_.Reset();
}

}
