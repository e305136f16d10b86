#pragma once

#include "thread_type_checker.h"

#include "platform/base/clock.h"
#include "platform/base/threads.h"
#include "platform/com/events.h"
#include "vidoshift/api/converter.h"

#include <memory>

namespace vidoshift {

// Renders compositions into files. A timer watches the running pipeline and fires the events, so sinks are called on
// the timer's thread.
class CKIVUniversalConverter
    : public com::Object<com::Dual<IKIVUniversalConverter>, com::EventSource<_IKIVUniversalConverterEvents>,
          com::EventClassInfo<_IKIVUniversalConverterEvents>> {
public:
    ~CKIVUniversalConverter() override { Stop(); }

    HRESULT get_Status(int32_t* pStatus) override;
    HRESULT get_VideoFilesCache(IUnknown** ppunkVal) override;
    HRESULT put_VideoFilesCache(IUnknown* punkVal) override;
    HRESULT Start(BSTR XMLString) override;
    HRESULT Stop() override;
    HRESULT Suspend() override;
    HRESULT Resume() override;
    HRESULT SetAdditionalParam(BSTR ParamName, VARIANT ParamValue) override;
    HRESULT GetAdditionalParam(BSTR ParamName, VARIANT* ParamValue) override;
    HRESULT _OnTimer() override;

private:
    static HRESULT WriteThumbnail(const UniversalConverter::Thumbnail& thumbnail);
    double EstimatedTime() const;
    void ReportProgress();
    void ReportOpenedFiles();
    void ReportEnd();
    bool StartEncoding();

    // Sinks may call back while an event is fired.
    std::shared_ptr<std::recursive_mutex> const mutex_ = std::make_shared<std::recursive_mutex>();
    ComPtr<IKIVVideoFilesCache> video_files_;
    ComPtr<IKIVImageFilesCache> image_files_;
    std::unique_ptr<UniversalConverter::CThread> pipeline_;
    // Takes over when the frames cannot be passed on.
    std::unique_ptr<UniversalConverter::CThread> encoding_pipeline_;
    base::Stopwatch stopwatch_;
    int32_t first_progress_ = 0; // where the running pipeline began
    int32_t last_progress_ = 0;
    int32_t thread_priority_ = 2;
    UniversalConverter::Thumbnail thumbnail_;
    std::string reason_; // of the last error
    std::string missing_effects_;
    base::PeriodicTimer timer_{std::chrono::milliseconds(40), [this] { CKIVUniversalConverter::_OnTimer(); }};
};

}
