/*
 * Has the conversion server carry out a document and waits until it stops or the user interrupts.
 * The event sink and the signal handler set atomics and then release a semaphore, on which the
 * loop in Render sleeps between updates of the progress.
 */
#include "rendering.h"

#include "progress.h"

#include "platform/com/events.h"
#include "platform/com/server.h"
#include "vidoshift/api/converter.h"

#include <atomic>
#include <csignal>
#include <semaphore>

namespace slideshow {
namespace {

// Wakes the main thread: for an event, or for the user's Ctrl+C.
std::counting_semaphore<> something_happened(0);
std::atomic<bool> interrupted = false;

void Interrupt(int)
{
    // The flag is set before the release; otherwise the loop could wake, see no interruption and
    // sleep again.
    interrupted = true;
    something_happened.release();
}

std::string MessageFor(int32_t error)
{
    switch (error) {
    case 1:
        return "The photos could not be put together";
    case 12:
    case 13:
        return "The slideshow could not be written to its end; is the disk full?";
    case 0x201:
        return "The folder cannot be written to";
    case 0x202:
        return "The disk is full";
    default:
        return "Making the slideshow failed (error " + std::to_string(error) + ")";
    }
}

// What the converter told last.
struct Told {
    std::atomic<int32_t> progress = 0;
    std::atomic<int32_t> error = 0;
    std::atomic<bool> stopped = false;
};

}

bool Render(const std::string& document)
{
    using Events = _IKIVUniversalConverterEvents;
    auto const converter = com::Create<CKIVUniversalConverterClass>();
    if (!converter)
        throw RenderError("The conversion server is missing; install the suite anew");

    // Declared before the sink, which refers to it, so that it outlives the sink's connection.
    Told told;
    auto const sink = com::Make<com::FunctionSink<Events>>([&](DISPID event, const com::Arguments& arguments) {
        if (event == Events::kOnProcess)
            told.progress = arguments[0].lVal;
        else if (event == Events::kOnError)
            told.error = arguments[0].lVal;
        else if (event == Events::kOnStop)
            told.stopped = true;
        something_happened.release();
        return S_OK;
    });
    // Connected before Start, so that early events are not missed.
    com::Connection const connection(converter.Get(), Events::Iid, sink->Identity());

    std::signal(SIGINT, Interrupt);
    std::signal(SIGTERM, Interrupt);
    if (HRESULT const started = converter->Start(com::Bstr(document).Get()); started == kOutputIsInput)
        throw RenderError("The slideshow's folder holds some of the photos; choose another one");
    else if (started != S_OK)
        throw RenderError("The slideshow cannot be made with these settings");

    Progress progress;
    while (!told.stopped && !interrupted) {
        // Releases are counted, so an event between the check and this call still wakes the loop.
        something_happened.acquire();
        com::Variant left;
        converter->GetAdditionalParam(com::Bstr("EstimatedTime").Get(), &left);
        // Progress is told in millionths: 250000 shows as 0.25.
        progress.Show(told.progress / 1e6, left.AsDouble().value_or(0));
    }
    // An error alone does not end the loop; it is looked at after the stop, and an interruption
    // goes before it.
    if (interrupted)
        converter->Stop();
    else if (told.error != 0)
        throw RenderError(MessageFor(told.error));
    return !interrupted;
}

}
