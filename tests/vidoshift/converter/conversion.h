#pragma once
// Runs conversions and writes down what they tell.

#include "tests/support/media/compositions.h"
#include "tests/support/media/media_files.h"

#include "platform/com/events.h"
#include "vidoshift/api/converter.h"
#include "vidoshift/converter/output/errors.h"

#include <condition_variable>
#include <mutex>

class Conversion {
public:
    Conversion()
    {
        using Events = _IKIVUniversalConverterEvents;
        auto const sink = com::Make<com::FunctionSink<Events>>([this](DISPID event, const com::Arguments& arguments) {
            Hear(event, arguments);
            if (auto const call = on_event)
                call(event);
            return S_OK;
        });
        connection_ = {converter.Get(), Events::Iid, sink->Identity()};
    }
    explicit Conversion(const std::string& document) : Conversion() { Start(document); }
    // Also waits for an event that is being told, unless it is the one that ends the conversion.
    ~Conversion()
    {
        connection_.Disconnect();
        converter->Stop();
    }

    HRESULT Start(const std::string& document) { return started = converter->Start(com::Bstr(document).Get()); }

    // False when it does not end by itself in time.
    bool Wait(std::chrono::milliseconds most = std::chrono::minutes(2))
    {
        std::unique_lock lock(mutex_);
        return changed_.wait_for(lock, most, [&] { return stopped_; });
    }

    ComPtr<IKIVUniversalConverter> converter = com::Create<CKIVUniversalConverterClass>();
    HRESULT started = S_FALSE;
    std::vector<int32_t> progress;
    std::vector<std::string> files;
    int32_t error = 0;
    // Called last for each event.
    std::function<void(DISPID)> on_event;

private:
    void Hear(DISPID event, const com::Arguments& arguments)
    {
        using Events = _IKIVUniversalConverterEvents;
        std::lock_guard lock(mutex_);
        if (event == Events::kOnProcess)
            progress.push_back(arguments[0].lVal);
        else if (event == Events::kOnError)
            error = arguments[0].lVal;
        else if (event == Events::kOnNewDestinationFile)
            files.push_back(com::ToUtf8(arguments[0].bstrVal));
        else
            stopped_ = true;
        changed_.notify_all();
    }

    std::mutex mutex_;
    std::condition_variable changed_;
    bool stopped_ = false;
    com::Connection connection_;
};

// Where a conversion writes to, and how.
struct Output {
    std::string path;
    int thread_type;
    int file_type = 2;
    std::string attributes = {}; // of the "Destination" element
    std::string settings = {}; // what else stands in it
    int audio_tracks = 1;
};

// Renders a "MultiSource" element into frames of the format.
inline std::string ConverterDocument(
    const std::string& multi_source, const ComPtr<IKIVVideoFormat>& format, const Output& output)
{
    std::string document = "<VideoConverter ThreadType=\"" + std::to_string(output.thread_type) + "\">" + multi_source +
        "<Destination FilePath=\"" + output.path + "\" FileType=\"" + std::to_string(output.file_type) + "\" " +
        output.attributes + ">" + media::FormatToXml(format.Get(), "VideoFormat");
    for (int i = 0; i < output.audio_tracks; i++)
        document += media::FormatToXml(media::DvdAudioFormat().Get(), "AudioFormat");
    return document + output.settings + "</Destination></VideoConverter>";
}
