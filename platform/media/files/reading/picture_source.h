#pragma once

#include "packet_reader.h"
#include "video_reader.h"

namespace media::files {

// The pictures of a file, decoded or as packets. Decoders are made, and places looked for, when a picture is first
// needed: who reads only sound pays for nothing.
class PictureSource {
public:
    explicit PictureSource(Input& input) : input_(input) { }

    // They keep the position.
    void SetStream(int stream);
    void SetCompressed(bool value);
    // 0 for as many as there are processors.
    void SetDecoderThreads(int threads);

    void Seek(double ms, SeekMode mode) { wanted_ = {ms, mode}; }
    // Leaves out decoded pictures for as long as `is_over` says so, but never the last one.
    HRESULT Pass(const std::function<bool(double begin, double end)>& is_over);
    // When the next picture is shown.
    double Position();
    // Of files with an index.
    std::vector<double> KeyFrames();
    // Decoded ones are fitted into the format, if there is one, and those in fields may become whole. Nothing at the
    // end.
    HRESULT Read(IKIVVideoFrameTransform* format, bool keeps_fields, ComPtr<IVODUzuruData>& picture);

private:
    struct Place {
        double ms;
        SeekMode mode;
    };

    HRESULT Prepare();
    void CloseReaders();

    Input& input_;
    int stream_ = -1;
    bool compressed_ = false;
    int decoder_threads_ = 0;
    std::optional<Place> wanted_;
    std::unique_ptr<VideoReader> pictures_;
    std::unique_ptr<PacketReader> packets_;
};

}
