#pragma once

#include "audio_item.h"

#include "platform/media/video_file.h"
#include "platform/xml/document.h"

namespace NSAudioOverlay {

// A stretch of a sound file that repeats without end, in the file's own format. Its transforms act on the file's time,
// so each round sounds the same.
class CAudioLoop : public CAudioItem {
public:
    CAudioLoop();

    // Takes a "Source" element; false when there is nothing to play.
    bool ReadOverlayFileXml(const xml::Node& source);

    // To so many samples after the place where playing begins.
    void Seek(int64_t sample);
    const IKIVAudioFormat& Format() const override { return *format_; }

private:
    bool OpenFile(const std::string& path, int32_t track);
    bool SetRange(double play_offset, double start, double end);
    void MoveTo(int64_t position);
    ComPtr<IKIVAudioData> ReadPiece() override;
    ComPtr<IKIVAudioData> ReadFile(int32_t samples);

    ComPtr<IVideoFile3> reader_;
    ComPtr<IKIVAudioFormat> format_;
    ComPtr<IKIVAudioBuffer> read_ahead_;
    bool readable_ = false;

    // In samples of the file.
    int64_t start_ = 0;
    int64_t end_ = 0;
    int64_t play_offset_ = 0;
    int64_t position_ = 0;
};

}
