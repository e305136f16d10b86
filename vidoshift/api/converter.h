#pragma once
// The converter renders the composition of an XML document into files and tells its progress through events.

#include "platform/com/dispatch.h"

struct IKIVUniversalConverter : IDispatch {
    static constexpr GUID Iid = "{0577D45E-42C2-4643-982F-FA51F276F02E}"_guid;
    using Base = IDispatch;
    // 1 while a conversion exists, also a suspended one.
    virtual HRESULT get_Status(int32_t* pStatus) = 0;
    virtual HRESULT get_VideoFilesCache(IUnknown** ppunkVal) = 0;
    // Takes either of the two files caches.
    virtual HRESULT put_VideoFilesCache(IUnknown* punkVal) = 0;
    virtual HRESULT Start(BSTR XMLString) = 0;
    // Ends the conversion at once; no event follows.
    virtual HRESULT Stop() = 0;
    virtual HRESULT Suspend() = 0;
    virtual HRESULT Resume() = 0;
    virtual HRESULT SetAdditionalParam(BSTR ParamName, VARIANT ParamValue) = 0;
    // "CurrentPicture", "EstimatedTime" in seconds, "Reason" of the last error, in words for the user and often empty,
    // and "MissingEffects": the names of effects that the last document asked for and that can't be drawn, parted by
    // spaces.
    virtual HRESULT GetAdditionalParam(BSTR ParamName, VARIANT* ParamValue) = 0;
    virtual HRESULT _OnTimer() = 0;
};

// An output file would overwrite one of the composition's own files.
inline constexpr HRESULT kOutputIsInput = Failure(0x80040900);

struct _IKIVUniversalConverterEvents {
    static constexpr GUID Iid = "{5AFB4351-5570-4689-8995-7490B9A96EFD}"_guid;
    // Progress in millionths.
    static constexpr DISPID kOnProcess = 0xa;
    // A converter error code; OnStop follows.
    static constexpr DISPID kOnError = 0x14;
    static constexpr DISPID kOnStop = 0x1e;
    // The path of the file now being written.
    static constexpr DISPID kOnNewDestinationFile = 0x28;
};

struct CKIVUniversalConverterClass {
    static constexpr GUID Clsid = "{03F36E0E-4583-4020-96C1-2C79EA6DB2DF}"_guid;
    using Interface = IKIVUniversalConverter;
};

const com::DispatchTable& MembersOf(const IKIVUniversalConverter*);
