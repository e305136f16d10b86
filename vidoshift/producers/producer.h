#pragma once
// The producers of a composition's frames and sound, one for each item.

#include "vidoshift/api/files.h"

#include "platform/media/images.h"
#include "platform/media/sound.h"
#include "platform/media/video_file.h"

#include <string>
#include <string_view>

namespace vidoshift {

// The formats in which producers deliver pictures and sound.
struct OutputSettings {
    ComPtr<IKIVVideoFormat> video;
    ComPtr<IKIVAudioFormat> audio;
    bool separate_sub_pictures = false;
    bool compressed_video = false;
    // For each clip that is open; 0 for as many as there are processors.
    int32_t decoder_threads = 0;

    // How long a frame shows; 25 a second when the format does not say.
    double FrameDuration() const;
};

// Plays one item. It can be put anywhere in the item's own time, which counts milliseconds from the item's beginning,
// and then gives the picture of that time and the sound from there on.
//
// It closes itself when it is no longer active for pictures or sound.
class IVideoFile {
public:
    virtual ~IVideoFile() = default;

    // Begins in the background with what takes long, before the item is needed.
    virtual void Preload(const OutputSettings&) { }
    // True also when it is open already.
    virtual bool Open(const OutputSettings& output) = 0;
    virtual void Close() = 0;
    // Gives a media file back for others to use; the next Open takes it again.
    virtual void ReleaseFile() { }
    virtual void SetVideoTransforms(std::string_view) { }

    virtual bool SetVideoPosition(double time) = 0;
    virtual bool SetAudioPosition(double time) = 0;
    // The picture at the last position; true without one when there are no more.
    virtual bool ReadVideo(ComPtr<IVODUzuruData>& frame) = 0;
    virtual bool ReadAudio(double length, ComPtr<IKIVAudioData>& audio) = 0;
    virtual bool ReadSubPicture(double /*time*/, ComPtr<IVODUzuruData>&) { return true; }
    // Gives the time that was reached.
    virtual double Seek(double time, SeekMode mode) = 0;

    virtual void ActivateVideo(bool on) { Activate(video_users_, on); }
    virtual void ActivateAudio(bool on) { Activate(audio_users_, on); }
    bool IsVideoActive() const { return video_users_ != 0; }
    bool IsAudioActive() const { return audio_users_ != 0; }

protected:
    void Activate(int& users, bool on)
    {
        users += on ? 1 : -1;
        if (!on && !IsVideoActive() && !IsAudioActive())
            Close();
    }

private:
    int video_users_ = 0;
    int audio_users_ = 0;
};

// Whether the servers are there that read and change pictures and sound. Without them a composition would be black and
// silent.
bool HasMediaServers();

// The component that applies such a text; nothing when the text is empty, not accepted or without effect.
ComPtr<IImageTransforms> MakeImageTransforms(std::string_view xml);
ComPtr<IAudioTransform> MakeAudioTransforms(std::string_view xml);

// The picture as the transforms show it at that time, on a screen of the same size and shape; the picture itself
// without any. One that was laid on its side is shown whole.
ComPtr<IKIVUncompressedVideoFrame> ApplyTransforms(
    const ComPtr<IImageTransforms>& transforms, double time, const ComPtr<IKIVUncompressedVideoFrame>& picture);

}
