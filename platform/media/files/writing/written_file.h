#pragma once

#include "audio_track.h"
#include "muxer.h"
#include "output_queue.h"
#include "settings.h"
#include "sub_picture_track.h"
#include "video_track.h"

#include <atomic>
#include <optional>

namespace media::files {

struct FileOptions {
    int32_t type = 0;
    bool compressed = false;
    ComPtr<IKIVVideoFormat> video;
    std::vector<ComPtr<IKIVAudioFormat>> audio;
    size_t sub_pictures = 0;
    std::string settings;
};

// A file while it is written. Encoding and multiplexing run on other threads.
class WrittenFile {
public:
    WrittenFile() = default;
    WrittenFile(const WrittenFile&) = delete;
    // What is still under way is given up.
    ~WrittenFile() { aborted_ = true; }

    HRESULT Open(const FileOptions& options, const base::Path& path);
    HRESULT WriteVideo(const ComPtr<IVODUzuruData>& frame);
    HRESULT WriteAudio(size_t track, const ComPtr<IKIVAudioData>& block);
    HRESULT WriteSubPicture(size_t track, const ComPtr<IKIVUncompressedVideoFrame>& frame);
    HRESULT FindEncodedSize(int64_t& bytes);
    HRESULT Finish();
    // From another thread, once the file is open.
    void Abort();

private:
    struct Sound {
        AudioTrack track;
        AudioTrack::Deliver deliver;
    };
    struct Overlay {
        SubPictureTrack track;
        SubPictureTrack::Deliver deliver;
    };
    // What went into the multiplexer.
    struct Encoded {
        int64_t packets = 0;
        int64_t bytes = 0;
    };
    struct Early {
        size_t track;
        ComPtr<IKIVAudioData> block;
    };

    HRESULT OpenOutput(const FileKind& kind, const base::Path& path, WriterSettings settings);
    HRESULT OpenSounds(const FileKind& kind, const std::vector<ComPtr<IKIVAudioFormat>>& formats);
    HRESULT OpenOverlays(size_t count);
    HRESULT AddStream(const AVCodecContext& encoder, AVRational time_base);
    HRESULT StartMuxer();
    HRESULT Begin(const ComPtr<IVODUzuruData>& first);
    VideoTrack::Deliver ToMuxer(int stream);

    VideoCoding coding_;
    std::atomic<bool> aborted_ = false;
    int64_t frames_ = 0; // written, and maybe still to be encoded
    Encoded pictures_;
    Encoded others_;
    std::optional<double> begin_; // the first frame's time stamp
    std::vector<Early> early_; // sound that came before it
    std::unique_ptr<Output> output_;
    std::optional<Muxer> muxer_;
    std::unique_ptr<VideoTrack> video_;
    std::vector<Sound> sounds_;
    std::vector<Overlay> overlays_;
    OutputQueue queue_; // ends first, while all it works with is there
};

}
