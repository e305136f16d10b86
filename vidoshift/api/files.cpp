/*
 * Ties the late-bound names and dispatch ids of the file settings and the two caches to the
 * methods of their interfaces. The overloads of MembersOf differ only in the pointer type they
 * take; the pointer itself is never read, so its type alone picks the table. Each table is a local
 * static, made on the first call for its interface and handed out by reference from then on.
 */
#include "files.h"

const com::DispatchTable& MembersOf(const IKIVVideoFileSetting*)
{
    using I = IKIVVideoFileSetting;
    // The ids in this table and in those of the two other setting interfaces don't overlap, so a
    // number such as 0xc8 means one member across all three. A new member needs an id that is free
    // in each of them.
    static const com::DispatchTable table{{
        com::PropertyGet<&I::get_FilePath>("FilePath", 0xa, {"bsFilePath"}),
        com::PropertyGet<&I::get_videoTracksCount>("videoTracksCount", 0x64),
        com::PropertyGet<&I::get_audioTracksCount>("audioTracksCount", 0x6e),
        com::PropertyGet<&I::get_dataTracksCount>("dataTracksCount", 0x78),
        com::PropertyGet<&I::get_videoDuration>("videoDuration", 0xc8, {"TrackIndex"}),
        com::PropertyGet<&I::get_audioDuration>("audioDuration", 0xd2, {"TrackIndex"}),
        com::PropertyGet<&I::get_dataDuration>("dataDuration", 0xdc, {"TrackIndex"}),
        com::PropertyGet<&I::get_videoFormat>("videoFormat", 0x12c, {"TrackIndex", "ppunkVal"}),
        com::PropertyGet<&I::get_audioFormat>("audioFormat", 0x136, {"TrackIndex", "ppunkVal"}),
        com::PropertyGet<&I::get_dataFormat>("dataFormat", 0x140, {"TrackIndex", "ppunkVal"}),
        com::PropertyGet<&I::get_SeekEnabled>("SeekEnabled", 0x190),
    }};
    return table;
}

const com::DispatchTable& MembersOf(const IKIVVideoFileSetting2*)
{
    using I = IKIVVideoFileSetting2;
    // Both entries carry 0x7d0: reading and writing are one property to a caller, and only the
    // kind of access tells them apart.
    static const com::DispatchTable table{{
        com::PropertyGet<&I::get_videoTrackNumber>("videoTrackNumber", 0x7d0),
        com::PropertyPut<&I::put_videoTrackNumber>("videoTrackNumber", 0x7d0),
    }};
    return table;
}

const com::DispatchTable& MembersOf(const IKIVLanguageSetting*)
{
    using I = IKIVLanguageSetting;
    static const com::DispatchTable table{{
        com::PropertyGet<&I::get_LanguageCodeExists>("LanguageCodeExists", 0x3e8),
        com::PropertyGet<&I::get_audioLanguageCode>("audioLanguageCode", 0x3f2, {"TrackIndex"}),
        com::PropertyGet<&I::get_audioLanguageName>("audioLanguageName", 0x3fc, {"TrackIndex"}),
        com::PropertyGet<&I::get_dataLanguageCode>("dataLanguageCode", 0x44c, {"TrackIndex"}),
        com::PropertyGet<&I::get_dataLanguageName>("dataLanguageName", 0x456, {"TrackIndex"}),
    }};
    return table;
}

const com::DispatchTable& MembersOf(const IKIVVideoFilesCache*)
{
    using I = IKIVVideoFilesCache;
    // These ids count for this interface alone: 0xa is GetFileSetting here, but FilePath in the
    // table of a file's setting.
    static const com::DispatchTable table{{
        com::Method<&I::GetFileSetting>("GetFileSetting", 0xa, {"bsFilePath", "pVal"}),
        com::PropertyGet<&I::get_MaxFilesCount>("MaxFilesCount", 0x64),
        com::PropertyPut<&I::put_MaxFilesCount>("MaxFilesCount", 0x64),
        com::Method<&I::PrepareFile>("PrepareFile", 0xc8, {"bsFilePath"}),
        com::Method<&I::LockVideoFile>("LockVideoFile", 0x12c, {"bsFilePath", "ppunkVal"}),
        com::Method<&I::UnlockVideoFile>("UnlockVideoFile", 0x136, {"punkVal"}),
        com::Method<&I::Clear>("Clear", 0x140),
        com::Method<&I::RemoveVideoFile>("RemoveVideoFile", 0x190, {"bsFilePath"}),
    }};
    return table;
}

const com::DispatchTable& MembersOf(const IKIVImageFilesCache2*)
{
    using I = IKIVImageFilesCache2;
    using Prepare = HRESULT (I::*)(BSTR, int32_t, int32_t, int32_t, int32_t);
    using Load = HRESULT (I::*)(BSTR, int32_t, int32_t, int32_t, int32_t, IUnknown**);
    // The names stand in argument order, so one list serves both methods: PrepareImage takes the
    // first five, and LoadImageA has ppunkVal as its sixth.
    std::vector<std::string> const parameters{"bsFilePath", "Width", "Height", "lAspectX", "lAspectY", "ppunkVal"};
    // Each name has two overloads, as the interface also brings in the shorter ones of its base.
    // The casts choose those with the aspect arguments; without them the method's address would be
    // ambiguous.
    static const com::DispatchTable table{{
        com::Method<static_cast<Prepare>(&I::PrepareImage)>("PrepareImage", 0x2710, parameters),
        com::Method<static_cast<Load>(&I::LoadImageA)>("LoadImageA", 0x271a, parameters),
    }};
    return table;
}
