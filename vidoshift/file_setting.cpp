/*
 * Keeps a snapshot of a media file's tracks and answers property queries from it. FillFromFile
 * steps the reader through the video tracks, and ReadTracks collects the sound and data tracks
 * found under the selected one. The getters later look tracks up by index, with
 * video_track_number_ choosing whose sound and data lists they see. Filling has to be over before
 * other threads ask, since the number is the one atomic member and the lists have no lock.
 */
#include "file_setting.h"

#include "answer.h"
#include "languages.h"

namespace vidoshift {
namespace {

bool CarriesLanguages(int32_t file_type)
{
    return file_type == FileType::DvdFolder || file_type == FileType::BluRayFolder;
}

}

void CKIVVideoFileSetting::FillFromFile(std::string_view path, IVideoFile3* file)
{
    path_ = path;
    seek_enabled_ = false;
    video_tracks_.clear();
    if (!file)
        return;

    int32_t const count = file->VideoTracksCount();
    no_video_ = count <= 0;
    languages_exist_ = CarriesLanguages(file->FileType());
    seek_enabled_ = file->SeekEnabled();
    // A file without video gets one entry that merely carries its sound and data tracks. It sits
    // at index 0, where TrackAt finds it, while the public getters report 0 video tracks and the
    // number -1.
    if (no_video_) {
        file->SetVideoTrackNumber(-1);
        video_track_number_ = 0;
        video_tracks_.push_back(ReadTracks(*file));
        return;
    }

    // The loop moves the reader's selection, so the earlier choice is remembered here and put back
    // afterwards.
    int32_t const selected = file->VideoTrackNumber();
    for (int32_t i = 0; i < count; i++) {
        file->SetVideoTrackNumber(i);
        VideoTrack track = ReadTracks(*file);
        track.duration = file->VideoDuration();
        track.format = media::Copy(file->VideoFormat());
        video_tracks_.push_back(std::move(track));
    }
    file->SetVideoTrackNumber(selected);
    video_track_number_ = selected;
}

// Which sound and data tracks there are may depend on the video track.
CKIVVideoFileSetting::VideoTrack CKIVVideoFileSetting::ReadTracks(IVideoFile3& file) const
{
    VideoTrack tracks;
    for (int32_t i = 0; i < file.AudioTracksCount(); i++) {
        file.SetAudioTrackNumber(i);
        // For file types other than DVD and Blu-ray folders the reader is not asked for a language
        // and 0 is stored.
        tracks.audio.push_back(
            {file.AudioFormat(), file.AudioDuration(), languages_exist_ ? file.AudioLanguage(i) : uint16_t(0)});
    }
    for (int32_t i = 0; i < file.DataTracksCount(); i++) {
        file.SetDataTrackNumber(i);
        tracks.data.push_back(
            {file.DataFormat(), file.DataDuration(), languages_exist_ ? file.DataLanguage(i) : uint16_t(0)});
    }
    return tracks;
}

// Gives null for an index outside the list, be it a caller's index or the stored track number.
const CKIVVideoFileSetting::VideoTrack* CKIVVideoFileSetting::VideoTrackAt(int32_t index) const
{
    return index >= 0 && index < std::ssize(video_tracks_) ? &video_tracks_[index] : nullptr;
}

// The kind is a pointer to member that picks the audio or the data list, so one lookup serves
// both. With track number 1, kind audio and index 2 it gives video_tracks_[1].audio[2], or null if
// either index is out of range.
const CKIVVideoFileSetting::Track* CKIVVideoFileSetting::TrackAt(Kind kind, int32_t index) const
{
    const VideoTrack* const video = VideoTrackAt(video_track_number_);
    return video && index >= 0 && index < std::ssize(video->*kind) ? &(video->*kind)[index] : nullptr;
}

HRESULT CKIVVideoFileSetting::Count(Kind kind, int32_t* count) const
{
    const VideoTrack* const video = VideoTrackAt(video_track_number_);
    return video ? Answer(count, static_cast<int32_t>((video->*kind).size())) : Refuse(count);
}

HRESULT CKIVVideoFileSetting::Duration(Kind kind, int32_t index, double* duration) const
{
    const Track* const track = TrackAt(kind, index);
    return track ? Answer(duration, track->duration) : Refuse(duration);
}

HRESULT CKIVVideoFileSetting::Format(Kind kind, int32_t index, IUnknown** format) const
{
    const Track* const track = TrackAt(kind, index);
    return track ? AnswerObject(format, media::Copy(track->format)) : Refuse(format);
}

// The stored 0 is no real code when the file type has no languages, so even an existing track is
// refused then.
HRESULT CKIVVideoFileSetting::LanguageCode(Kind kind, int32_t index, uint16_t* code) const
{
    const Track* const track = languages_exist_ ? TrackAt(kind, index) : nullptr;
    return track ? Answer(code, track->language) : Refuse(code);
}

HRESULT CKIVVideoFileSetting::LanguageNameOf(Kind kind, int32_t index, BSTR* name) const
{
    uint16_t code = 0;
    if (LanguageCode(kind, index, &code) != S_OK || LanguageName(code).empty())
        return Refuse(name);
    // The pointer is tested first so that no string is allocated that nobody would take over.
    return name ? Answer(name, com::NewBstr(LanguageName(code))) : S_FALSE;
}

HRESULT CKIVVideoFileSetting::get_FilePath(BSTR* bsFilePath)
{
    return bsFilePath ? Answer(bsFilePath, com::NewBstr(path_)) : S_FALSE;
}

HRESULT CKIVVideoFileSetting::get_videoTracksCount(int32_t* pVal)
{
    return Answer(pVal, no_video_ ? 0 : static_cast<int32_t>(video_tracks_.size()));
}

HRESULT CKIVVideoFileSetting::get_audioTracksCount(int32_t* pVal)
{
    return Count(&VideoTrack::audio, pVal);
}

HRESULT CKIVVideoFileSetting::get_dataTracksCount(int32_t* pVal)
{
    return Count(&VideoTrack::data, pVal);
}

HRESULT CKIVVideoFileSetting::get_videoDuration(int32_t TrackIndex, double* pVal)
{
    // Without video, any index is answered with 0 instead of being refused.
    if (no_video_)
        return Answer(pVal, 0);
    const VideoTrack* const track = VideoTrackAt(TrackIndex);
    return track ? Answer(pVal, track->duration) : Refuse(pVal);
}

HRESULT CKIVVideoFileSetting::get_audioDuration(int32_t TrackIndex, double* pVal)
{
    return Duration(&VideoTrack::audio, TrackIndex, pVal);
}

HRESULT CKIVVideoFileSetting::get_dataDuration(int32_t TrackIndex, double* pVal)
{
    return Duration(&VideoTrack::data, TrackIndex, pVal);
}

HRESULT CKIVVideoFileSetting::get_videoFormat(int32_t TrackIndex, IUnknown** ppunkVal)
{
    if (no_video_)
        return Answer(ppunkVal, nullptr);
    const VideoTrack* const track = VideoTrackAt(TrackIndex);
    return track ? AnswerObject(ppunkVal, media::Copy(track->format)) : Refuse(ppunkVal);
}

HRESULT CKIVVideoFileSetting::get_audioFormat(int32_t TrackIndex, IUnknown** ppunkVal)
{
    return Format(&VideoTrack::audio, TrackIndex, ppunkVal);
}

HRESULT CKIVVideoFileSetting::get_dataFormat(int32_t TrackIndex, IUnknown** ppunkVal)
{
    return Format(&VideoTrack::data, TrackIndex, ppunkVal);
}

HRESULT CKIVVideoFileSetting::get_SeekEnabled(VARIANT_BOOL* pVal)
{
    return Answer(pVal, ToVariantBool(seek_enabled_));
}

HRESULT CKIVVideoFileSetting::put_videoTrackNumber(int32_t newVal)
{
    // The number is stored as it comes: with 5 on a file of two video tracks, the sound and data
    // lookups refuse until a valid one is set. Without video it stays 0, where the sound and data
    // tracks are found.
    if (!no_video_)
        video_track_number_ = newVal;
    return S_OK;
}

HRESULT CKIVVideoFileSetting::get_videoTrackNumber(int32_t* pVal)
{
    if (no_video_)
        return Answer(pVal, -1);
    // Read once, so that the number checked is the one answered even if another thread changes it
    // in between.
    int32_t const number = video_track_number_;
    return VideoTrackAt(number) ? Answer(pVal, number) : Refuse(pVal);
}

HRESULT CKIVVideoFileSetting::get_LanguageCodeExists(VARIANT_BOOL* pVal)
{
    return Answer(pVal, ToVariantBool(languages_exist_));
}

HRESULT CKIVVideoFileSetting::get_audioLanguageCode(int32_t TrackIndex, uint16_t* pVal)
{
    return LanguageCode(&VideoTrack::audio, TrackIndex, pVal);
}

HRESULT CKIVVideoFileSetting::get_audioLanguageName(int32_t TrackIndex, BSTR* pVal)
{
    return LanguageNameOf(&VideoTrack::audio, TrackIndex, pVal);
}

HRESULT CKIVVideoFileSetting::get_dataLanguageCode(int32_t TrackIndex, uint16_t* pVal)
{
    return LanguageCode(&VideoTrack::data, TrackIndex, pVal);
}

HRESULT CKIVVideoFileSetting::get_dataLanguageName(int32_t TrackIndex, BSTR* pVal)
{
    return LanguageNameOf(&VideoTrack::data, TrackIndex, pVal);
}

}
