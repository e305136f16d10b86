#pragma once

#include "thread.h"

#include "platform/media/formats.h"
#include "vidoshift/api/video_source.h"

#include <vector>

namespace UniversalConverter {

// The composition that a converter document describes, opened for one thread.
class CSourceWraper {
public:
    struct Wish {
        bool sub_pictures = false;
        bool compressed = false;
        bool audio = true;
    };

    // False when it cannot be opened, or not as wished.
    bool Open(const Job& job, Wish wish);
    void Close();

    double VideoDuration() const;
    HRESULT Seek(double ms);
    // Nothing at the end.
    HRESULT ReadVideo(ComPtr<IVODUzuruData>& frame);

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
