#pragma once

#include "audio_loop.h"

namespace NSAudioOverlay {

// A loop whose time is stretched, from any place on.
class CStretchedLoop : public CAudioItem {
public:
    // Takes a "Source" element.
    bool ReadOverlaySpeedXml(const xml::Node& source);
    bool IsStretched() const { return percent_ != 100; }

    // To so many samples, as they are heard, after the place where playing begins.
    void Seek(int64_t sample);
    const IKIVAudioFormat& Format() const override { return loop_.Format(); }

private:
    ComPtr<IKIVAudioData> ReadPiece() override;

    CAudioLoop loop_;
    int32_t percent_ = 100;
};

// A loop at its speed. What a stretch gives depends on where it began, so it begins anew at fixed places: that way a
// place sounds the same whether it was sought or reached by playing, and no seek has far to go.
class CAudioSpeed : public CAudioItem {
public:
    bool ReadOverlaySpeedXml(const xml::Node& source) { return stretched_.ReadOverlaySpeedXml(source); }
    void Seek(int64_t sample);
    const IKIVAudioFormat& Format() const override { return stretched_.Format(); }

private:
    ComPtr<IKIVAudioData> ReadPiece() override;
    ComPtr<IKIVAudioData> ReadJoint(int64_t chapter);

    CStretchedLoop stretched_;
    int64_t position_ = 0;
};

}
