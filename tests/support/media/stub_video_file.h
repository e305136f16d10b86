#pragma once

#include "platform/com/events.h"
#include "platform/media/video_file.h"

// A file reader without any track, for stand-ins that override what they need.
class StubVideoFile : public com::Object<IVideoFile3, com::EventSource<_IVideoFile3Events>> {
public:
    int32_t VideoTracksCount() const override { return 0; }
    // No video track is chosen, whereas the audio track number below is 0 even though the count of
    // audio tracks is 0 too.
    int32_t VideoTrackNumber() const override { return -1; }
    void SetVideoTrackNumber(int32_t) override { }
    int32_t AudioTracksCount() const override { return 0; }
    int32_t AudioTrackNumber() const override { return 0; }
    void SetAudioTrackNumber(int32_t) override { }
    int32_t DataTracksCount() const override { return 0; }
    void SetDataTrackNumber(int32_t) override { }
    double VideoDuration() const override { return 0; }
    double AudioDuration() const override { return 0; }
    double DataDuration() const override { return 0; }

    ComPtr<IKIVVideoFormat> VideoFormat() const override { return nullptr; }
    ComPtr<IKIVAudioFormat> AudioFormat() const override { return nullptr; }
    ComPtr<IVODUzuruFormat> DataFormat() const override { return nullptr; }
    uint16_t AudioLanguage(int32_t) const override { return 0; }
    uint16_t DataLanguage(int32_t) const override { return 0; }
    void SetOutputVideoFormat(IKIVVideoFormat*) override { }
    void SetOutputAudioFormat(IKIVAudioFormat*) override { }
    ComPtr<IKIVVideoFrameTransform> FrameTransform() const override { return nullptr; }
    int32_t FileType() const override { return 0; }
    bool BreaksOff() const override { return false; }
    bool LosesPictures() const override { return false; }
    bool LosesSound() const override { return false; }

    bool SeekEnabled() const override { return true; }
    void SetSeekMode(SeekMode) override { }
    HRESULT SkipVideo(double) override { return E_NOTIMPL; }
    HRESULT SkipAudio(double) override { return E_NOTIMPL; }
    // Succeeds without calling the function, as for a file that holds no pictures.
    HRESULT PassPictures(const std::function<bool(double, double)>&) override { return S_OK; }
    double VideoPosition() const override { return 0; }
    // Success with the reference left as it was. A caller has to pass an empty pointer to
    // recognise the end by it, since an old picture would stay in place.
    HRESULT ReadVideo(ComPtr<IVODUzuruData>&) override { return S_OK; }
    HRESULT ReadData(double, ComPtr<IVODUzuruData>&) override { return S_OK; }

    void SetCompressedVideo(bool) override { }
    void SetDrawSubPictures(bool) override { }
    void SetSubPictureLook(int32_t, const SubPictureLook&) override { }
    void SetDecoderThreads(int32_t) override { }
    int64_t DecodedSize() override { return 0; }
    std::vector<double> KeyFrames() override { return {}; }
    bool CanBeReadInParallel() const override { return true; }
};
