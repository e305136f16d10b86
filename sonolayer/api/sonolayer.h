#pragma once
// The audio overlay: several sound files laid over a composition, as one track.

#include "vidoshift/api/video_source.h"

struct ISonolayer : IKIVVideoSource {
    static constexpr GUID Iid = "{8FB0AF47-CA1F-4BD2-AC57-0F0FEBEE8FD0}"_guid;
    using Base = IKIVVideoSource;
    // Takes an "AudioOverlays" element. The answer is always S_OK; SourceReady tells whether it could be read.
    virtual HRESULT Open(BSTR xmlstr) = 0;
    virtual HRESULT Close() = 0;
    virtual HRESULT get_audioDuration(double* pVal) = 0;
};

struct CSonolayerClass {
    static constexpr GUID Clsid = "{51CDF062-59F8-4974-A7EB-EBB1E6EF7966}"_guid;
    using Interface = ISonolayer;
};

const com::DispatchTable& MembersOf(const ISonolayer*);
