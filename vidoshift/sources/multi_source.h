#pragma once

#include "audio_overlay.h"
#include "picture_deduplicator.h"
#include "single_source.h"
#include "sub_pictures.h"
#include "video_overlays.h"

#include "vidoshift/answer.h"

namespace vidoshift {

// A main composition with everything that is laid over it, as one video source: what previews show and the converter
// renders. Its document has these elements under a root of any name:
//
//     SingleSource          the main composition
//     Subpictures           subtitle files
//     VideoOverlays         compositions over the picture, with their sound
//     AudioOverlays         music and other sound
//     AddtionalAudioTracks  compositions that are audio tracks of their own
//
// All but the first are optional. Used by one caller at a time.
class CKIVXMLMultiVideoSource
    : public com::Object<com::Dual<IKIVXMLVideoSource>, com::Dual<IKIVXMLVideoSourceExt>,
          com::Dual<IKIVXMLVideoSourceSubPicture>, com::Dual<IKIVXMLVideoSourceAdditionalAudioTrack>,
          com::EventSource<_IKIVXMLVideoSourceEvents>, com::EventClassInfo<_IKIVXMLVideoSourceEvents>> {
public:
    CKIVXMLMultiVideoSource();

    HRESULT ReadVideo(IUnknown** pVideo) override;
    HRESULT ReadAudio(double Time, IUnknown** pAudio) override;
    HRESULT SkipVideo(double nVal) override;
    HRESULT SkipAudio(double nVal) override;
    HRESULT get_SeekEnabled(VARIANT_BOOL* pVal) override;
    HRESULT get_SeekMode(int32_t* pVal) override;
    HRESULT put_SeekMode(int32_t newVal) override;
    HRESULT Seek(double nVal) override;
    HRESULT get_CompressedVideo(VARIANT_BOOL* pVal) override;
    HRESULT put_CompressedVideo(VARIANT_BOOL newVal) override;
    HRESULT get_videoFormat(IUnknown** pVal) override;
    HRESULT get_audioFormat(IUnknown** pVal) override;
    HRESULT get_videoCurrentTime(double* pVal) override;
    HRESULT get_audioCurrentTime(double* pVal) override;
    HRESULT get_SourceCanExpire(VARIANT_BOOL* pVal) override;
    HRESULT get_SourceReady(VARIANT_BOOL* pVal) override;
    HRESULT SetAdditionalParam(BSTR ParamName, VARIANT ParamValue) override;
    HRESULT GetAdditionalParam(BSTR ParamName, VARIANT* ParamValue) override;

    HRESULT Open(BSTR XMLString) override;
    HRESULT Close() override;
    HRESULT get_videoDuration(double* pVal) override;
    HRESULT get_audioDuration(double* pVal) override;
    HRESULT get_VideoFilesCache(IUnknown** ppunkVal) override;
    HRESULT put_VideoFilesCache(IUnknown* punkVal) override;
    HRESULT SeekVideo(double dTime) override;
    HRESULT SeekAudio(double dTime) override;
    HRESULT get_RandomAccess(VARIANT_BOOL* pVal) override;
    HRESULT put_RandomAccess(VARIANT_BOOL newVal) override;

    HRESULT Reopen(BSTR XMLString) override;

    HRESULT get_SeparateSubPictureTracks(VARIANT_BOOL* pVal) override;
    HRESULT put_SeparateSubPictureTracks(VARIANT_BOOL newVal) override;
    HRESULT get_SubPictureStreamsCount(int32_t* Count) override;
    HRESULT get_SubPictureStreamNumber(int32_t* Index) override;
    HRESULT put_SubPictureStreamNumber(int32_t Index) override;
    HRESULT get_dataFormat(IUnknown** ppunkFormat) override;
    HRESULT ReadData(IUnknown** ppunkData) override;

    HRESULT get_AudioStreamsCount(int32_t* Count) override;
    HRESULT get_AudioStreamNumber(int32_t* Index) override;
    HRESULT put_AudioStreamNumber(int32_t Index) override;

    // The same as Open for a document that was read already.
    HRESULT OpenComposition(std::shared_ptr<const MultiComposition> composition);
    // For each clip of the main composition that is open; 0 for as many as there are processors.
    void SetDecoderThreads(int32_t threads)
    {
        if (main_)
            main_->SetDecoderThreads(threads);
    }

private:
    HRESULT OpenMain(const Composition& composition);
    bool OpenAdditionalAudioTracks(const std::vector<Composition>& compositions);
    void SetupMixer();
    ComPtr<IKIVAudioData> MixAudio(const ComPtr<IKIVAudioData>& main_block);
    // The selected additional track, or nothing for the main sound; a number beyond the tracks is refused.
    HRESULT SelectedTrack(ComPtr<CKIVXMLSingleVideoSource>& track) const;
    int32_t MainSubPictureCount() const;

    // Asks the main source; without one the answer is S_FALSE and nothing.
    template <class I, class T>
    HRESULT Ask(HRESULT (I::*question)(T*), T* place) const
    {
        return main_ ? (main_.Get()->*question)(place) : Refuse(place);
    }

    FilesCaches caches_;
    // What is open; nothing after a failure.
    std::shared_ptr<const MultiComposition> composition_;
    ComPtr<CKIVXMLSingleVideoSource> main_;
    CSubpictureArray sub_pictures_;
    CVideoOverlayArray video_overlays_;
    CAudioOverlaySource audio_overlay_;
    ComPtr<IAudioMixer> mixer_;
    std::vector<ComPtr<CKIVXMLSingleVideoSource>> additional_tracks_;
    PictureDeduplicator deduplicator_;

    int32_t audio_stream_ = 0;
    int32_t sub_picture_stream_ = -1;
    bool random_access_ = false;
    bool disable_audio_ = false;
    bool separate_sub_pictures_ = false;
};

}
