/*
 * Declares the COM object that callers open with an XML document and then read sound from. The
 * format and the sources live from a successful Open until Close, and a seek leaves behind a count
 * of samples that the next read has to drop. The remaining methods are there because the interface
 * demands them.
 */
#pragma once

#include "audio_file_list.h"

#include "platform/com/events.h"
#include "sonolayer/api/sonolayer.h"

#include <memory>

// There are none yet.
struct _ISonolayerEvents {
    static constexpr GUID Iid = "{286F6B27-EC24-4625-9201-768E11E83B6D}"_guid;
};

// The audio overlay. Only its sound methods do anything.
class CSonolayer : public com::Object<com::Dual<ISonolayer>, com::EventSource<_ISonolayerEvents>,
                       com::EventClassInfo<_ISonolayerEvents>> {
public:
    HRESULT ReadVideo(IUnknown** pVideo) override;
    HRESULT ReadAudio(double Time, IUnknown** pAudio) override;
    HRESULT SkipVideo(double) override { return S_OK; }
    // Counts from time_, which Seek sets at once, so skips in a row add up without a read between
    // them.
    HRESULT SkipAudio(double nVal) override;
    HRESULT get_SeekEnabled(VARIANT_BOOL* pVal) override;
    HRESULT get_SeekMode(int32_t* pVal) override;
    HRESULT put_SeekMode(int32_t) override { return S_OK; }
    HRESULT Seek(double nVal) override;
    HRESULT get_CompressedVideo(VARIANT_BOOL* pVal) override;
    HRESULT put_CompressedVideo(VARIANT_BOOL) override { return S_OK; }
    HRESULT get_videoFormat(IUnknown** pVal) override;
    HRESULT get_audioFormat(IUnknown** pVal) override;
    HRESULT get_videoCurrentTime(double* pVal) override;
    HRESULT get_audioCurrentTime(double* pVal) override;
    HRESULT get_SourceCanExpire(VARIANT_BOOL* pVal) override;
    HRESULT get_SourceReady(VARIANT_BOOL* pVal) override;
    HRESULT SetAdditionalParam(BSTR, VARIANT) override { return S_OK; }
    HRESULT GetAdditionalParam(BSTR, VARIANT*) override { return S_OK; }

    HRESULT Open(BSTR xmlstr) override;
    HRESULT Close() override;
    HRESULT get_audioDuration(double* pVal) override;

private:
    // May leave one of the two members below set when it fails, so Open calls Close after a false.
    bool ReadAudioOverlayXml(std::string_view xml);
    // Null when nothing is open or the length is not above zero and at most ten minutes.
    ComPtr<IKIVAudioData> FillAudio(double ms);

    // Both or neither.
    ComPtr<IKIVAudioFormat> format_;
    std::unique_ptr<NSAudioOverlay::CAudioFileList> sources_;

    // The time of the next block, and how many samples have to be passed over before it.
    double time_ = 0;
    int64_t ahead_ = 0;
};
