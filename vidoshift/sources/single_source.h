#pragma once

#include "composition.h"

#include "vidoshift/api/video_source.h"
#include "vidoshift/mpeg2_frame.h"
#include "vidoshift/producers/producer_list.h"

#include "platform/com/events.h"

namespace vidoshift {

// One composition, a sequence of clips, pictures and colours with transitions between them, as a video source. Its
// document has these elements under a root of any name:
//
//     VideoSources                      the items
//     VideoTransforms, AudioTransforms  change the whole composition; optional
//     DestinationFormat                 VideoFormat and AudioFormat, in which everything is delivered
//
// Pictures come on the grid of the frame rate, sound in blocks that never cross from one item into the next. Used by
// one caller at a time.
class CKIVXMLSingleVideoSource
    : public com::Object<com::Dual<IKIVXMLVideoSource>, com::Dual<IKIVXMLVideoSourceExt>,
          com::Dual<IKIVXMLVideoSourceSubPicture>, com::EventSource<_IKIVXMLVideoSourceEvents>,
          com::EventClassInfo<_IKIVXMLVideoSourceEvents>> {
public:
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

    // The same for a document that was read already.
    HRESULT OpenComposition(Composition composition);
    HRESULT ReopenComposition(Composition changed);
    // For each clip that is open; 0 for as many as there are processors.
    void SetDecoderThreads(int32_t threads) { list_.SetDecoderThreads(threads); }

private:
    HRESULT Probe(Composition& composition, const IKIVVideoFormat& destination);
    void SetTransforms(const std::string& video, const std::string& audio);
    bool ReadCompressedFrame(ComPtr<IVODUzuruData>& frame);
    ComPtr<IVODUzuruData> FinishFrame(const ComPtr<IVODUzuruData>& frame);
    double TimeToNextFrame(double time) const;
    double FindSound(Cursor& cursor, double most) const;
    ComPtr<IKIVAudioData> ReadItem(const Cursor& cursor, double length);
    ComPtr<IKIVAudioData> ReadTransformed(double length);

    bool opened_ = false;
    Composition composition_;
    double length_ = 0;
    bool seek_enabled_ = true;

    ComPtr<IImageTransforms> video_transforms_;
    ComPtr<IAudioTransform> audio_transforms_;
    ComPtr<IKIVVideoFrameTransform> converter_;

    CVideoFileList list_;
    // Without one from the caller, it serves the probing alone.
    ComPtr<IKIVVideoFilesCache> video_files_;
    Cursor video_;
    // The item whose frames are passed on as they lie in its file.
    int passed_item_ = -1;
    StreamStart passed_start_{media::kNoCodec};
    Cursor audio_;
    // Where the transforms of the sound have got to, and what they gave that was not asked for yet.
    Cursor read_ahead_;
    ComPtr<IKIVAudioBuffer> transformed_;

    bool random_access_ = false;
    bool disable_audio_ = false;
    bool base_source_ = false;
    int32_t sub_picture_stream_ = -1;
};

}
