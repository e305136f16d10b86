/*
 * Runs one render job on the conversion server and reports back on it. Start turns the timeline
 * into an XML document and hands it over; what the server tells then comes through the Events sink
 * to OnServerEvent, which sets the progress and passes the news to the receivers. A receiver may
 * destroy the job from inside such a call, so the code keeps what it still needs in locals and
 * touches no member after a notification. Without a server, Start, Stop, Suspend and Resume return
 * E_FAIL.
 */
#include "converter.h"

#include "pictoreel/timeline/sources/library.h"
#include "platform/com/server.h"
#include "xml_builder.h"

#include <algorithm>

namespace TimeLineEditing {

// Passes the server's events on as long as the job lives.
class Converter::Events final : public com::EventSink<_IKIVUniversalConverterEvents> {
public:
    explicit Events(Converter& job) : job_(&job) { }
    // Waits for a running event handler, unless that handler itself ends the job.
    void DetachJob()
    {
        std::lock_guard lock(mutex_);
        job_ = nullptr;
    }

private:
    HRESULT OnEvent(DISPID event, const com::Arguments& arguments) override
    {
        std::lock_guard lock(mutex_);
        if (job_)
            job_->OnServerEvent(event, arguments);
        return S_OK;
    }

    // Recursive, because a receiver that destroys the job gets to DetachJob on the thread that
    // already holds this lock in OnEvent.
    std::recursive_mutex mutex_;
    Converter* job_;
};

Converter::Converter(TimeLine* timeline)
    : timeline_(timeline)
    , server_(com::Create<CKIVUniversalConverterClass>())
    , events_(com::Make<Events>(*this))
{
    if (server_)
        connection_ = {server_.Get(), _IKIVUniversalConverterEvents::Iid, events_->Identity()};
}

Converter::~Converter()
{
    // Detaching comes first, so that no handler reaches a job that is half destroyed. The
    // receivers are gone before the server stops, so they hear no OnStop from here.
    events_->DetachJob();
    connection_.Disconnect();
    dispatcher_->RemoveAllReceivers();
    if (server_)
        server_->Stop();
}

// When a receiver ends the job, the others hear no more of it.
template <class... Parameters, class... Arguments>
void Converter::Notify(void (IUniversalConverterEventsReceiver::*event)(Parameters...), const Arguments&... arguments)
{
    // This copy keeps the dispatcher alive through the loop over its receivers, even when one of
    // them destroys the job.
    auto const dispatcher = dispatcher_;
    dispatcher->Notify(event, this, arguments...);
}

HRESULT Converter::Start()
{
    if (!server_)
        return E_FAIL;
    progress_ = 0;
    int32_t status = 0;
    if (Failed(server_->get_Status(&status)) || status != 0)
        return E_FAIL;
    std::string document;
    if (!XMLBuilder().BuildConverterXml(this, document))
        return E_FAIL;

    if (CacheLock const videos(GetVideoFilesCache()); videos)
        server_->put_VideoFilesCache(videos.operator->());
    if (CacheLock const images(GetImageFilesCache()); images)
        server_->put_VideoFilesCache(images.operator->());
    return server_->Start(com::Bstr(document).Get());
}

std::string Converter::GetReason() const
{
    com::Variant reason;
    if (server_)
        server_->GetAdditionalParam(com::Bstr("Reason").Get(), &reason);
    return reason.AsText().value_or("");
}

HRESULT Converter::Stop()
{
    if (!server_)
        return E_FAIL;
    HRESULT const result = server_->Stop();
    progress_ = 0;
    Notify(&IUniversalConverterEventsReceiver::OnStop);
    return result;
}

HRESULT Converter::Suspend()
{
    int32_t status = 0;
    if (!server_ || Failed(server_->get_Status(&status)) || status != 1)
        return E_FAIL;
    return server_->Suspend();
}

HRESULT Converter::Resume()
{
    return server_ ? server_->Resume() : E_FAIL;
}

void Converter::OnServerEvent(DISPID event, const com::Arguments& arguments)
{
    using Server = _IKIVUniversalConverterEvents;
    using Receiver = IUniversalConverterEventsReceiver;
    switch (event) {
    case Server::kOnProcess:
        // The server counts 10,000 to the percent: 255,000 becomes 25.5, and what lies above
        // 1,000,000 stays at 100.
        progress_ = std::min(arguments[0].lVal / 10'000.0, 100.0);
        Notify(&Receiver::OnProcess, progress_.load());
        break;
    case Server::kOnError:
        // Reset before the receivers are told, as the job may be gone afterwards.
        progress_ = 0;
        Notify(&Receiver::OnError, arguments[0].lVal);
        break;
    case Server::kOnStop:
        progress_ = 0;
        Notify(&Receiver::OnStop);
        break;
    case Server::kOnNewDestinationFile:
        Notify(&Receiver::OnNewDestinationFile, com::ToUtf8(arguments[0].bstrVal));
        break;
    }
}

}
