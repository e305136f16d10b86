#pragma once

#include "thread.h"

#include "platform/media/formats.h"
#include "vidoshift/api/video_source.h"

#include <vector>

namespace vidoshift::UniversalConverter {

// Sound is read once it lags behind the picture by more than this.
inline constexpr double kAudioLagMs = 10;

// How far an audio track of the output is read, in ms.
struct AudioTrack {
    double time = 0;
    bool finished = false;
};

// The composition that a converter document describes, opened for one thread.
class CSourceWraper {
public:
    struct OpenOptions {
        bool sub_pictures = false;
        bool compressed = false;
        bool audio = true;
        // For each clip; 0 for as many as there are processors.
        int32_t decoder_threads = 0;
    };

    // False when it cannot be opened with these options. Opening many files takes a while; it ends early when the
    // thread is asked to stop.
    bool Open(CThread& thread, OpenOptions options);
    void Close();

    double VideoDuration() const;
    HRESULT Seek(double ms);
    // Nothing at the end.
    HRESULT ReadVideo(ComPtr<IVODUzuruData>& frame);
    // Goes on to a later picture without reading those before it.
    void SkipVideoTo(double ms);

    // The main sound and the additional tracks.
    int32_t AudioStreamsCount() const { return audio_streams_; }
    HRESULT ReadAudio(int32_t stream, double ms, ComPtr<IKIVAudioData>& block);

    std::vector<ComPtr<IVODUzuruFormat>> SubPictureFormats();
    ComPtr<IVODUzuruData> ReadSubPicture(int32_t stream);

private:
    ComPtr<IKIVXMLVideoSource> source_;
    ComPtr<IKIVXMLVideoSourceAdditionalAudioTrack> audio_tracks_;
    ComPtr<IKIVXMLVideoSourceSubPicture> sub_pictures_;
    int32_t audio_streams_ = 1;
};

}
