#pragma once

#include "vidoshift/api/files.h"

#include "platform/com/events.h"
#include "platform/media/video_file.h"

#include <atomic>
#include <string>
#include <vector>

namespace vidoshift {

// Properties of a media file that stay known after it is closed: its tracks with their durations, formats and
// languages. Sound and data tracks are those of the selected video track; a file without video has them all the same.
class CKIVVideoFileSetting : public com::Object<com::Dual<IKIVVideoFileSetting>, com::Dual<IKIVVideoFileSetting2>,
                                 com::Dual<IKIVLanguageSetting>, com::ClassInfo> {
public:
    // Without a reader only the path is kept.
    void FillFromFile(std::string_view path, IVideoFile3* file);

    HRESULT get_FilePath(BSTR* bsFilePath) override;
    HRESULT get_videoTracksCount(int32_t* pVal) override;
    HRESULT get_audioTracksCount(int32_t* pVal) override;
    HRESULT get_dataTracksCount(int32_t* pVal) override;
    HRESULT get_videoDuration(int32_t TrackIndex, double* pVal) override;
    HRESULT get_audioDuration(int32_t TrackIndex, double* pVal) override;
    HRESULT get_dataDuration(int32_t TrackIndex, double* pVal) override;
    HRESULT get_videoFormat(int32_t TrackIndex, IUnknown** ppunkVal) override;
    HRESULT get_audioFormat(int32_t TrackIndex, IUnknown** ppunkVal) override;
    HRESULT get_dataFormat(int32_t TrackIndex, IUnknown** ppunkVal) override;
    HRESULT get_SeekEnabled(VARIANT_BOOL* pVal) override;

    HRESULT get_videoTrackNumber(int32_t* pVal) override;
    HRESULT put_videoTrackNumber(int32_t newVal) override;

    HRESULT get_LanguageCodeExists(VARIANT_BOOL* pVal) override;
    HRESULT get_audioLanguageCode(int32_t TrackIndex, uint16_t* pVal) override;
    HRESULT get_audioLanguageName(int32_t TrackIndex, BSTR* pVal) override;
    HRESULT get_dataLanguageCode(int32_t TrackIndex, uint16_t* pVal) override;
    HRESULT get_dataLanguageName(int32_t TrackIndex, BSTR* pVal) override;

private:
    struct Track {
        ComPtr<IVODUzuruFormat> format;
        double duration = 0;
        uint16_t language = 0;
    };
    struct VideoTrack {
        ComPtr<IVODUzuruFormat> format;
        double duration = 0;
        std::vector<Track> audio;
        std::vector<Track> data;
    };
    using Kind = std::vector<Track> VideoTrack::*;

    VideoTrack ReadTracks(IVideoFile3& file) const;
    const VideoTrack* VideoTrackAt(int32_t index) const;
    const Track* TrackAt(Kind kind, int32_t index) const;
    HRESULT Count(Kind kind, int32_t* count) const;
    HRESULT Duration(Kind kind, int32_t index, double* duration) const;
    HRESULT Format(Kind kind, int32_t index, IUnknown** format) const;
    HRESULT LanguageCode(Kind kind, int32_t index, uint16_t* code) const;
    HRESULT LanguageNameOf(Kind kind, int32_t index, BSTR* name) const;

    std::string path_;
    bool no_video_ = false;
    // The only thing that callers change; several threads may hold one setting.
    std::atomic<int32_t> video_track_number_ = 0;
    bool languages_exist_ = false;
    bool seek_enabled_ = false;
    std::vector<VideoTrack> video_tracks_;
};

}
