#pragma once

#include "producer.h"
#include "source_settings.h"

#include <future>
#include <optional>

namespace vidoshift {

// Shows one picture for as long as it is asked, changed by the item's transforms, and gives silence.
class StillFile : public IVideoFile {
public:
    bool Open(const OutputSettings& output) override;
    void Close() override;
    void SetVideoTransforms(std::string_view xml) override;
    bool SetVideoPosition(double time) override;
    bool SetAudioPosition(double time) override;
    bool ReadVideo(ComPtr<IVODUzuruData>& frame) override;
    bool ReadAudio(double length, ComPtr<IKIVAudioData>& audio) override;
    double Seek(double time, SeekMode mode) override;

protected:
    using Frame = ComPtr<IKIVUncompressedVideoFrame>;
    explicit StillFile(std::string transforms_xml) : transforms_xml_(std::move(transforms_xml)) { }
    // The picture in the format in which it is delivered, or nothing.
    virtual Frame MakeFrame() = 0;
    bool IsMade() const { return made_.has_value(); }
    const OutputSettings& GetOutput() const { return output_; }

private:
    OutputSettings output_;
    std::string transforms_xml_;
    ComPtr<IImageTransforms> transforms_;
    // Made once; holds nothing when that failed.
    std::optional<Frame> made_;
    bool open_ = false;
    double video_position_ = 0;
    double audio_position_ = 0;
};

class CImageFile final : public StillFile {
public:
    // Without a cache the picture is read directly.
    CImageFile(const CImageFileSourceSetting& setting, ComPtr<IKIVImageFilesCache2> cache);
    void Preload(const OutputSettings& output) override;
    void Close() override;

private:
    Frame MakeFrame() override;

    CImageFileSourceSetting const setting_;
    ComPtr<IKIVImageFilesCache2> const cache_;
    std::future<Frame> preloading_;
};

class CColorFile final : public StillFile {
public:
    explicit CColorFile(const CColorFileSourceSetting& setting);

private:
    Frame MakeFrame() override;

    int32_t const color_;
};

// A frame of one colour, 0x00BBGGRR.
ComPtr<IKIVUncompressedVideoFrame> MakeColorFrame(IKIVVideoFormat& format, int32_t color, uint8_t alpha = 255);

}
