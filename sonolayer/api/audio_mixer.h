#pragma once
// Mixes sound that others read, as the audio overlay does with its files.

#include "platform/com/dispatch.h"

struct IKIVAudioMixer : IDispatch {
    static constexpr GUID Iid = "{A3235F70-EDC5-41BE-95AA-80936C99606B}"_guid;
    using Base = IDispatch;

    // "StreamCount", up to 99: as many streams, all at full volume.
    virtual HRESULT SetAdditionalParam(BSTR ParamName, VARIANT ParamValue) = 0;
    virtual HRESULT GetAdditionalParam(BSTR ParamName, VARIANT* ParamValue) = 0;
    // An IKIVAudioFormat, the one that comes out.
    virtual HRESULT SetFormat(IUnknown* Format) = 0;
    // "AudioMixer" with "pcAmplifyArray", a percentage for each stream.
    virtual HRESULT SetXml(BSTR Xml, VARIANT_BOOL* Success) = 0;
    // The next block's time.
    virtual HRESULT SetInitTime(double Time) = 0;
    // An array with a block for each stream. What comes out is as long as the shortest stream; the rest waits for the
    // next call. After S_FALSE the block is empty.
    virtual HRESULT Transform(VARIANT AudioDataArray, IUnknown** AudioDataOut) = 0;
};

struct CKIVAudioMixerClass {
    static constexpr GUID Clsid = "{EE706ABD-5352-4698-97A5-4808A4235565}"_guid;
    using Interface = IKIVAudioMixer;
};

const com::DispatchTable& MembersOf(const IKIVAudioMixer*);
