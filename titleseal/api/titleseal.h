#pragma once
// Finalizes a DVD-Video folder: the disc starts with its first title, plays on from title to title, and then shows its
// title menu. The calls belong together, in this order:
//
//     com::Bstr folder("/home/me/album/VIDEO_TS");
//     VARIANT_BOOL done = VARIANT_FALSE;
//     auto finalizer = com::Create<CVideoTitlesetFinalizer>();
//     if (finalizer)
//         finalizer->Initialize(folder.Get(), 0, &done);
//     if (done)
//         finalizer->ReBuildIFOs(folder.Get(), VARIANT_TRUE, &done);
//     if (done)
//         finalizer->CorrectMainIFO(folder.Get(), &done);
//
// The disc needs a title menu, for that is where playing ends. It may be one without a picture; in dvdauthor's words,
// a disc that stops after its last title:
//
//     <dvdauthor allgprm="yes"><vmgm><fpc>jump title 1;</fpc>
//       <menus lang="en"><pgc entry="title"><post>if (g15 eq 100) exit; resume;</post></pgc></menus></vmgm></dvdauthor>
//
// and "jump title 1;" instead of "exit;" for one that begins again. Register 15 holds 100 after a title's end, and 0
// when a viewer pressed the menu button during a title. A folder that cannot be finalized stays as it is.
//
// Whoever adds a title set to a finalized disc, or makes its main file anew, has to finalize it again: the titles call
// commands in the main file.

#include "platform/com/dispatch.h"

// A disc with more titles cannot play from one to the next, and is refused.
inline constexpr size_t kMostTitlesInARow = 63;

struct IVideoTitlesetFinalizer : IDispatch {
    static constexpr GUID Iid = "{4A7DED42-5348-44DE-9996-0F48130A635D}"_guid;
    using Base = IDispatch;

    // Reads the folder's title sets. With new chapters (other than 0) the discs' own are not looked at, and there is
    // nothing to rebuild from.
    virtual HRESULT Initialize(BSTR Folder, int32_t NewChaptersUsed, VARIANT_BOOL* bSuccess) = 0;
    // Gives the titles their new commands and menus. VARIANT_TRUE keeps the old files in the subfolder BackUp.
    virtual HRESULT ReBuildIFOs(BSTR Folder, VARIANT_BOOL bBackUp, VARIANT_BOOL* bSuccess) = 0;
    // Lets the disc start with its first title. The old main file is kept too, unless ReBuildIFOs kept nothing.
    virtual HRESULT CorrectMainIFO(BSTR Folder, VARIANT_BOOL* bSuccess) = 0;
    // "Last Reason" tells why the last call had no success, where more is known: such as where the old files are when
    // they could not be put back. Other parameters are empty, and setting one does nothing.
    virtual HRESULT SetAdditionalParam(BSTR ParamName, VARIANT ParamValue) = 0;
    virtual HRESULT GetAdditionalParam(BSTR ParamName, VARIANT* ParamValue) = 0;
};

struct CVideoTitlesetFinalizer {
    static constexpr GUID Clsid = "{03A15269-7BA1-4241-A6FF-2B4F7C6CDA49}"_guid;
    using Interface = IVideoTitlesetFinalizer;
};
