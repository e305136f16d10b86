#pragma once

#include "single_source.h"

#include "platform/media/images.h"

#include <vector>

namespace vidoshift {

// The two files caches that sources share.
struct FilesCaches {
    ComPtr<IKIVVideoFilesCache> video;
    ComPtr<IKIVImageFilesCache> images;

    // S_FALSE for an object that is neither.
    HRESULT Set(IUnknown* cache);
    void ApplyTo(IKIVXMLVideoSource& source) const;
};

// A composition laid over the main one for some time, with its own sound. Times are those of the main composition.
class CVideoOverlay {
public:
    bool Open(const VideoOverlaySetting& setting, const FilesCaches& caches);

    void Compose(IKIVUncompressedVideoFrame& frame);
    // The sound from the end of the last block up to that time; silence where the overlay does not play.
    ComPtr<IKIVAudioData> ReadAudio(double end);
    void Seek(double time);
    void SeekAudio(double time);
    bool SeekEnabled() const;
    // Percent.
    double AudioWeight() const { return audio_weight_; }

private:
    double TimeInSource(double time) const;
    ComPtr<IKIVAudioData> ReadPiece(double time, int32_t samples);

    ComPtr<CKIVXMLSingleVideoSource> source_;
    ComPtr<IOverlayTransform> transform_;
    double start_time_ = 0;
    double end_time_ = 0;
    bool loop_ = false;
    double duration_ = 0;
    double audio_weight_ = 0;

    // The last frame read; it stays as long as it shows.
    ComPtr<IKIVUncompressedVideoFrame> frame_;

    ComPtr<IKIVAudioFormat> audio_format_;
    // Sound that was read but not yet asked for.
    ComPtr<IKIVAudioBuffer> buffer_;
    double audio_position_ = 0;
    // When the sound begins again.
    double pass_end_ = 0;
};

class CVideoOverlayArray {
public:
    // Overlays that cannot be shown are left out.
    void Open(const std::vector<VideoOverlaySetting>& settings, const FilesCaches& caches);
    void Clear() { overlays_.clear(); }
    bool IsEmpty() const { return overlays_.empty(); }

    // Later overlays lie on top.
    void Compose(IKIVUncompressedVideoFrame& frame);
    void ReadAudio(double end, std::vector<ComPtr<IKIVAudioData>>& blocks);
    void Seek(double time);
    void SeekAudio(double time);
    bool SeekEnabled() const;
    std::vector<double> AudioWeights() const;

private:
    std::vector<CVideoOverlay> overlays_;
};

}
