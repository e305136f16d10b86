/*
 * Describes the video source interfaces to callers that come through IDispatch and know members by
 * name or number. Each MembersOf overload builds one table that ties C++ member functions to their
 * public names, dispatch ids and parameter names. The argument only chooses the overload by its
 * type and is not read, so a null pointer of the right type will do. The tables are function-local
 * statics, made at the first call and then shared by reference.
 */
#include "video_source.h"

const com::DispatchTable& MembersOf(const IKIVVideoSource*)
{
    using I = IKIVVideoSource;
    // SeekMode and CompressedVideo appear twice under one id, since a dispatch call tells reading
    // from writing by its flags and not by the id. Callers may keep ids, so the existing ones have
    // to stay as they are.
    static const com::DispatchTable table{{
        com::Method<&I::ReadVideo>("ReadVideo", 0x61a8a, {"pVideo"}),
        com::Method<&I::ReadAudio>("ReadAudio", 0x61a94, {"Time", "pAudio"}),
        com::Method<&I::SkipVideo>("SkipVideo", 0x61a9e, {"nVal"}),
        com::Method<&I::SkipAudio>("SkipAudio", 0x61aa8, {"nVal"}),
        com::PropertyGet<&I::get_SeekEnabled>("SeekEnabled", 0x61ab2),
        com::PropertyGet<&I::get_SeekMode>("SeekMode", 0x61abc),
        com::PropertyPut<&I::put_SeekMode>("SeekMode", 0x61abc),
        com::Method<&I::Seek>("Seek", 0x61ac6, {"nVal"}),
        com::PropertyGet<&I::get_CompressedVideo>("CompressedVideo", 0x61ad0),
        com::PropertyPut<&I::put_CompressedVideo>("CompressedVideo", 0x61ad0),
        com::PropertyGet<&I::get_videoFormat>("videoFormat", 0x61ae4),
        com::PropertyGet<&I::get_audioFormat>("audioFormat", 0x61aee),
        com::PropertyGet<&I::get_videoCurrentTime>("videoCurrentTime", 0x61af8),
        com::PropertyGet<&I::get_audioCurrentTime>("audioCurrentTime", 0x61b02),
        com::PropertyGet<&I::get_SourceCanExpire>("SourceCanExpire", 0x61b0c),
        com::PropertyGet<&I::get_SourceReady>("SourceReady", 0x61b16),
        com::Method<&I::SetAdditionalParam>("SetAdditionalParam", 0x61c74, {"ParamName", "ParamValue"}),
        com::Method<&I::GetAdditionalParam>("GetAdditionalParam", 0x61c75, {"ParamName", "ParamValue"}),
    }};
    return table;
}

const com::DispatchTable& MembersOf(const IKIVXMLVideoSource*)
{
    using I = IKIVXMLVideoSource;
    // The second argument links the table of the base interface, so the members of IKIVVideoSource
    // are not repeated here. The cast picks the overload; a bare nullptr would be ambiguous. The
    // address stays valid because the base table is a static too, finished before this one.
    static const com::DispatchTable table{
        {
            com::Method<&I::Open>("Open", 0x631fa, {"XMLString"}),
            com::Method<&I::Close>("Close", 0x63204),
            com::PropertyGet<&I::get_videoDuration>("videoDuration", 0x6320e),
            com::PropertyGet<&I::get_audioDuration>("audioDuration", 0x63218),
            com::PropertyGet<&I::get_VideoFilesCache>("VideoFilesCache", 0x63222, {"ppunkVal"}),
            com::PropertyPut<&I::put_VideoFilesCache>("VideoFilesCache", 0x63222, {"ppunkVal"}),
            com::Method<&I::SeekVideo>("SeekVideo", 0x6322c, {"dTime"}),
            com::Method<&I::SeekAudio>("SeekAudio", 0x63236, {"dTime"}),
            com::PropertyGet<&I::get_RandomAccess>("RandomAccess", 0x63254),
            com::PropertyPut<&I::put_RandomAccess>("RandomAccess", 0x63254),
        },
        &MembersOf(static_cast<const IKIVVideoSource*>(nullptr))};
    return table;
}

// Links no base table, because the interface derives from IDispatch directly.
const com::DispatchTable& MembersOf(const IKIVXMLVideoSourceExt*)
{
    static const com::DispatchTable table{
        {com::Method<&IKIVXMLVideoSourceExt::Reopen>("Reopen", 0x635d8, {"XMLString"})}};
    return table;
}

const com::DispatchTable& MembersOf(const IKIVXMLVideoSourceSubPicture*)
{
    using I = IKIVXMLVideoSourceSubPicture;
    // "Index" does not select among several values: it is the stream number itself, handed out
    // through a pointer by the get and taken by value by the put.
    static const com::DispatchTable table{{
        com::PropertyGet<&I::get_SeparateSubPictureTracks>("SeparateSubPictureTracks", 0x639c0),
        com::PropertyPut<&I::put_SeparateSubPictureTracks>("SeparateSubPictureTracks", 0x639c0),
        com::PropertyGet<&I::get_SubPictureStreamsCount>("SubPictureStreamsCount", 0x639ca, {"Count"}),
        com::PropertyGet<&I::get_SubPictureStreamNumber>("SubPictureStreamNumber", 0x639d4, {"Index"}),
        com::PropertyPut<&I::put_SubPictureStreamNumber>("SubPictureStreamNumber", 0x639d4, {"Index"}),
        com::PropertyGet<&I::get_dataFormat>("dataFormat", 0x639de, {"ppunkFormat"}),
        com::Method<&I::ReadData>("ReadData", 0x639e8, {"ppunkData"}),
    }};
    return table;
}

const com::DispatchTable& MembersOf(const IKIVXMLVideoSourceAdditionalAudioTrack*)
{
    using I = IKIVXMLVideoSourceAdditionalAudioTrack;
    static const com::DispatchTable table{{
        com::PropertyGet<&I::get_AudioStreamsCount>("AudioStreamsCount", 0x63db2, {"Count"}),
        com::PropertyGet<&I::get_AudioStreamNumber>("AudioStreamNumber", 0x63dbc, {"Index"}),
        com::PropertyPut<&I::put_AudioStreamNumber>("AudioStreamNumber", 0x63dbc, {"Index"}),
    }};
    return table;
}
