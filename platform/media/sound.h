#pragma once
// Everything that changes sound: effects, mixing, conversion between formats.

#include "data.h"
#include "formats.h"

#include <span>
#include <string_view>

// Applies a text of sound effects to a stream of blocks.
struct IAudioTransform : IUnknown {
    static constexpr GUID Iid = "{86B8B467-79C1-49E3-A9ED-E250C74F6DF1}"_guid;
    using Base = IUnknown;

    // One "AudioTransform-..." element, or "AudioTransforms" with such elements, applied in order. False for a text
    // that is neither or names an unknown effect; without effects the sound passes unchanged.
    virtual bool SetXml(std::string_view xml) = 0;
    // The position is the transform's own: it starts here, which may be before 0, and moves on by each block's length.
    // The blocks' time stamps are not looked at.
    virtual void Seek(double ms) = 0;
    // The changed block. Effects that look ahead or change the length give uneven blocks, sometimes none.
    virtual ComPtr<IKIVAudioData> Transform(IKIVAudioData* block) = 0;
    // Whether the sound gets shorter or longer, so that what comes out at a place depends on all that went in before.
    virtual bool ChangesLength() const = 0;
};

// Mixes blocks that begin together into one as long as the first.
struct IAudioMixer : IUnknown {
    static constexpr GUID Iid = "{F1870FD4-7573-44CC-AFE1-F6A4158B01CE}"_guid;
    using Base = IUnknown;

    // "AudioMixer" with "pcAmplifyArray", a percentage for each stream.
    virtual bool SetXml(std::string_view xml) = 0;
    // The next block's time. Whatever was left of earlier blocks is forgotten.
    virtual void SetStartTime(double ms) = 0;
    virtual void SetFormat(IKIVAudioFormat* format) = 0;
    // A stream may have no block or a short one, which counts as silence; what a longer one has left plays in the next
    // mix.
    virtual ComPtr<IKIVAudioData> Mix(std::span<const ComPtr<IKIVAudioData>> blocks) = 0;
};

// Converts a stream of blocks to one format without gaps between them.
struct IAudioCompress4 : IUnknown {
    static constexpr GUID Iid = "{D59056F1-595F-45BE-9FF5-A3A4219146EA}"_guid;
    using Base = IUnknown;

    virtual HRESULT SetOutputFormat(int32_t sample_rate, int32_t channels, int32_t bits, int32_t channel_mask) = 0;
    // A block of the output format is handed back as it is. The first blocks may be a little short, never shifted.
    virtual ComPtr<IKIVAudioData> Convert(IKIVAudioData* block) = 0;
};

struct AudioTransform {
    static constexpr GUID Clsid = "{5650E755-B464-497B-89C7-AD3FA75DAC3E}"_guid;
    using Interface = IAudioTransform;
};
struct AudioMixer {
    static constexpr GUID Clsid = "{A492E822-EF27-49DF-89E7-8E97B2E4AC97}"_guid;
    using Interface = IAudioMixer;
};
struct AudioCompress4 {
    static constexpr GUID Clsid = "{75724698-0312-4AE4-AB60-DC23333527F2}"_guid;
    using Interface = IAudioCompress4;
};
